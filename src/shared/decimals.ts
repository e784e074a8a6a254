/**
 * Exact decimal arithmetic on texts of any length: "0.1" and "0.2" add up to "0.3". Anything that is not a number
 * counts as zero.
 */
interface Decimal {
  digits: bigint
  places: number
}

const NUMBER = /^([-+]?)(\d*)\.?(\d*)$/
/** Commas may only separate thousands. "12,5" is rejected, because it may mean 12.5 or 125. */
const WITH_COMMAS = /^[-+]?\d{1,3}(,\d{3})+(\.\d*)?$/

/**
 * Normalises a typed or pasted number, or returns `undefined` if it is not one. Thousands separators and full-width
 * digits are allowed.
 */
export function plainNumber(written: unknown): string | undefined {
  const text = String(written ?? '')
    .normalize('NFKC')
    .replace(/\s/g, '')
  const [, sign, whole, fraction] = NUMBER.exec(WITH_COMMAS.test(text) ? text.replaceAll(',', '') : text) ?? []
  if (!whole && !fraction) return undefined
  return `${sign === '-' ? '-' : ''}${whole || '0'}${fraction ? `.${fraction}` : ''}`
}

/** Returns a number if it holds every digit, else the text itself. */
export const numberIfExact = (number: string) => (String(Number(number)) === number ? Number(number) : number)

function parse(number: unknown): Decimal {
  const [whole, fraction = ''] = (plainNumber(expanded(number)) ?? '0').split('.')
  return {
    digits: BigInt(whole.replace('-', '') + fraction) * (whole.startsWith('-') ? -1n : 1n),
    places: fraction.length,
  }
}

/** Small numbers convert to texts such as "1e-7". */
const expanded = (number: unknown) =>
  typeof number === 'number' && /e/.test(String(number)) ? number.toFixed(20) : number

function format({ digits, places }: Decimal, padded = false) {
  const text = String(digits < 0n ? -digits : digits).padStart(places + 1, '0')
  const cut = text.length - places
  const fraction = padded ? text.slice(cut) : text.slice(cut).replace(/0+$/, '')
  const size = text.slice(0, cut) + (fraction && `.${fraction}`)
  return digits < 0n && /[1-9]/.test(size) ? `-${size}` : size
}

const digitsAt = ({ digits, places }: Decimal, wanted: number) => digits * 10n ** BigInt(wanted - places)

export function sum(numbers: unknown[]) {
  const all = numbers.map(parse)
  const places = Math.max(0, ...all.map((number) => number.places))
  return format({ digits: all.reduce((total, number) => total + digitsAt(number, places), 0n), places })
}

export function multiply(...numbers: unknown[]) {
  const all = numbers.map(parse)
  return format({
    digits: all.reduce((total, { digits }) => total * digits, 1n),
    places: all.reduce((total, { places }) => total + places, 0),
  })
}

/** Compares two numbers: returns -1, 0 or 1. */
export function compare(first: unknown, second: unknown) {
  const difference = sum([first, format(negative(parse(second)))])
  return difference.startsWith('-') ? -1 : Number(difference !== '0')
}
const negative = ({ digits, places }: Decimal): Decimal => ({ digits: -digits, places })

/** Rounds to the given number of decimals, halves away from zero: "1.005" becomes "1.01". */
export function rounded(number: unknown, places: number) {
  const exact = parse(number)
  if (exact.places <= places) return format({ digits: digitsAt(exact, places), places }, true)
  const unit = 10n ** BigInt(exact.places - places)
  const half = exact.digits < 0n ? -unit / 2n : unit / 2n
  return format({ digits: (exact.digits + half) / unit, places }, true)
}
