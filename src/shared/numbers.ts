/** 9876543.21 as "9,876,543.21": no rounding, the fraction stays as it is. */
export function formatNum(value?: number | string) {
  const [whole, ...fraction] = String(value ?? '').split('.')
  return [whole.replace(/\B(?=(\d{3})+$)/g, ','), ...fraction].join('.')
}

/** A complete decimal number; "5." and "-0" are still being typed. */
export const isNumber = (text: string | number) => /^(?!-[0.]*$)-?\d+(\.\d+)?$/.test(String(text))
