import { amountError } from '@/shared/amounts'
import { numberIfExact, plainNumber, rounded, sum } from '@/shared/decimals'
import type { Field } from './field'

/** Digits that a number would lose: leading zeros, and what lies beyond 15 digits. They may be a code. */
const isCode = (number: string) => /^0\d/.test(number) || number.replace(/\D/g, '').length > 15

/** What is wrong with a typed number; an empty field is none. */
export function numberError(typed: string, { signed, amount, places }: Pick<Field, 'signed' | 'amount' | 'places'>) {
  const number = typed.trim() && plainNumber(typed)
  if (number === undefined) return '请输入数字'
  if (!number) return ''
  if (amount) return amountError(number, places)
  return number.startsWith('-') && !signed ? '不能小于0' : ''
}

/** The number that a text means, once the field is left. What cannot be read stays as it was typed. */
export function normalizeNumber(
  typed: string,
  { places, padded, amount }: Pick<Field, 'places' | 'padded' | 'amount'>,
) {
  const number = plainNumber(typed)
  if (number === undefined || places === undefined || isCode(number)) return number ?? typed
  const decimals = number.split('.')[1]?.length ?? 0
  const isLong = decimals > places
  // An amount is refused rather than rounded.
  return (isLong ? !amount : padded) ? rounded(number, places) : number
}

/** A typed number in the one form that all ways of writing it share: "1.50" and "1.5" are the same number, "007" is a code. */
export function comparableNumber(typed: string) {
  const number = plainNumber(typed)
  return number === undefined || isCode(number) ? typed : sum([number])
}

/** A typed number for a server that takes no text. Digits that a number would lose stay as they were typed. */
export const numericValue = (typed: string) => numberIfExact(comparableNumber(typed))
