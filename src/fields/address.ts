import { getAddressCopy } from '@/kit/regions'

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
export interface Address { area: string; code: string; detail: string }

export function readAddress(value: unknown): Address {
  const [area = '', code = '', ...detail] = String(value ?? '').split(',')
  return { area, code, detail: detail.join('，') }
}

/** The commas are the stored text's own: one in the detail line becomes a Chinese one. */
export const writeAddress = ({ area, code, detail }: Address) =>
  [area.replace(/\s/g, ''), code, detail.replaceAll(',', '，')].join(',')

/** The names of the region. Where only its code is stored, they are known from the region tree. */
export const areaText = (value: unknown) =>
  (String(value ?? '').includes(',') ? readAddress(value).area : getAddressCopy(String(value ?? '')))

/** The address as people read it. */
export const addressText = (value: unknown) =>
  [areaText(value), readAddress(value).detail].filter((part) => part.trim()).join(' ')
