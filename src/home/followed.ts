/** The records that somebody follows, as `Api/workBench/queryPage` tells them, and what their cards say. */
import { pagedList, type ListRow } from '@/business/list/pagedList'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { entryOf, type Code, type WorkflowId } from '@/shared/codes'
import { CASE_STATES } from '@/shared/dictionaries'
import { BUGS, CUSTOMERS, DEMANDS, PRODUCTS, PROJECTS, STATISTICS, WIKI } from '@/shared/modules'
import { FOLLOWED_TYPE, type FollowedType } from '@/shared/recordTypes'
import type { StatisData, StatisDefinition } from './statistics'

export interface AttentionItem extends ListRow {
  /** See `KINDS`. */
  type?: Code
  name?: string
  createTime?: string
  createUser?: Code
  chargeUser?: Code
  /** Of a project. */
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
  /** Whose name the card bears. */
  person: 'createUser' | 'chargeUser'
  /** What the phone has no page for goes without. */
  module?: string
}

const KINDS: Record<FollowedType, Kind> = {
  [FOLLOWED_TYPE.customer]: { tag: '客户', person: 'chargeUser', module: CUSTOMERS },
  [FOLLOWED_TYPE.demand]: { tag: '需求', person: 'createUser', module: DEMANDS },
  [FOLLOWED_TYPE.project]: { tag: '项目', person: 'createUser', module: PROJECTS },
  [FOLLOWED_TYPE.statistic]: { tag: '统计', person: 'createUser', module: STATISTICS },
  [FOLLOWED_TYPE.agent]: { tag: '代理商', person: 'chargeUser' },
  [FOLLOWED_TYPE.complaint]: { tag: '客服客诉', person: 'createUser' },
  [FOLLOWED_TYPE.wiki]: { tag: 'wiki', person: 'createUser', module: WIKI },
  [FOLLOWED_TYPE.bug]: { tag: 'bugList', person: 'createUser', module: BUGS },
  [FOLLOWED_TYPE.product]: { tag: '产品', person: 'createUser', module: PRODUCTS },
  [FOLLOWED_TYPE.manufacturer]: { tag: '原厂', person: 'chargeUser' },
  [FOLLOWED_TYPE.supportCase]: { tag: '技术支持', person: 'createUser' },
}
export const followedKindOf = ({ type }: AttentionItem): Kind =>
  entryOf(KINDS, type) ?? { tag: '', person: 'createUser' }
export const isStatistic = (item: AttentionItem) => followedKindOf(item).module === STATISTICS

/** What the card says on the right: a project's last milestone with the days since, or how a case stands. */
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

export const followedList = ({ ajaxPostJson }: Page, size: number) =>
  pagedList(async (page) => {
    const reply = await ajaxPostJson<{ list?: AttentionItem[]; totalResult?: Code; totalPage?: Code }>(
      'Api/workBench/queryPage',
      { page, rows: size },
      { plain: true },
    )
    const { list, totalResult, totalPage } = reply?.data ?? {}
    return (
      reply && {
        // Records of different kinds may have the same id.
        list: list?.map((item) => ({ id: `${item.type ?? ''} ${item.id}`, item })),
        total: totalResult,
        totalPage,
      }
    )
  })

/** Whoever follows a record may have lost the right to it since: the server is asked. */
export function openFollowed(page: Page, item: AttentionItem) {
  const { module } = followedKindOf(item)
  if (!module) return page.toast('该功能即将上线，请先在电脑端查看')
  const { id, workflowId, name: title } = item
  const record = module === PROJECTS ? { id, workflowId } : isStatistic(item) ? { id, title, isFollow: '1' } : item
  return openRecord(page, module, record, { inTabs: true, isElsewhere: true })
}
