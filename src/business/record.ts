import { fieldConfs } from '@/kit/fieldConfs'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import { moduleOf } from '@/shared/modules'
import { useLoaded } from './loaded'

/**
 * A record of a module as the server tells it: values stand under the `formCode` of their fields, the texts for them under
 * the `tableCode`.
 */
export interface ModuleRecord {
  id: Code
  isFollow?: Code
  bizAttachmentList?: BizAttachment[]
  [field: string]: unknown
}

/**
 * A record with its module's field configuration: what `RecordFields` takes.
 * `<LoadedPage v-slot="{ data }" :loaded="useRecord(…)"><RecordFields v-bind="data" /></LoadedPage>`
 */
export function useRecord<R extends ModuleRecord>(page: Page, code: string, ask: () => Promise<R | undefined>) {
  return useLoaded(async () => {
    const [fields, record] = await Promise.all([
      fieldConfs(page.ajaxGet(`Api/${moduleOf(code)!.word}/queryFieldConf`)),
      ask(),
    ])
    if (fields && record) return { code, fields, record }
  })
}
