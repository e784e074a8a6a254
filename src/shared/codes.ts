/** A code or an id: servers send both forms. */
export type Code = string | number

declare const of: unique symbol
/** An id of one kind of thing. None of another kind fits in its place; a plain number or text does, as tests write them. */
type Id<Kind extends string> = Code & { readonly [of]?: Kind }

/** A project has two ids, and a task has one in its project's plan besides its own. */
export type ProjectId = Id<'project'>
/** The project's plan: `Api/workflow/*` takes it, where `Api/project/*` takes the project's id. */
export type WorkflowId = Id<'workflow'>
export type TaskId = Id<'task'>
/** A node of a plan: a task, or an approval to be launched. */
export type NodeId = Id<'node'>

/** Whether two values are one code: 1 and "1" are, a list is none, however short. */
export const same = (a: unknown, b: unknown) => isCode(a) && isCode(b) && String(a) === String(b)
const isCode = (value: unknown) => value != null && typeof value !== 'object'

/** Returns what a table holds under a code from outside; `undefined` for what every object has, such as "constructor". */
export const entryOf = <T>(table: Record<string, T>, code: unknown): T | undefined =>
  Object.hasOwn(table, String(code)) ? table[String(code)] : undefined

/** How an operation has ended: the `code` of a reply. */
export const REPLY_CODE = {
  done: 200,
  /** Refused for a reason that the user can mend. */
  invalid: 400,
  /** Nobody is signed in, or the session has ended. */
  signedOut: 403,
  /** Refused, for the reason that the reply tells. */
  refused: 500,
} as const
