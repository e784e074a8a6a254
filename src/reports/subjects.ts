/*
 * Describes the kinds of records that a report item can be about and how to list them. For each
 * kind, `ask` fetches a page of rows and `subject` reduces a row to an id, the name fields to copy
 * into the item, and notes. The lists name their columns differently, so the differences end here
 * and callers can treat all subjects alike.
 */
import type { AjaxResult, Paging } from '@/business/list/pagedList'
import type { Page } from '@/kit/page'
import { getUserInfo } from '@/kit/prefs'
import type { Code } from '@/shared/codes'
import { CUSTOMERS, DEMANDS, PROJECTS, TASKS } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import type { ReportItem } from './reports'

/** A record as its own list returns it: display texts by field code. */
type ListedRecord = Record<string, string | undefined> & { id: Code; createTime?: string }

/** A record that an item can be about. */
export interface Subject {
  id: Code
  names: Pick<ReportItem, 'taskContent' | 'projectName' | 'title'>
  /**
   * Entries can be undefined when a row lacks the field.
   */
  notes: (string | undefined)[]
}

interface SubjectKind {
  label: string
  /** The module that must be switched on. */
  module: string
  /**
   * Differs from `module` for tasks, which depend on the projects module but have a code of their
   * own.
   */
  code: string
  ask: (page: Page, paging: Paging) => Promise<{ data?: AjaxResult<ListedRecord> } | undefined>
  subject: (row: ListedRecord) => Subject
}

/**
 * Set after the spread, so it wins over a `pageListType` in the paging.
 */
const all = (paging: Paging) => ({ ...paging, pageListType: PAGE_LIST_TYPE.all })

/** The kinds of records that items can be about, by the names of the picker's tabs. */
export const SUBJECTS: Record<string, SubjectKind> = {
  projectTask: {
    label: '任务',
    module: PROJECTS,
    code: TASKS,
    // Limits the list to the current user's tasks in the three given states. `taskExecutor`
    // follows the spread, so paging cannot replace it.
    ask: (page, paging) =>
      page.ajaxPostJson('Api/workflow/link/node/', {
        nodeState: ['NOTBEGIN', 'DOING', 'WAITING'],
        ...paging,
        taskExecutor: [getUserInfo()?.id],
      }),
    // The item refers to `businessId`, not to the row's own `id`. The workflow's name stands in
    // only when `projectName` is undefined; null or an empty text is kept.
    subject({ businessId, taskContent, workflowName, projectName = workflowName, customerName }) {
      return { id: businessId!, names: { taskContent, projectName }, notes: [projectName, customerName] }
    },
  },
  demand: {
    label: '需求',
    module: DEMANDS,
    code: DEMANDS,
    ask: (page, paging) => page.ajaxGet('Api/demand/queryPage', all(paging)),
    subject: ({ id, demandTitle, demandState, customerName }) => ({
      id,
      names: { title: demandTitle },
      notes: [customerName, demandState],
    }),
  },
  customer: {
    label: '客户',
    module: CUSTOMERS,
    code: CUSTOMERS,
    ask: (page, paging) => page.ajaxGet('Api/customer/queryPage', all(paging)),
    subject: ({ id, customerName, cooperationState, customerAddressCode }) => ({
      id,
      names: { title: customerName },
      notes: [customerAddressCode, cooperationState],
    }),
  },
  project: {
    label: '项目',
    module: PROJECTS,
    code: PROJECTS,
    ask: (page, paging) => page.ajaxPostForm('Api/workflow/reportGetList', { ...paging, seachkey: '' }),
    // Here `relId` identifies the project, not the row's `id`.
    subject: ({ relId, workflowName, workflowConfigName }) => ({
      id: relId!,
      names: { title: workflowName },
      notes: [workflowConfigName],
    }),
  },
}
