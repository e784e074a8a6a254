import { amountError } from '@/shared/amounts'
import { numberIfExact, plainNumber, rounded, sum } from '@/shared/decimals'
import type { Field } from './field'

/** Whether a number would lose digits: leading zeros, or more than 15 digits. It may be a code. */
const isCode = (number: string) => /^0\d/.test(number) || number.replace(/\D/g, '').length > 15

/** Returns the error for a typed number, or an empty text. An empty field is valid. */
export function numberError(typed: string, { signed, amount, places }: Pick<Field, 'signed' | 'amount' | 'places'>) {
  const number = typed.trim() && plainNumber(typed)
  if (number === undefined) return '请输入数字'
  if (!number) return ''
  if (amount) return amountError(number, places)
  return number.startsWith('-') && !signed ? '不能小于0' : ''
}

/** Normalises a number when the field loses focus. Invalid text stays as typed. */
export function normalizeNumber(
  typed: string,
  { places, padded, amount }: Pick<Field, 'places' | 'padded' | 'amount'>,
) {
  const number = plainNumber(typed)
  if (number === undefined || places === undefined || isCode(number)) return number ?? typed
  const decimals = number.split('.')[1]?.length ?? 0
  const isLong = decimals > places
  // Amounts are not rounded, so that an error can be shown.
  return (isLong ? !amount : padded) ? rounded(number, places) : number
}

/** Converts a typed number for comparison: "1.50" and "1.5" are the same number, "007" is a code. */
export function comparableNumber(typed: string) {
  const number = plainNumber(typed)
  return number === undefined || isCode(number) ? typed : sum([number])
}

/** Converts a typed number for servers that expect a number. It stays a text if it would lose digits. */
export const numericValue = (typed: string) => numberIfExact(comparableNumber(typed))
