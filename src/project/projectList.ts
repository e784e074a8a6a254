/*
 * Describes the project list of one template and supplies its rows and its filter. `projectList`
 * gives the list its title, kinds and add button, `projectPage` fetches a page of rows, and
 * `projectFilter` builds the fields to filter by. The three are tied together by the template's id
 * and by field codes: a code that `projectFilter` offers comes back as a key of the filter, and
 * its length decides where `projectPage` puts it in the request.
 */
import type { FetchPage, ListRow } from '@/business/list/pagedList'
import { PANEL_DROPS } from '@/business/list/pagedList'
import type { ListOf } from '@/business/list/recordLists'
import { knownOptions, type OptionSource } from '@/fields/options'
import type { ListedProject } from '@/kit/enterProject'
import type { Page } from '@/kit/page'
import type { FixedFilter } from '@/kit/payloads'
import type { ProjectTemplate } from '@/kit/projectTemplates'
import { api } from '@/kit/http'
import type { Code, ProjectId } from '@/shared/codes'
import { createFields, FIELD_TYPE, type FieldConf } from '@/shared/fieldConf'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_NAME, PROJECT_STATE } from '@/shared/nodes'
import type { ServerTime } from '@/shared/dates'

/** The template whose projects are listed. */
export interface TemplateParam {
  data: ProjectTemplate
}

export interface ProjectRow extends ListRow, Omit<ListedProject, 'id'> {
  relId: ProjectId
  actualBeginDate?: ServerTime
  /** From 0 to 1. */
  workflowProgressBar?: number
  milestoneInfo?: { lastMilestoneName?: string; lastMilestoneContinuousTime?: number }
}

/**
 * The order matters: the list shows the names in this order, and `projectPage` turns the position
 * of the chosen kind back into its value. Kind 1, for instance, is sent as "reponse".
 */
const KINDS = { 全部: 'all', 我负责的: 'reponse', 我关注的: 'attention' }

export const projectList: ListOf<TemplateParam> = ({ data: { id, workflowName } }) => ({
  code: PROJECTS,
  apiName: 'workflow',
  title: workflowName,
  kinds: Object.entries(KINDS).map(([name, type]) => ({ name, terms: { type } })),
  drops: PANEL_DROPS,
  async mayAdd(page) {
    const reply = await page.ajaxGet<boolean>(api`Api/workflow/config/getUserIdsById/${id}`)
    // A missing reply is returned as it is, so the caller can tell a failed request from a plain
    // `false`.
    return reply && !!reply.data
  },
  add: (page) =>
    page.openWin('project_add_win', {
      pageParam: { currentWorkflowTempleId: id, currentWorkflowTempleName: workflowName },
    }),
})

/** The codes of a template's own fields are 32 characters long; common fields have shorter ones. */
const isTemplateField = (code: string) => code.length === 32

export const projectPage =
  (page: Page<TemplateParam>): FetchPage<ProjectRow> =>
  async (paging, { kind, search, filter }) => {
    // `workflowName` is taken out because the request uses that key for the search text; the names
    // chosen in the filter go into `workflowNameMultiple` instead.
    const { workflowName, ...values } = filter
    // With a 32-character code and `chargeUser: [103]` in the filter, the first ends up in `form`
    // and `chargeUser` at the top level. The top-level values are spread first, so the fixed keys
    // after them win if names collide.
    const formFilter = Object.entries(values).filter(([code]) => isTemplateField(code))
    const reply = await page.ajaxPostJson<{ data?: ProjectRow[]; total?: number; totalPage?: number }>(
      'Api/workflow/queryListByOptimize',
      {
        ...Object.fromEntries(Object.entries(values).filter(([code]) => !isTemplateField(code))),
        configId: page.pageParam.data.id,
        ...paging,
        type: Object.values(KINDS)[kind],
        workflowName: search,
        workflowNameMultiple: workflowName,
        form: Object.fromEntries(formFilter),
      },
    )
    // The rows lie one level deeper than the totals, at `reply.data.data`. They are added as
    // `list` next to `total` and `totalPage`; a failed request passes through unchanged.
    return reply && { ...reply.data, list: reply.data?.data }
  }

// ---- filter
/** A field of the template, as lists use it. */
interface TemplateField extends OptionSource {
  id: string
  type?: Code
  label?: string
  milestoneName?: string
  apiRest?: string
}

/** Text fields offer the texts used in existing projects. */
const IN_USE = 'bbb'

/**
 * `more` is spread last, so it can replace the defaults, including `apiRest`.
 */
const field = (fieldCode: string, fieldName: string, fieldType: string, more?: Partial<FieldConf>) =>
  createFields({
    fieldCode,
    fieldName,
    fieldType,
    ifSystem: '0',
    apiRest: fieldType === FIELD_TYPE.text ? IN_USE : '',
    ...more,
  })

const ofProject = (): FieldConf[] => [
  field('chargeUser', '负责人', FIELD_TYPE.relation),
  field('lastMilestoneName', '当前里程碑', FIELD_TYPE.text),
  field('actualBeginDate', '开始时间', FIELD_TYPE.text),
  field('createUser', '创建人', FIELD_TYPE.text),
  field('createTime', '创建时间', FIELD_TYPE.date),
  field('updateTime', '最后修改时间', FIELD_TYPE.date),
  field('workflowStates', '项目状态', FIELD_TYPE.option, {
    dictionaryList: [
      { dicKey: PROJECT_STATE.notStarted, dicValue: '未开始' },
      { dicKey: PROJECT_STATE.ongoing, dicValue: '进行中' },
      { dicKey: PROJECT_STATE.paused, dicValue: '暂停' },
      { dicKey: PROJECT_STATE.archived, dicValue: '归档' },
    ],
  }),
]

/**
 * Returns an array so that `flatMap` can drop a field without a name. The type may arrive as 3 or
 * "3" and is turned into a string before it is compared. For example, `{ id: 'a', type: 3, label:
 * '应用' }` becomes one field with code "a" and type "3".
 */
function ofTemplate({ id, type, label, milestoneName, apiRest, ...options }: TemplateField): FieldConf[] {
  const name = label || milestoneName
  if (!name) return []
  // The title is listed under `workflowName`, the key that `projectPage` takes out of the filter.
  // It and text fields do not take over the template's `apiRest`, so for texts the value set by
  // `field` remains.
  const isTitle = id === PROJECT_NAME
  return [
    field(isTitle ? 'workflowName' : id, name, id === 'plannedBeginDate' ? FIELD_TYPE.date : String(type), {
      ...(!isTitle && String(type) !== FIELD_TYPE.text && { apiRest }),
      dictionaryList: knownOptions(options),
    }),
  ]
}

/**
 * The fields of the template and those common to all projects. If loading the template fails, only the common ones, and
 * the filter `isPartial`.
 */
export async function projectFilter(page: Page<TemplateParam>): Promise<FixedFilter & { isPartial: boolean }> {
  const { id } = page.pageParam.data
  const reply = await page.ajaxPostForm<{ fields?: TemplateField[] }>('Api/workflow/config/get/fe', {
    id,
  })
  // A failed request counts as a template without fields; `isPartial` below records the
  // difference.
  const fields = [...(reply?.data?.fields ?? []).flatMap(ofTemplate), ...ofProject()]
  return {
    isPartial: !reply,
    templateId: id,
    fields,
    queryKeys: {},
    queryNames: {},
    resetQueryKeys: {},
    resetQueryNames: {},
  }
}
