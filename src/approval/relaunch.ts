import type { Field, Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { readTemplate } from '@/fields/templateFields'
import { same } from '@/shared/codes'
import { CONTACTS } from '@/shared/modules'
import { rawOf } from './body'
import { CHOSEN, chosenIn, valuesTold } from './carried'
import { isSuite, moduleIn, type ApprovalDetail } from './records'

/**
 * What was entered into an earlier approval, for the template as it is now. Files, rows and what hangs on a question are
 * entered anew, and so is a contact, who may have left the firm.
 */
export const valuesAgain = (
  fields: Field[],
  { fields: answers, businessData, oldBusinessData }: ApprovalDetail,
): Values =>
  Object.fromEntries(
    fields.flatMap((field): [string, unknown][] => {
      const { id } = rawOf(field)
      const answer = answers.find(({ configFieldId, parentId }) => same(configFieldId, id) && !parentId)
      if (!answer || field.kind === 'rows' || field.kind === 'answer' || isAttached(field.kind)) return []
      if (field.kind !== 'record') return [[field.key, readTemplate(field, answer.value)]]
      const of = (list: typeof businessData) => list?.find(({ configFieldId }) => same(configFieldId, id))
      const told = valuesTold(answer, field.fields!, of(businessData), of(oldBusinessData))
      const chosen = chosenIn(told)
      const said = Object.entries(told).filter(
        ([key, value]) => value !== undefined && !isAttached(field.fields!.find((below) => below.key === key)?.kind),
      )
      const isKept = chosen?.id && (isSuite(rawOf(field)) || moduleIn(rawOf(field)) !== CONTACTS)
      return [[field.key, { ...Object.fromEntries(said), [CHOSEN]: isKept ? chosen : undefined }]]
    }),
  )
