/** Replaces values that the user may not read. It is shown as it is, never opened and never sent. */
export const MASK = '******'

/** Returns a copy of a request body without masked values. */
export const withoutMasked = <T extends object>(body: T): T =>
  JSON.parse(JSON.stringify(body), (_, value) => (value === MASK ? undefined : value))

/** Whether a value is empty. Zero is a value, and so are blanks. */
export const isBlank = (value: unknown) =>
  value == null || value === '' || value === 'undefined' || value === false || (Array.isArray(value) && !value.length)
export const isNotBlank = (value: unknown) => !isBlank(value)

/** Whether a text contains the searched text, ignoring case and surrounding blanks. */
export const matchesSearch = (searched: unknown, text: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .includes(
      String(searched ?? '')
        .trim()
        .toLowerCase(),
    )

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

/** Whether a text contains symbols that are not allowed in names. The brackets of "…（中国）有限公司" are allowed. */
export const noSymbol = (value: unknown) =>
  /[!-/:-<>-@[\]-`{-~·—‘“”、。《》【】！，：；？～￥]/.test(String(value ?? ''))

/** A line of the summary that lists show for an approval. */
export interface ApprovalShowField {
  aprv_show_label: string
  aprv_show_value: string
}

interface StoredShowField {
  label?: string
  fieldName?: string
  value?: unknown
  valueKey?: unknown
}

/** Parses the summary that is stored with an approval. */
export function getApprovalShowField(stored?: string): ApprovalShowField[] {
  return parsedList<StoredShowField>(stored).map((field) => ({
    aprv_show_label: `${field?.label || field?.fieldName || ''}:`,
    aprv_show_value: String([field?.value, field?.valueKey].find((value) => value != null && value !== '') ?? ''),
  }))
}

/** Parses a list that is stored as JSON. Any other text results in an empty list. */
export function parsedList<T>(json?: string): (T | null)[] {
  try {
    const list: unknown = JSON.parse(json || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
