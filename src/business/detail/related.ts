/*
 * Turns the related records, which arrive grouped by module, into one flat list of uniform
 * entries. A table states for each module which record fields hold the title, the person and the
 * state, so the mapping itself has no code per module. The order of that table is the order of the
 * list; within a module the server's order remains.
 */
import { getColleagues } from '@/kit/prefs'
import type { Code } from '@/shared/codes'
import { CASE_STATES } from '@/shared/dictionaries'
import { BUGS, COMPLAINTS, DEMANDS, SUPPORT_CASES, WIKI, WORKFLOWS } from '@/shared/modules'
import { PROJECT_WITH_PROGRESS } from '@/shared/recordTypes'
import type { ModuleRecord } from '../record'
import type { ServerTime } from '@/shared/dates'

/** A related record as the server returns it; the fields differ between modules. */
interface RelatedRecord extends ModuleRecord {
  createTime?: ServerTime
  type?: Code
  workflowDetailVo?: { workflowProgressBar?: number }
  /** The project of a workflow. */
  relId?: number
}

/** A related record prepared for the list. Keeps all its fields, because its own window needs them. */
export interface RelatedEntry extends RelatedRecord {
  businessCode: string
  businessId: Code
  businessName: string
  label: string
  userName: string
  state: string
  time?: ServerTime
  /** In whole percent; only for work in progress. */
  progress?: number
}

/**
 * `title`, `owner` and `state` are names of record fields, not values.
 */
interface Module {
  code: string
  name: string
  title: string
  /**
   * This field holds a user id, which is looked up among the colleagues. Without it, the record's
   * `initiator` is shown as it is.
   */
  owner?: string
  /**
   * With an `owner`, the field's text is shown unchanged; without one, it is a code to translate
   * through `CASE_STATES`, and an unknown code gives an empty text.
   */
  state?: string
}

/** In display order. */
const MODULES: Module[] = [
  { code: WORKFLOWS, name: '项目', title: 'workflowName', owner: 'chargeUser', state: 'workflowState' },
  { code: BUGS, name: 'bug', title: 'bugTitle', owner: 'createUser', state: 'bugState' },
  { code: WIKI, name: 'wiki', title: 'wikiTitle', owner: 'createUser' },
  { code: DEMANDS, name: '需求', title: 'demandTitle', owner: 'chargeUser', state: 'demandState' },
  { code: COMPLAINTS, name: '客服客诉', title: 'title', state: 'status' },
  { code: SUPPORT_CASES, name: '技术支持', title: 'title', state: 'status' },
]

const text = (value: unknown) => String(value ?? '')

/**
 * Records under a code that `MODULES` lacks are left out. The record is spread first, so the
 * prepared values replace fields of the same name. Progress is a fraction in the record: 0.456
 * becomes 46, and a missing one 0.
 */
export function relatedEntries(byModule: Record<string, RelatedRecord[] | undefined> = {}): RelatedEntry[] {
  const people = getColleagues()
  return MODULES.flatMap(({ code, name, title, owner, state }) =>
    (byModule[code] ?? []).map((record): RelatedEntry => ({
      ...record,
      businessCode: code,
      businessId: record.id,
      businessName: name,
      label: text(record[title]),
      userName: (owner ? people[text(record[owner])]?.nickname : text(record.initiator)) || '未分配',
      state: !state ? '' : owner ? text(record[state]) : (CASE_STATES[text(record[state])] ?? ''),
      time: record.createTime,
      progress:
        text(record.type) === PROJECT_WITH_PROGRESS
          ? Math.round((record.workflowDetailVo?.workflowProgressBar ?? 0) * 100)
          : undefined,
    })),
  )
}
