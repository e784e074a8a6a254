/** The followed records from `Api/workBench/queryPage`, and the content of their cards. */
import { pagedList, type AjaxResult, type ListRow } from '@/business/list/pagedList'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { entryOf, type Code, type WorkflowId } from '@/shared/codes'
import { CASE_STATES } from '@/shared/dictionaries'
import { BUGS, CUSTOMERS, DEMANDS, PRODUCTS, PROJECTS, STATISTICS, WIKI } from '@/shared/modules'
import { FOLLOWED_TYPE, type FollowedType } from '@/shared/recordTypes'
import type { StatisData, StatisDefinition } from './statistics'
import type { ServerTime } from '@/shared/dates'

export interface AttentionItem extends ListRow {
  /** See `KINDS`. */
  type?: Code
  name?: string
  createTime?: ServerTime
  createUser?: Code
  chargeUser?: Code
  /** For projects. */
  workflowId?: WorkflowId
  workflowDetailVo?: {
    /** From 0 to 1. */
    workflowProgressBar?: Code
    milestoneInfo?: {
      lastMilestoneId?: Code
      lastMilestoneName?: string
      lastMilestoneContinuousTime?: Code
    }
  }
  statisDefinitionVo?: StatisDefinition & Pick<StatisData, 'statisData'>
  customerService?: { status?: Code }
  bizTechnicalSupport?: { status?: Code }
}

interface Kind {
  tag: string
  /** The user whose name is on the card. */
  userKey: 'createUser' | 'chargeUser'
  /** Missing if the app has no page for this kind. */
  module?: string
}

const KINDS: Record<FollowedType, Kind> = {
  [FOLLOWED_TYPE.customer]: { tag: '客户', userKey: 'chargeUser', module: CUSTOMERS },
  [FOLLOWED_TYPE.demand]: { tag: '需求', userKey: 'createUser', module: DEMANDS },
  [FOLLOWED_TYPE.project]: { tag: '项目', userKey: 'createUser', module: PROJECTS },
  [FOLLOWED_TYPE.statistic]: { tag: '统计', userKey: 'createUser', module: STATISTICS },
  [FOLLOWED_TYPE.agent]: { tag: '代理商', userKey: 'chargeUser' },
  [FOLLOWED_TYPE.complaint]: { tag: '客服客诉', userKey: 'createUser' },
  [FOLLOWED_TYPE.wiki]: { tag: 'wiki', userKey: 'createUser', module: WIKI },
  [FOLLOWED_TYPE.bug]: { tag: 'bugList', userKey: 'createUser', module: BUGS },
  [FOLLOWED_TYPE.product]: { tag: '产品', userKey: 'createUser', module: PRODUCTS },
  [FOLLOWED_TYPE.manufacturer]: { tag: '原厂', userKey: 'chargeUser' },
  [FOLLOWED_TYPE.supportCase]: { tag: '技术支持', userKey: 'createUser' },
}
export const followedKindOf = ({ type }: AttentionItem): Kind =>
  entryOf(KINDS, type) ?? { tag: '', userKey: 'createUser' }
export const isStatistic = (item: AttentionItem) => followedKindOf(item).module === STATISTICS

/** The texts on the right of a card: for a project its last milestone and the days since, for a case its state. */
export function statusLines({ workflowDetailVo, customerService, bizTechnicalSupport }: AttentionItem): string[] {
  const {
    lastMilestoneId,
    lastMilestoneName = '',
    lastMilestoneContinuousTime: days,
  } = workflowDetailVo?.milestoneInfo ?? {}
  if (lastMilestoneId) return [lastMilestoneName, ...(days == null ? [] : [`${days}天`])]
  const state = CASE_STATES[String((customerService ?? bizTechnicalSupport)?.status)]
  return state ? [state] : []
}

export const followedList = ({ ajaxPostJson }: Page, rows: number) =>
  pagedList(
    async (paging) => {
      const reply = await ajaxPostJson<AjaxResult<AttentionItem>>('Api/workBench/queryPage', paging, { plain: true })
      // Records of different kinds can have the same id.
      const list = reply?.data?.list?.map((item) => ({ id: `${item.type ?? ''} ${item.id}`, item }))
      return reply && { ...reply.data, list }
    },
    { rows },
  )

/** Asks the server whether the user may still see the record, because they may have lost the right. */
export function openFollowed(page: Page, item: AttentionItem) {
  const { module } = followedKindOf(item)
  if (!module) return page.toast('该功能即将上线，请先在电脑端查看')
  const { id, workflowId, name: title } = item
  const record = module === PROJECTS ? { id, workflowId } : isStatistic(item) ? { id, title, isFollow: '1' } : item
  return openRecord(page, module, record, { inTabs: true, isElsewhere: true })
}
