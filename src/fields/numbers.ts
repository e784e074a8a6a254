import type { Profile } from './profiles'
import type { FieldRecord } from './record'

/** Binary fractions hold 1.005 as a little less: their error is taken off before digits are. */
const shifted = (number: number, places: number) => Number((number * 10 ** places).toPrecision(15))
export const rounded = (number: number, places: number) => (Math.round(shifted(number, places)) / 10 ** places).toFixed(places)
const cut = (number: number, places: number) => Math.trunc(shifted(number, places)) / 10 ** places

/** A setting counts unless it is absent, empty or the number 0; the text "0" asks for whole numbers. */
const places = (setting: unknown) => (setting ? Number(setting) : undefined)

/** Digits that a number would lose: leading zeros, and what lies beyond 15 digits. */
const isLongOrCode = (text: string) => /^0\d/.test(text) || text.replace(/\D/g, '').length > 15

/**
 * The value of a typed number. Nothing when the text holds none: half a number is no mistake while it is being typed.
 * Thousands may be set apart, as in what people paste, and digits may have the full width of Chinese letters.
 */
export function readNumber(text: string, record: FieldRecord, profile: Profile): string | number {
  const [digits] = /^[-+]?(\d+\.?\d*|\.\d+)/.exec(text.normalize('NFKC').replace(/[,\s]/g, '')) ?? []
  if (!digits) return ''
  if (isLongOrCode(digits)) return digits
  const number = profile.belowZero ? Number(digits) : Math.max(0, Number(digits))

  const fixed = places(record.precision) ?? places(record.decimals)
  if (fixed !== undefined) return rounded(number, fixed)
  const spare = places(record.decimalPointNum)
  if (spare === undefined || !digits.includes('.')) return number
  return profile.spareDecimals === 'cut' ? cut(number, spare) : rounded(number, spare)
}
