import type { User } from './firm'
import type { World } from './world'

/** What came with a request, whichever way it came: pieces of the path, then the query, then the form or JSON body. */
export type Input = Record<string, unknown>

export interface Context {
  world: World
  /** Who asks. */
  user: User
  input: Input
  session: SessionActions
  /** The network address that the request comes from. */
  from: string
  /** The full address of a stored file. */
  address: (dicKey: string) => string
}

/** Somebody who need not be signed in. */
export type PublicContext = Omit<Context, 'user'> & { user?: User }

export interface SessionActions {
  open: (person: User) => void
  /** Ends the person's other sessions. */
  closeOthers: (person: User) => void
  /** The person has just shown that they know their password. */
  confirm: () => void
  /** Whether they have, a moment ago; counts once. */
  useConfirmation: () => boolean
}

/** What an operation returns goes out as `data`; it ends with `refuse` when it cannot. */
export type Handler<A = Context> = (ctx: A) => unknown

export interface Operation {
  method: 'GET' | 'POST'
  path: string
  handler: Handler
  /** Also answered without a session. */
  isPublic: boolean
  /** What somebody who is not signed in gets in place of the answer. */
  signedOutReply?: unknown
  /** Phones keep the answer, and only ask whether it has changed. */
  isCached?: boolean
  /** The kind of body that a POST takes; any other is refused. A list arrives as `list`. */
  body?: 'JSON' | 'JSON list' | 'form' | 'JSON or form'
}

const areas: Map<string, Operation>[] = []

/** Everything the server answers below `Api/`. Several areas may share a word, but not a path. */
export function operations() {
  const all = new Map<string, Operation>()
  for (const operation of areas.flatMap((answers) => [...answers.values()])) {
    const name = `${operation.method} ${operation.path}`
    if (all.has(name)) throw new Error(`${name} has two answers`)
    all.set(name, operation)
  }
  return [...all.values()]
}

/**
 * The operations below `Api/<word>/`. Pieces of a path that begin with a colon arrive in the input. A path that is
 * given again replaces the earlier answer.
 */
export class Area<More extends object = object> {
  private readonly operations = new Map<string, Operation>()

  /** `more` is what this area's answers are given besides. */
  constructor(
    readonly apiName: string,
    private readonly more?: (ctx: Context) => More,
  ) {
    areas.push(this.operations)
  }

  /** `signedOut`: what somebody who is not signed in gets in place of the refusal. */
  get(path: string, answer: Handler<Context & More>, signedOutReply?: unknown) {
    return this.add({ method: 'GET', path, handler: this.withMore(answer), isPublic: false, signedOutReply })
  }

  /** Takes a record as JSON. */
  post(path: string, answer: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON', path, handler: this.withMore(answer), isPublic: false })
  }

  /** Takes a list as JSON, which arrives as `list`. */
  postList(path: string, answer: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON list', path, handler: this.withMore(answer), isPublic: false })
  }

  /** Takes the values of a form. */
  postForm(path: string, answer: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'form', path, handler: this.withMore(answer), isPublic: false })
  }

  /** Takes a record as JSON, and from older pages as a form. */
  postJsonOrForm(path: string, answer: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON or form', path, handler: this.withMore(answer), isPublic: false })
  }

  /** Answered to anybody, signed in or not. */
  publicGet(path: string, answer: Handler<PublicContext>, { isCached }: Pick<Operation, 'isCached'> = {}) {
    return this.add({ method: 'GET', path, handler: answer as Handler, isPublic: true, isCached })
  }

  publicPost(path: string, answer: Handler<PublicContext>) {
    return this.add({ method: 'POST', body: 'JSON', path, handler: answer as Handler, isPublic: true })
  }

  publicPostForm(path: string, answer: Handler<PublicContext>) {
    return this.add({ method: 'POST', body: 'form', path, handler: answer as Handler, isPublic: true })
  }

  /** Takes back answers that modules give otherwise. */
  without(...paths: string[]) {
    for (const path of paths) for (const method of ['GET', 'POST']) this.operations.delete(`${method} ${path}`)
    return this
  }

  private withMore(answer: Handler<Context & More>): Handler {
    return (ctx) => answer({ ...ctx, ...this.more?.(ctx) } as Context & More)
  }

  private add(operation: Operation) {
    this.operations.set(`${operation.method} ${operation.path}`, {
      ...operation,
      path: `/Api/${this.apiName}/${operation.path}`,
    })
    return this
  }
}

export const area = (word: string) => new Area(word)
