import { getAddressCopy } from '@/kit/regions'
import type { Address } from './field'

/** Parses an address from an approval or project: "广东省深圳市南山区,002000030005,科技园路 1 号". */
export function readAddress(stored: unknown): Address {
  const [area = '', code = '', ...detail] = String(stored ?? '').split(',')
  return { area, code, detail: detail.join('，') }
}

/**
 * Formats an address for approvals and projects. Commas separate its parts, so those of the street become Chinese
 * commas.
 */
export const writeAddress = ({ area = '', code, detail = '' }: Address) =>
  [area.replace(/\s/g, ''), code, detail.replaceAll(',', '，')].join(',')

/** Returns the names of a region. If only its code is stored, they come from the region tree; unknown codes are kept. */
export const areaText = ({ area, code }: Address) => area || getAddressCopy(code) || code

/** Returns an address as text, from either stored form. */
export function addressText(stored: unknown) {
  if (!String(stored ?? '').includes(',')) return getAddressCopy(String(stored ?? ''))
  const address = readAddress(stored)
  return [areaText(address), address.detail].filter((part) => part?.trim()).join(' ')
}
