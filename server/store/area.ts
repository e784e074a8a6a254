import type { User } from './firm'
import type { World } from './world'

/** The parameters of a request: path segments, query and body (form or JSON) in one object. */
export type Input = Record<string, unknown>

export interface Context {
  world: World
  user: User
  input: Input
  session: SessionActions
  clientAddress: string
  /** Returns the full URL of a stored file. */
  fileUrl: (dicKey: string) => string
}

/** The context of operations that work without signing in. */
export type PublicContext = Omit<Context, 'user'> & { user?: User }

export interface SessionActions {
  open: (user: User) => void
  /** Ends the user's other sessions. */
  closeOthers: (user: User) => void
  /** Records that the user has just entered their password correctly. */
  confirm: () => void
  /** Whether the user confirmed their password within the last minutes; each confirmation counts once. */
  useConfirmation: () => boolean
}

/** The result is sent as `data`. To fail, a handler calls `refuse`. */
type Handler<A = Context> = (ctx: A) => unknown

export interface Operation {
  method: 'GET' | 'POST'
  path: string
  handler: Handler
  /** Whether it works without signing in. */
  isPublic: boolean
  /** Sent to signed-out users in place of an error. */
  signedOutReply?: unknown
  /** Whether phones keep the reply and revalidate it with its ETag. */
  isCached?: boolean
  /** The accepted body types of a POST; others are refused. A list arrives as `input.list`. */
  body?: 'JSON' | 'JSON list' | 'form' | 'JSON or form'
}

const areas: Map<string, Operation>[] = []

/** Returns all operations below `Api/`. Several areas may share an API name, but not a path. */
export function operations() {
  const all = new Map<string, Operation>()
  for (const operation of areas.flatMap((area) => [...area.values()])) {
    const name = `${operation.method} ${operation.path}`
    if (all.has(name)) throw new Error(`${name} is defined twice`)
    all.set(name, operation)
  }
  return [...all.values()]
}

/**
 * The operations below `Api/<apiName>/`. Path segments that begin with a colon arrive in the input. Adding a path again
 * replaces the earlier operation.
 */
export class Area<More extends object = object> {
  private readonly operations = new Map<string, Operation>()

  /** `more` returns what this area's handlers get in addition to the context. */
  constructor(
    readonly apiName: string,
    private readonly more?: (ctx: Context) => More,
  ) {
    areas.push(this.operations)
  }

  /** `signedOutReply` is sent to signed-out users in place of an error. */
  get(path: string, handler: Handler<Context & More>, signedOutReply?: unknown) {
    return this.add({ method: 'GET', path, handler: this.withMore(handler), isPublic: false, signedOutReply })
  }

  /** Takes a record as JSON. */
  post(path: string, handler: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON', path, handler: this.withMore(handler), isPublic: false })
  }

  /** Takes a list as JSON, as `input.list`. */
  postList(path: string, handler: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON list', path, handler: this.withMore(handler), isPublic: false })
  }

  /** Takes form values. */
  postForm(path: string, handler: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'form', path, handler: this.withMore(handler), isPublic: false })
  }

  /** Takes a record as JSON, or as a form from older pages. */
  postJsonOrForm(path: string, handler: Handler<Context & More>) {
    return this.add({ method: 'POST', body: 'JSON or form', path, handler: this.withMore(handler), isPublic: false })
  }

  /** Works without signing in. */
  publicGet(path: string, handler: Handler<PublicContext>, { isCached }: Pick<Operation, 'isCached'> = {}) {
    return this.add({ method: 'GET', path, handler, isPublic: true, isCached })
  }

  publicPost(path: string, handler: Handler<PublicContext>) {
    return this.add({ method: 'POST', body: 'JSON', path, handler, isPublic: true })
  }

  publicPostForm(path: string, handler: Handler<PublicContext>) {
    return this.add({ method: 'POST', body: 'form', path, handler, isPublic: true })
  }

  /** Removes common operations that a module does not have or answers differently. */
  without(...paths: string[]) {
    for (const path of paths) for (const method of ['GET', 'POST']) this.operations.delete(`${method} ${path}`)
    return this
  }

  private withMore(handler: Handler<Context & More>): Handler {
    return (ctx) => handler({ ...ctx, ...this.more?.(ctx) } as Context & More)
  }

  private add(operation: Operation) {
    this.operations.set(`${operation.method} ${operation.path}`, {
      ...operation,
      path: `/Api/${this.apiName}/${operation.path}`,
    })
    return this
  }
}

export const area = (apiName: string) => new Area(apiName)
