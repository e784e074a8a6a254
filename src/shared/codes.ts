/** A code or an id. Servers send both as numbers or text. */
export type Code = string | number

declare const of: unique symbol
/** An id of one kind of record. Ids of other kinds are not assignable to it, but plain numbers and texts are. */
type Id<Kind extends string> = Code & { readonly [of]?: Kind }

/** Projects have two ids, and so do tasks: their own and that of their node in the plan. */
export type ProjectId = Id<'project'>
/** The id of the project's plan, which `Api/workflow/*` expects. `Api/project/*` expects the project's id. */
export type WorkflowId = Id<'workflow'>
export type TaskId = Id<'task'>
/** A node of a plan: a task, or an approval to be launched. */
export type NodeId = Id<'node'>

/** Whether two codes are equal: 1 and "1" are. Lists never are, however short. */
export const same = (a: unknown, b: unknown) => isCode(a) && isCode(b) && String(a) === String(b)
const isCode = (value: unknown) => value != null && typeof value !== 'object'

/** Returns the entry of a table for a code from outside. Inherited properties such as "constructor" are ignored. */
export const entryOf = <T>(table: Record<string, T>, code: unknown): T | undefined =>
  Object.hasOwn(table, String(code)) ? table[String(code)] : undefined

/** The `code` of a reply. */
export const REPLY_CODE = {
  done: 200,
  /** Invalid input that the user can correct. */
  invalid: 400,
  /** Not signed in, or the session has expired. */
  signedOut: 403,
  /** Refused. The reply contains the reason. */
  refused: 500,
} as const
