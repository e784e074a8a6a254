/**
 * Decimal numbers as texts: "0.1" and "0.2" make "0.3", and no digit gets lost however long a number is. What is no number
 * counts as nothing.
 */
interface Decimal {
  digits: bigint
  places: number
}

const NUMBER = /^([-+]?)(\d*)\.?(\d*)$/
/** Commas set thousands apart. "12,5" may be 12.5 or 125: it is not read at all. */
const WITH_COMMAS = /^[-+]?\d{1,3}(,\d{3})+(\.\d*)?$/

/** A number as people write or paste it: thousands may be set apart, digits may have the full width of Chinese letters. */
export function plainNumber(written: unknown): string | undefined {
  const text = String(written ?? '')
    .normalize('NFKC')
    .replace(/\s/g, '')
  const [, sign, whole, fraction] = NUMBER.exec(WITH_COMMAS.test(text) ? text.replaceAll(',', '') : text) ?? []
  if (!whole && !fraction) return undefined
  return `${sign === '-' ? '-' : ''}${whole || '0'}${fraction ? `.${fraction}` : ''}`
}

/** As a binary number where that holds every digit, else as the text it is. */
export const numberIfExact = (number: string) => (String(Number(number)) === number ? Number(number) : number)

function parse(number: unknown): Decimal {
  const [whole, fraction = ''] = (plainNumber(expanded(number)) ?? '0').split('.')
  return {
    digits: BigInt(whole.replace('-', '') + fraction) * (whole.startsWith('-') ? -1n : 1n),
    places: fraction.length,
  }
}

/** Binary numbers write themselves as "1e-7" when they are small. */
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

/** Below 0, 0 or above it, as the first number is smaller than the second, the same or larger. */
export function compare(first: unknown, second: unknown) {
  const difference = sum([first, format(negative(parse(second)))])
  return difference.startsWith('-') ? -1 : Number(difference !== '0')
}
const negative = ({ digits, places }: Decimal): Decimal => ({ digits: -digits, places })

/** With just so many places, halves rounded away from zero: "1.005" gives "1.01". */
export function rounded(number: unknown, places: number) {
  const exact = parse(number)
  if (exact.places <= places) return format({ digits: digitsAt(exact, places), places }, true)
  const unit = 10n ** BigInt(exact.places - places)
  const half = exact.digits < 0n ? -unit / 2n : unit / 2n
  return format({ digits: (exact.digits + half) / unit, places }, true)
}
