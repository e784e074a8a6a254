import { getAddressCopy } from '@/kit/regions'
import type { Address } from './field'

/** What the region picker answers. */
export interface AddrInfo {
  prov: string
  /** A blank and the name; empty when none was chosen. Likewise `town`. */
  city: string
  town: string
  /** The code of the deepest level chosen. */
  addrCode: string
  /** The names, with blanks between them. */
  addr: string
}

/** An address as approvals and projects store it: "广东省深圳市南山区,002000030005,科技园路 1 号". */
export function readAddress(stored: unknown): Address {
  const [area = '', code = '', ...detail] = String(stored ?? '').split(',')
  return { area, code, detail: detail.join('，') }
}

/** The commas are the stored text's own: one in the detail line becomes a Chinese one. */
export const writeAddress = ({ area = '', code, detail = '' }: Address) =>
  [area.replace(/\s/g, ''), code, detail.replaceAll(',', '，')].join(',')

/** Where only a region's code is stored, its names are known from the region tree. */
export const areaText = ({ area, code }: Address) => area || getAddressCopy(code)

/** An address as people read it, whichever way it is stored. */
export function addressText(stored: unknown) {
  if (!String(stored ?? '').includes(',')) return getAddressCopy(String(stored ?? ''))
  const address = readAddress(stored)
  return [areaText(address), address.detail].filter((part) => part?.trim()).join(' ')
}
