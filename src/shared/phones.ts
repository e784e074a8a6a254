/** Whether a text is a mobile number of mainland China. */
export const checkPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

const withoutSeparators = (text: string) => text.replace(/[\s()-]/g, '')
/** Whether a text may be a phone number of any country, in any notation. */
export const isPhone = (text: string) => /^\+?\d{7,15}$/.test(withoutSeparators(text))
/** Whether a number is a complete phone number rather than an amount: firms store both in number fields. */
export const isWholePhone = (text: string) => /^(1\d{10}|0\d{9,11}|[48]00\d{7})$/.test(withoutSeparators(text))

const digits = (typed: string) => typed.normalize('NFKC').replace(/\D/g, '')

/** Returns the digits that a field for mobile numbers keeps: "+86 138-1234-5678" becomes "13812345678". */
export function phoneDigits(typed: string) {
  const number = digits(typed)
    .replace(/^(00)?86(?=1\d{10})/, '')
    .replace(/^0+/, '')
  // A country code can only be recognised once the number is complete.
  return number.slice(0, number.startsWith('86') ? 13 : 11)
}

/** Returns the digits that a field for SMS codes keeps, with leading zeros. */
export const codeDigits = (typed: string) => digits(typed).slice(0, 6)
