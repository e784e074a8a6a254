/** Inserts thousands separators: 9876543.21 becomes "9,876,543.21". The fraction stays unchanged. */
export function formatNum(value?: number | string) {
  const [whole, ...fraction] = String(value ?? '').split('.')
  return [whole.replace(/\B(?=(\d{3})+$)/g, ','), ...fraction].join('.')
}

/** Whether a text is a complete decimal number. "5." and "-0" are not: the user is still typing. */
export const isNumber = (text: string | number) => /^(?!-[0.]*$)-?\d+(\.\d+)?$/.test(String(text))
