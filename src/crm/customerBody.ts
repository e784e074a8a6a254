import type { Change } from '@/business/detail/edits'
import type { ModuleRecord } from '@/business/record'
import type { Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { kindOf, type FieldConf } from '@/shared/fieldConf'
import { MASK } from '@/shared/text'

/**
 * What is posted to change a customer. The server expects every field of the form, changed or not: the others as `record` holds
 * them, which was read a moment ago. Files are the exception: only those to add and to take away are posted.
 */
export function customerBody(confs: FieldConf[], record: ModuleRecord, changes: Change[]): Values {
  const changed: Values = Object.assign({}, ...changes.map(({ body }) => body))
  const valueOf = (conf: FieldConf) => {
    const value = changed[conf.formCode] ?? record[conf.formCode]
    // No number is `null`, as everything that the record does not hold.
    return value === '' && kindOf(conf) === 'number' ? null : (value ?? null)
  }
  return {
    id: record.id,
    ...Object.fromEntries(
      confs
        .filter((conf) => !isAttached(kindOf(conf)))
        .map((conf) => [conf.formCode, valueOf(conf)])
        .filter(([, value]) => value !== MASK),
    ),
    bizAttachmentVoList: changes.flatMap(({ body }) => body.bizAttachmentVoList ?? []),
  }
}
