import type { BizAttachment } from '@/script/components/fields/attachments'
import { commonBusinessData } from '@/script/modules'

/** A record as the page that opens its detail shows it, with the module's title field or a `name`. */
export interface RecordRow {
  id: number
  name?: string
  isFollow?: string
  bizAttachmentList?: BizAttachment[] | null
  [field: string]: unknown
}

/** What the detail window and its tabs are opened with. */
export interface DetailParam {
  row_from_list: RecordRow
  pageBusinessCode: string
}

/** Where one record of a module is read. */
export const findPath = (businessCode: string, id: number | string) =>
  commonBusinessData[businessCode]!.find.replace('{id}', encodeURIComponent(id))
