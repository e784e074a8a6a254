import { compare } from './decimals'

const MAX_DIGITS = 10

/** Returns why this number cannot be used as an amount, or an empty text. Amounts are never rounded to fit. */
export function amountError(number: string, places = 0) {
  const [whole, fraction = ''] = number.split('.')
  if (compare(number, 0) <= 0) return '请输入数字，须大于0'
  if (whole.replace(/^0+/, '').length > MAX_DIGITS) return '不能大于十位数'
  if (fraction.replace(/0+$/, '').length > places) return places ? `最多${places}位小数` : '请输入整数'
  return ''
}
