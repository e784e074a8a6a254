import { REPLY_CODE } from '@/shared/codes'
/** How an operation ends when it does not just return its data. */

/** Ends an operation with a message for the person. */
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

/** A success that says more than the usual "恭喜你，操作成功". */
export class Done {
  constructor(
    readonly msg: string,
    readonly data?: unknown,
  ) {}
}

export const done = (msg: string, data?: unknown) => new Done(msg, data)
