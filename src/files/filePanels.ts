import { dateFilter, optionFilter, areaPanel, type PanelSetup } from '@/business/filter/panelSetups'
import { isFilterSet, PERIOD_TYPES, type RangeValue } from '@/business/filter/filterFields'
import type { Page } from '@/kit/page'
import { projectTemplates } from '@/kit/projectTemplates'
import { api } from '@/kit/http'
import { listOf } from '@/kit/reply'
import type { Code } from '@/shared/codes'
import { periodDays, RANGE_TYPE } from '@/shared/dates'
import { FILE_TYPE } from '@/shared/resources'
import { withBreaks } from '@/shared/markup'

const select = (fieldCode: string, fieldName: string, options: [key: Code, name?: string][]) =>
  optionFilter(
    fieldCode,
    fieldName,
    options.map(([dicKey, dicValue = String(dicKey)]) => ({ dicKey, dicValue })),
  )

const panel: PanelSetup = { ...areaPanel, periods: () => PERIOD_TYPES }

async function creators(page: Page) {
  const users = await listOf(
    page.ajaxPostJson<{ id: Code; nickName?: string }[]>('Api/resourceInfo/queryAllCreateUser', {}, { silent: true }),
  )
  return (
    users &&
    select(
      'createUsers',
      '创建者',
      users.map(({ id, nickName }) => [id, nickName]),
    )
  )
}
const TYPES = select('fileTypes', '类型', [
  [FILE_TYPE.picture, '图片'],
  [FILE_TYPE.file, '文件'],
])

export const publicPanel: PanelSetup = {
  ...panel,
  async load(page) {
    const created = await creators(page)
    return created && [dateFilter('createTime', '创建时间'), dateFilter('updateTime', '更新时间'), created, TYPES]
  },
}

// ---- position in a project: each choice loads the choices below it

/** Lists of records with one name each, under this key. */
type Names = Record<string, string>[]
const first = (chosen: unknown) => (chosen as Code[])[0]
const named = (names?: Names) => names?.flatMap((name) => Object.entries(name))

export const projectPanel: PanelSetup = {
  ...panel,
  async load(page) {
    const [created, templates] = await Promise.all([creators(page), projectTemplates(page)])
    return (
      created &&
      templates && [
        dateFilter('createTime', '创建时间'),
        created,
        TYPES,
        select(
          'data1',
          '所属模版',
          templates.map(({ id, workflowName }) => [id, workflowName]),
        ),
      ]
    )
  },
  below: {
    data1: {
      code: 'data3',
      async load(page, { data1 }) {
        const reply = await page.ajaxPostJson<{ list?: { id: Code; workflowName?: string }[] }>('Api/workflow/list', {
          configId: first(data1),
          useAsDict: 1,
        })
        return (
          reply &&
          select(
            'data3',
            '所属项目',
            (reply.data?.list ?? []).map(({ id, workflowName }) => [id, workflowName]),
          )
        )
      },
    },
    data3: {
      code: 'data5',
      async load(page, { data1, data3 }) {
        const links = named(
          await listOf(
            page.ajaxPostJson<Names>(
              api`Api/workflow/link/queryWorkflowLinkMap?configId=${first(data1)}&workflowId=${first(data3)}`,
            ),
          ),
        )
        return links && select('data5', '所属环节', links)
      },
    },
    data5: {
      code: 'data7',
      async load(page, { data5 }) {
        const tasks = named(
          await listOf(
            page.ajaxPostJson<Names>(
              api`Api/workflow/link/node/queryWorkflowLinNodeTxtValue?workflowLinkId=${first(data5)}`,
            ),
          ),
        )
        return (
          tasks &&
          select(
            'data7',
            '所属任务',
            tasks.map(([id, name]) => [id, withBreaks(name)]),
          )
        )
      },
    },
  },
}

// ---- the request for a confirmed filter

function range(name: string, period: unknown) {
  if (!isFilterSet(period)) return {}
  const { type = RANGE_TYPE.custom, beginTime, endTime } = period as RangeValue
  const [first, last] = periodDays(type) ?? []
  return type === RANGE_TYPE.custom
    ? { [`${name}Start`]: beginTime, [`${name}End`]: endTime }
    : { [`${name}Start`]: `${first} 00:00:00`, [`${name}End`]: `${last} 23:59:59` }
}
const given = (choices: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(choices).filter(([, value]) => isFilterSet(value)))

export const publicTerms = ({ createTime, updateTime, ...lists }: Record<string, unknown>) => ({
  ...given(lists),
  ...range('createTime', createTime),
  ...range('time', updateTime),
})

export const projectTerms = ({ createTime, fileTypes, createUsers, ...levels }: Record<string, unknown>) => ({
  ...given({ fileTypes, createUsers }),
  ...range('time', createTime),
  ...Object.fromEntries(Object.entries(given(levels)).map(([level, ids]) => [level, first(ids)])),
})
