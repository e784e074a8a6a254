import { fieldConfs } from '@/kit/fieldConfs'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import { moduleOf } from '@/shared/modules'
import { useLoaded } from './loaded'

/** A record as the server returns it: values by the `formCode` of their fields, display texts by the `tableCode`. */
export interface ModuleRecord {
  id: Code
  isFollow?: Code
  bizAttachmentList?: BizAttachment[]
  [field: string]: unknown
}

/**
 * Loads a record together with its module's field configuration, for `RecordFields`: `<LoadedPage v-slot="{ data }"
 * :loaded="useRecord(…)"><RecordFields v-bind="data" /></LoadedPage>`
 */
export function useRecord<R extends ModuleRecord>(page: Page, code: string, ask: () => Promise<R | undefined>) {
  return useLoaded(async () => {
    const [fields, record] = await Promise.all([
      fieldConfs(page.ajaxGet(`Api/${moduleOf(code)!.apiName}/queryFieldConf`)),
      ask(),
    ])
    // A record without fields would be a blank page.
    if (fields?.length && record) return { code, fields, record }
  })
}
