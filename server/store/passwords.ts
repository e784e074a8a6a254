import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

/** Cheap, since all accounts are made anew at every start. */
const COST = { N: 1024 }
const LENGTH = 32
const hash = promisify<string, Buffer, number, typeof COST, Buffer>(scrypt)

export interface StoredPassword {
  salt: Buffer
  hash: Buffer
}

export function storePassword(password: string): StoredPassword {
  const salt = randomBytes(16)
  return { salt, hash: scryptSync(password, salt, LENGTH, COST) }
}

/** Takes as long for an account that does not exist, so that the time tells nothing. */
export async function passwordMatches(password: string, stored = UNKNOWN_ACCOUNT) {
  return timingSafeEqual(await hash(password, stored.salt, LENGTH, COST), stored.hash)
}

const UNKNOWN_ACCOUNT: StoredPassword = { salt: randomBytes(16), hash: randomBytes(LENGTH) }
