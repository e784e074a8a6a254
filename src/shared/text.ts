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

/** Whether a text contains symbols that are not allowed in names. The brackets of "…（中国）有限公司" are allowed. */
export const noSymbol = (value: unknown) =>
  /[!-/:-<>-@[\]-`{-~·—‘“”、。《》【】！，：；？～￥]/.test(String(value ?? ''))
