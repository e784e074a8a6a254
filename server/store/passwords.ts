import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

/** A cheap hash, since all accounts are created at every start. */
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

/** Takes equally long if the account does not exist, so that response times do not reveal accounts. */
export async function passwordMatches(password: string, stored = UNKNOWN_ACCOUNT) {
  return timingSafeEqual(await hash(password, stored.salt, LENGTH, COST), stored.hash)
}

const UNKNOWN_ACCOUNT: StoredPassword = { salt: randomBytes(16), hash: randomBytes(LENGTH) }
