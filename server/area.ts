import type { Person } from './data/people.ts'
import type { World } from './world.ts'

/** What came with a request, whichever way it came: pieces of the path, then the query, then the form or JSON body. */
export type Input = Record<string, unknown>

export interface OpenAsk {
  world: World
  input: Input
  /** The signed-in person, when there is one. */
  user?: Person
  session: SessionDoor
}

export interface Ask extends OpenAsk {
  user: Person
}

/** How an operation lets its caller in and out. */
export interface SessionDoor {
  open: (person: Person) => void
  /** Ends every other session of the same person. */
  closeOthers: () => void
}

/** What an operation returns goes out as `data`; it ends with `refuse` when it cannot. */
export type Answer<A = Ask> = (ask: A) => unknown

export interface Operation {
  method: 'GET' | 'POST'
  path: string
  answer: Answer
  /** Also answered without a session. */
  open: boolean
}

/** The operations below `Api/<word>/`. Pieces of a path that begin with a colon arrive in the input. */
export class Area {
  readonly operations: Operation[] = []

  constructor(readonly word: string) {}

  get(path: string, answer: Answer) {
    return this.add('GET', path, answer)
  }

  post(path: string, answer: Answer) {
    return this.add('POST', path, answer)
  }

  /** Answered to anybody, signed in or not. */
  openGet(path: string, answer: Answer<OpenAsk>) {
    return this.add('GET', path, answer as Answer, true)
  }

  openPost(path: string, answer: Answer<OpenAsk>) {
    return this.add('POST', path, answer as Answer, true)
  }

  private add(method: Operation['method'], path: string, answer: Answer, open = false) {
    this.operations.push({ method, path: `/Api/${this.word}/${path}`, answer, open })
    return this
  }
}

export const area = (word: string) => new Area(word)

/** Ends an operation with a message for the person. */
export class Refusal extends Error {
  constructor(message: string, readonly code = 500) {
    super(message)
  }
}

export function refuse(message: string): never {
  throw new Refusal(message)
}

/** A success that says more than the usual "恭喜你，操作成功". */
export class Done {
  constructor(readonly msg: string, readonly data?: unknown) {}
}

export const done = (msg: string, data?: unknown) => new Done(msg, data)
