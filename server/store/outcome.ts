import { REPLY_CODE } from '@/shared/codes'
/** How an operation ends, other than by returning its data. */

/** Ends an operation with an error message for the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: number = REPLY_CODE.refused,
  ) {
    super(message)
  }
}

export function refuse(message: string): never {
  throw new Refusal(message)
}

/** A success with a message other than the default. */
export class Done {
  constructor(
    readonly msg: string,
    readonly data?: unknown,
  ) {}
}

export const done = (msg: string, data?: unknown) => new Done(msg, data)
