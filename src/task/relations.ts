/*
 * Turns the raw relations of a task and the projects started for it into sections that a page can
 * show. Projects come first, followed by the kinds of records in a fixed order, and each record
 * gets a title, notes and a mark if it cannot be removed. The names of users come from the stored
 * colleagues, so these must be available before the call.
 */
import { getColleagues } from '@/kit/prefs'
import { same, type Code, type WorkflowId } from '@/shared/codes'
import { formatDateStr, localTime, type ServerTime } from '@/shared/dates'
import { BUGS, COMPLAINTS, DEMANDS, moduleOf, WIKI, WORKFLOWS } from '@/shared/modules'
import { PROJECT_STATE, type BizRelative, type TaskNode } from '@/shared/nodes'

/** A project that was started for a task. */
export interface SubProject {
  id: WorkflowId
  workflowName?: string
  workflowState?: Code
  workflowConfigName?: string
  chargeUser?: Code
  createTime?: ServerTime
}

interface Related {
  id: Code
  title: string
  state?: string
  /** Further details. */
  notes: string[]
  /** Relations of an archived project cannot be removed. */
  stays: boolean
}
export interface Section {
  code: string
  title: string
  records: Related[]
  /**
   * Set for complaints, whose `records` stay empty even if the count includes some.
   */
  isToCome?: boolean
}

/** In display order. */
const KINDS = [
  [WIKI, 'WIKI'],
  [BUGS, 'BUG'],
  [DEMANDS, '需求'],
  [COMPLAINTS, '客服客诉'],
]
/**
 * A project in a state that is not listed gets no state text.
 */
const STATES: Record<string, string | undefined> = {
  [PROJECT_STATE.ongoing]: '进行中',
  [PROJECT_STATE.paused]: '已暂停',
  [PROJECT_STATE.archived]: '已归档',
}

/**
 * Gives an empty text if no colleague has this id.
 */
const nameOf = (userId?: Code) => getColleagues()[String(userId)]?.nickname ?? ''

type Node = Pick<TaskNode, 'relativeData' | 'workflowState' | 'fileTime'>

/** Returns everything related to a task, grouped by kind, and the total number. */
export function relationsOf(node: Node, subProjects: SubProject[]): { count: number; sections: Section[] } {
  const related = node.relativeData ?? {}
  // Compares the time of the relation with that of the archiving: what was added afterwards can
  // still be removed, and so can a relation without a time.
  const stays = (since?: ServerTime) =>
    !!since && same(node.workflowState, PROJECT_STATE.archived) && localTime(since) < localTime(node.fileTime)

  // Each module keeps its title under its own property, such as `wikiTitle`, which is looked up by
  // the module's code. If there is none, the title is empty.
  const ofModule =
    (code: string) =>
    ({ id, createTime, createUser, relationTime, initiator, ...record }: BizRelative): Related => ({
      id,
      title: String(record[moduleOf(code)?.title ?? ''] ?? ''),
      notes: [
        `创建时间：${formatDateStr(createTime)}`,
        `创建人：${nameOf(createUser)}`,
        ...(initiator ? [`负责人：${nameOf(initiator)}`] : []),
      ],
      stays: stays(relationTime),
    })
  // A project has no separate relation time, so its creation counts as the moment when it was
  // related.
  const projects = subProjects.map(
    ({ id, workflowName, workflowState, workflowConfigName, chargeUser, createTime }): Related => ({
      id,
      title: workflowName ?? '',
      state: STATES[String(workflowState)],
      notes: [workflowConfigName ?? '', `负责人：${nameOf(chargeUser)}`],
      stays: stays(createTime),
    }),
  )

  // The count covers every list in `related`, even of kinds that get no section, so it can exceed
  // the number of records shown.
  return {
    count: Object.values(related).flatMap((records) => records ?? []).length + subProjects.length,
    sections: [
      ...(projects.length ? [{ code: WORKFLOWS, title: '子项目', records: projects }] : []),
      ...KINDS.filter(([code]) => related[code]).map(([code, title]): Section => ({
        code,
        title,
        ...(code === COMPLAINTS ? { records: [], isToCome: true } : { records: related[code]!.map(ofModule(code)) }),
      })),
    ],
  }
}
