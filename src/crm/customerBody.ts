import type { Change } from '@/business/detail/edits'
import type { ModuleRecord } from '@/business/record'
import type { Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { kindOf, type FieldConf } from '@/shared/fieldConf'
import { MASK } from '@/shared/masks'
import { fieldRights } from '@/kit/fieldRights'

/**
 * Builds the request for editing a customer. The server expects every field that the user may edit, changed or not;
 * unchanged ones are taken from the freshly loaded `record`. Files are the exception: only added and removed ones are
 * sent.
 */
export function customerBody(confs: FieldConf[], record: ModuleRecord, changes: Change[]): Values {
  const changed: Values = Object.assign({}, ...changes.map(({ body }) => body))
  const valueOf = (conf: FieldConf) => {
    const value = changed[conf.formCode] ?? record[conf.formCode]
    // A missing number is `null`, like all missing values.
    return value === '' && kindOf(conf) === 'number' ? null : (value ?? null)
  }
  return {
    id: record.id,
    ...Object.fromEntries(
      confs
        .filter((conf) => !isAttached(kindOf(conf)) && fieldRights(conf).mayFill)
        .map((conf) => [conf.formCode, valueOf(conf)])
        .filter(([, value]) => value !== MASK),
    ),
    bizAttachmentVoList: changes.flatMap(({ body }) => body.bizAttachmentVoList ?? []),
  }
}
