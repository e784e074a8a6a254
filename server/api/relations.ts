import { same } from '@/script/prefs'
import { area, Refusal, type Ask } from '../area'
import { relations } from '../data/relations'
import { recordsOf } from '../records'

type End = [code: string, id: number]

/** A relation counts from both of its ends. */
const relativesOf = ({ world, user, input }: Ask) => world.table(relations).of(user.accKey).flatMap((relation): End[] => {
  const main: End = [relation.mainBusinessCode, relation.mainBusinessId]
  const relative: End = [relation.relativeBusinessCode, relation.relativeBusinessId]
  const isAsked = ([code, id]: End) => same(code, input.mainBusinessCode) && same(id, input.mainBusinessId)
  return isAsked(main) ? [relative] : isAsked(relative) ? [main] : []
})

/** Runs what is refused to somebody without the right, and answers nothing then. */
function permitted<T>(work: () => T) {
  try {
    return work()
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}

const findRecord = (ask: Ask, [code, id]: End) => permitted(() => {
  const { one, shown } = recordsOf(ask, code)
  return shown(one(id))
})

export const bizRelative = area('bizRelative')
  .post('getAllRelative', (ask) => {
    const byModule: Record<string, object[]> = {}
    for (const end of relativesOf(ask)) {
      const record = findRecord(ask, end)
      if (record) (byModule[end[0]] ??= []).push(record)
    }
    return byModule
  })

const TEMPLATES: Record<string, string[] | undefined> = {
  1002: ['样品申请', '特价申请', '需求立项评审'],
  1005: ['客诉处理单', '返工申请'],
  1006: ['资料发布审批'],
  1007: ['新品立项', '产品变更通知', '样品申请'],
}

export const approval = area('approval')
  /** Whether the person may see a record. */
  .get('getAuthByCodeAndId', (ask) => !!findRecord(ask, [String(ask.input.businessCode), Number(ask.input.id)]))
  /** The approvals that are launched about records of a module. */
  .get('config/relativeApproval/:code', ({ input }) =>
    (TEMPLATES[String(input.code)] ?? []).map((approvalName, i) => ({ id: Number(`${input.code}${i + 1}`), approvalName })))
