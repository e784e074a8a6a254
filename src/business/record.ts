import type { FieldConf } from '@/script/fieldConf'
import type { Page } from '@/script/page'
import { useLoaded } from './loaded'
import { DETAILS, type ShownRecord } from './recordFields'

/**
 * A record with its module's field configuration: what `RecordFields` takes.
 * `<LoadedPage v-slot="{ data }" :loaded="useRecord(…)"><RecordFields v-bind="data" /></LoadedPage>`
 */
export function useRecord<R extends ShownRecord>(page: Page, code: string, ask: () => Promise<R | undefined>) {
  return useLoaded(async () => {
    const [reply, record] = await Promise.all([page.ajaxGet<FieldConf[] | null>(`Api/${DETAILS[code].word}/queryFieldConf`), ask()])
    return reply && record && { code, fields: reply.data ?? [], record }
  })
}
