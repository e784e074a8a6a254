/*
 * Builds the filter panel of the task list from data that is requested when the panel loads.
 * People, dictionaries and the firm's field configuration are fetched in parallel, then turned
 * into one ordered list of filter fields. If one of these requests fails, there are no fields at
 * all rather than a partial list. The exported setup takes everything else from `areaPanel`.
 */
import { dateFilter, optionFilter, areaPanel, type PanelSetup } from '@/business/filter/panelSetups'
import { isInPanel } from '@/business/filter/filterFields'
import { asOption, personChoice } from '@/business/pickers/choices'
import { knownOptions } from '@/fields/options'
import type { Page } from '@/kit/page'
import { listOf } from '@/kit/reply'
import type { Code } from '@/shared/codes'
import { createFields, type DictionaryItem, type FieldConf } from '@/shared/fieldConf'
import { TASKS } from '@/shared/modules'
import { NODE_STATES } from '@/shared/nodes'
import type { UserInfo } from '@/shared/people'
import { task_optionsListMap } from '@/shared/taskFields'
import { isCustomField, taskFieldConfs, type TaskFieldConf } from './taskFields'

type User = Pick<UserInfo, 'id' | 'nickname'>

/**
 * Added after the loaded tags and priorities. Its key is the word itself, not a key from a
 * dictionary.
 */
const EMPTY: DictionaryItem = { dicKey: '空', dicValue: '空' }
const option = (dicKey: Code, dicValue = ''): DictionaryItem => ({ dicKey, dicValue })

/** The filter fields of tasks: the common ones, then the firm's own. */
async function loadFields(page: Page): Promise<FieldConf[] | undefined> {
  // No project id is sent, unlike in taskDetail.ts, where the dictionaries are those of one
  // project.
  const dictionary = (fieldCode: string) =>
    listOf(page.ajaxGet<DictionaryItem[]>('Api/dictionary/queryDictionary', { businessCode: TASKS, fieldCode }))
  // The names on the left must stay in the order of the requests, because the results are matched
  // by position.
  const [executors, users, tags, priorities, confs] = await Promise.all([
    listOf(page.ajaxGet<{ Key: Code; Value?: User }[]>('Api/user/queryUsersWithAuth')),
    listOf(page.ajaxGet<User[]>('Api/user/queryAll')),
    dictionary('labelTag'),
    dictionary('taskPriority'),
    taskFieldConfs(page),
  ])
  // Only a missing result stops here; an empty list is truthy and merely gives a filter without
  // choices.
  if (!executors || !users || !tags || !priorities || !confs) return
  const everybody = users.map(personChoice).map(asOption)

  // Fixed options take precedence over configured ones. The text becomes both key and text, so {
  // dicKey: '102', dicValue: '更新' } is filtered by '更新'; an option without a text uses its key for
  // both.
  const customFilter = ({ fieldCode, formCode, fieldName, fieldType, ...choices }: TaskFieldConf) =>
    createFields({
      fieldCode,
      formCode,
      fieldName,
      fieldType,
      // The server stores the text of these options.
      dictionaryList: (task_optionsListMap[fieldCode] ?? knownOptions(choices)).map(
        ({ dicKey, dicValue = String(dicKey) }) => option(dicValue, dicValue),
      ),
    })
  // An executor's `Value` may be missing. Spreading it then adds nothing, and `personChoice` still
  // receives the id taken from `Key`.
  return [
    optionFilter(
      'taskExecutor',
      '执行者',
      executors.map(({ Key, Value }) => option(Key, personChoice({ ...Value, id: Number(Key) }).text)),
    ),
    optionFilter('participator', '参与者', everybody),
    optionFilter(
      'nodeState',
      '状态',
      Object.entries(NODE_STATES).map(([key, name]) => option(key, name)),
    ),
    optionFilter('createUser', '创建人', everybody),
    dateFilter('createTime', '创建时间'),
    dateFilter('updateTime', '最后修改时间'),
    dateFilter('startDate', '开始时间'),
    dateFilter('previewOvertimeDate', '预计截止时间', { tableCode: 'endTime' }),
    dateFilter('endDate', '实际完成时间', { tableCode: 'overTime' }),
    optionFilter('labelTag', '标签', [...tags, EMPTY]),
    optionFilter('taskPriority', '优先级', [...priorities, EMPTY]),
    ...confs.filter((conf) => isCustomField(conf) && isInPanel(conf)).map(customFilter),
  ]
}

/**
 * `load` must follow the spread, so that it wins over a loader in `areaPanel`.
 */
export const taskPanel: PanelSetup = { ...areaPanel, load: loadFields }
