import type { Person } from './firm'
import type { World } from './world'

/** What came with a request, whichever way it came: pieces of the path, then the query, then the form or JSON body. */
export type Input = Record<string, unknown>

export interface Ask {
  world: World
  /** Who asks. */
  user: Person
  input: Input
  session: SessionDoor
  /** The network address that the request comes from. */
  from: string
  /** The full address of a stored file. */
  address: (dicKey: string) => string
}

/** Somebody who need not be signed in. */
export type OpenAsk = Omit<Ask, 'user'> & { user?: Person }

export interface SessionDoor {
  open: (person: Person) => void
  /** Ends the person's other sessions. */
  closeOthers: (person: Person) => void
  /** The person has just shown that they know their password. */
  confirm: () => void
  /** Whether they have, a moment ago; counts once. */
  useConfirmation: () => boolean
}

/** What an operation returns goes out as `data`; it ends with `refuse` when it cannot. */
export type Handler<A = Ask> = (ask: A) => unknown

export interface Operation {
  method: 'GET' | 'POST'
  path: string
  answer: Handler
  /** Also answered without a session. */
  open: boolean
  /** What somebody who is not signed in gets in place of the answer. */
  signedOut?: unknown
  /** Phones keep the answer, and only ask whether it has changed. */
  kept?: boolean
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
  private readonly answers = new Map<string, Operation>()

  /** `more` is what this area's answers are given besides. */
  constructor(
    readonly word: string,
    private readonly more?: (ask: Ask) => More,
  ) {
    areas.push(this.answers)
  }

  /** `signedOut`: what somebody who is not signed in gets in place of the refusal. */
  get(path: string, answer: Handler<Ask & More>, signedOut?: unknown) {
    return this.add({ method: 'GET', path, answer: this.withMore(answer), open: false, signedOut })
  }

  /** Takes a record as JSON. */
  post(path: string, answer: Handler<Ask & More>) {
    return this.add({ method: 'POST', body: 'JSON', path, answer: this.withMore(answer), open: false })
  }

  /** Takes a list as JSON, which arrives as `list`. */
  postList(path: string, answer: Handler<Ask & More>) {
    return this.add({ method: 'POST', body: 'JSON list', path, answer: this.withMore(answer), open: false })
  }

  /** Takes the values of a form. */
  postForm(path: string, answer: Handler<Ask & More>) {
    return this.add({ method: 'POST', body: 'form', path, answer: this.withMore(answer), open: false })
  }

  /** Takes a record as JSON, and from older pages as a form. */
  postEither(path: string, answer: Handler<Ask & More>) {
    return this.add({ method: 'POST', body: 'JSON or form', path, answer: this.withMore(answer), open: false })
  }

  /** Answered to anybody, signed in or not. */
  openGet(path: string, answer: Handler<OpenAsk>, { kept }: Pick<Operation, 'kept'> = {}) {
    return this.add({ method: 'GET', path, answer: answer as Handler, open: true, kept })
  }

  openPost(path: string, answer: Handler<OpenAsk>) {
    return this.add({ method: 'POST', body: 'JSON', path, answer: answer as Handler, open: true })
  }

  openPostForm(path: string, answer: Handler<OpenAsk>) {
    return this.add({ method: 'POST', body: 'form', path, answer: answer as Handler, open: true })
  }

  /** Takes back answers that modules give otherwise. */
  without(...paths: string[]) {
    for (const path of paths) for (const method of ['GET', 'POST']) this.answers.delete(`${method} ${path}`)
    return this
  }

  private withMore(answer: Handler<Ask & More>): Handler {
    return (ask) => answer({ ...ask, ...this.more?.(ask) } as Ask & More)
  }

  private add(operation: Operation) {
    this.answers.set(`${operation.method} ${operation.path}`, {
      ...operation,
      path: `/Api/${this.word}/${operation.path}`,
    })
    return this
  }
}

export const area = (word: string) => new Area(word)
