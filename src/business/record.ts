import { fieldConfs } from '@/kit/fieldConfs'
import type { ShareParam } from '@/kit/openers'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { moduleOf, type BusinessCode } from '@/shared/modules'
import { useLoaded, whenLoaded, type LoadedContent } from './loaded'

/** A record as the server returns it: values by the `formCode` of their fields, display texts by the `tableCode`. */
export interface ModuleRecord {
  id: Code
  isFollow?: Code
  bizAttachmentList?: BizAttachment[]
  [field: string]: unknown
}

/** Calls a function when a record has been changed, with the new values as lists show them. */
export const onRecordUpdate = (page: Page, code: BusinessCode, id: Code, fn: (values?: object) => unknown) =>
  page.listen('recordUpdateEvent', (changed) => {
    if (same(changed.businessCode, code) && same(changed.id, id)) fn(changed.values)
  })

/** Lets the share button of the window share what the page shows. */
export const shareLoaded = <T>(page: Page, loaded: LoadedContent<T>, paramOf: (shown: T) => ShareParam) =>
  page.answers({
    async openShare() {
      const shown = await whenLoaded(page, loaded)
      if (shown !== undefined) page.openShareMask(paramOf(shown))
    },
  })

/**
 * Loads a record together with its module's field configuration, for `RecordFields`: `<LoadedPage v-slot="{ data }"
 * :loaded="useRecord(…)"><RecordFields v-bind="data" /></LoadedPage>`
 */
export function useRecord<R extends ModuleRecord>(page: Page, code: string, ask: () => Promise<R | undefined>) {
  return useLoaded(async () => {
    const [fields, record] = await Promise.all([
      fieldConfs(page, `Api/${moduleOf(code)!.apiName}/queryFieldConf`),
      ask(),
    ])
    // A record without fields would be a blank page.
    if (fields?.length && record) return { code, fields, record }
  })
}
