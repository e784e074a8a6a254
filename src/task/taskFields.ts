import { taskFileTags } from '@/business/nodes/fileTags'
import type { Field, Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { knownOptions, optionFor, type OptionSource } from '@/fields/options'
import { completeField } from '@/kit/fieldConfs'
import type { Page } from '@/kit/page'
import { listOf } from '@/kit/reply'
import { attachmentsOf, FILE, PICTURE } from '@/shared/attachments'
import { entryOf, same } from '@/shared/codes'
import { formatDate, formatTime } from '@/shared/dates'
import { kindOf, sort, type DictionaryItem, type FieldConf, type KindName } from '@/shared/fieldConf'
import type { ProjectTask, TaskNode } from '@/shared/nodes'
import { defaultFieldCodeTable, task_optionsListMap } from '@/shared/taskFields'
import type { TaskRights } from '@/shared/taskRights'
import { isBlank } from '@/shared/text'
import { withBreaks } from '@/shared/markup'
import { MASK } from '@/shared/masks'
import ColourField from './ColourField.vue'

/** A configured field of the firm's tasks; the list also contains the common ones. */
export interface TaskFieldConf extends OptionSource {
  fieldCode: string
  /** The key of the value in the task. */
  formCode: string
  fieldName: string
  fieldType: string
  sort?: number
}

/** The options that are specific to each project. */
export interface Dictionaries {
  taskPriority: DictionaryItem[]
  labelTag: DictionaryItem[]
}

/**
 * Returns the configured fields of the firm's tasks, or `undefined` on failure. Fields without a name are omitted,
 * since they could not be filled in.
 */
export async function taskFieldConfs(page: Pick<Page, 'ajaxGet'>): Promise<TaskFieldConf[] | undefined> {
  const confs = await listOf(page.ajaxGet<Partial<FieldConf>[]>('Api/businessConf/selectListByTaskField'))
  return confs?.map(completeField).filter(({ fieldName }) => fieldName)
}

/** The kinds of fields that firms can add to their tasks. */
const CUSTOM_KINDS: Record<KindName, boolean> = {
  text: true,
  lines: true,
  option: true,
  address: false,
  date: true,
  files: false,
  images: false,
  number: true,
  relation: false,
  switch: false,
  options: false,
  answer: false,
  link: false,
}
/** Whether a field is one of the firm's own, of a kind that tasks support. */
export const isCustomField = (conf: Pick<TaskFieldConf, 'fieldCode' | 'fieldType'>) =>
  !defaultFieldCodeTable.includes(conf.fieldCode) && !!entryOf(CUSTOM_KINDS, kindOf(conf))

/** Returns the options of a firm's own field. Some fields have fixed options, which some servers store by key. */
function choicesOf(conf: TaskFieldConf) {
  const configured = knownOptions(conf)
  return (
    task_optionsListMap[conf.fieldCode]?.map(
      (fixed) => configured.find(({ dicValue }) => dicValue === fixed.dicValue) ?? fixed,
    ) ?? configured
  )
}

export const titleField = ({ title }: TaskRights): Field => ({
  key: 'taskContent',
  kind: 'lines',
  label: '任务标题',
  readOnly: !title,
})

/** The planned dates. Once set, they can be changed but not cleared. */
export const dateFields = ({ start, end }: TaskRights): Field[] => [
  { key: 'plannedStart', kind: 'date', label: '开始时间', withTime: true, noClear: true, readOnly: !start },
  { key: 'plannedEnd', kind: 'date', label: '截止时间', withTime: true, noClear: true, readOnly: !end },
]

/** The other fields of a task, followed by the firm's own, which all members may edit. */
export function taskFields(
  node: TaskNode,
  confs: TaskFieldConf[],
  dictionaries: Dictionaries,
  rights: TaskRights,
): Field[] {
  const rules = node.authorities ?? []
  /** A rule without an authority shows the field. */
  const ruleOf = (code: string) =>
    rules.filter(({ fieldCode }) => fieldCode === code).map(({ authority = '' }) => authority)[0]
  const isRequired = (code: string) => same(ruleOf(code), 0)
  const isHidden = (code: string) => same(ruleOf(code), 1)

  const field = (key: string, kind: Field['kind'], label: string, more?: Partial<Field>): Field => ({
    key,
    kind,
    label,
    required: isRequired(key),
    readOnly: !rights.fields,
    ...more,
  })
  /** Fields that are required for finishing the task are never hidden. Without a setting, tasks have only pictures. */
  const attached = (key: string, kind: 'files' | 'images', label: string, isNeeded: boolean) =>
    !isNeeded && (isHidden(key) || (kind === 'files' && ruleOf(key) === undefined))
      ? []
      : [
          field(key, kind, label, {
            required: isNeeded || isRequired(key),
            uploads: 'store',
            attachmentInfo: {
              ...taskFileTags(node),
              fileSource: '任务附件',
              uploadMode: '任务附件',
              fileType: (kind === 'images' ? PICTURE : FILE).fileType,
            },
          }),
        ]

  const customFields = confs
    .filter(isCustomField)
    .filter(({ fieldCode }) => !rules.length || (ruleOf(fieldCode) !== undefined && !isHidden(fieldCode)))
    .sort(sort)
    .map((conf) =>
      field(conf.formCode, kindOf(conf)!, conf.fieldName, {
        required: isRequired(conf.fieldCode),
        readOnly: false,
        raw: conf,
        places: 2,
        options: choicesOf(conf),
      }),
    )

  return [
    field('labelColor', 'option', '颜色', { control: ColourField }),
    field('taskPriority', 'option', '优先级', { options: dictionaries.taskPriority }),
    field('labelTag', 'option', '标签', { options: dictionaries.labelTag }),
    field('taskRemark', 'lines', '备注', { mayHoldMarkup: true }),
    ...attached('taskAttachment', 'files', '附件', same(node.taskAttachmentType, 1)),
    ...attached('taskImage', 'images', '图片', same(node.taskPictureType, 1)),
    ...customFields,
  ].map((each) => (node.task?.[each.key] === MASK ? { ...each, readOnly: true } : each))
}

/**
 * Returns the task's value for a field. The firm's own options, and older ones, are stored as texts instead of keys.
 */
function readField(field: Field, task: Partial<ProjectTask>) {
  if (isAttached(field.kind)) return attachmentsOf(task.bizAttachmentList, field.key)
  const stored = task[field.key]
  if (isBlank(stored)) return undefined
  if (field.kind === 'option') return optionFor(stored, field.options)?.dicKey ?? String(stored)
  if (field.kind === 'date') return formatDate(String(stored))
  return field.kind === 'lines' && !field.mayHoldMarkup ? withBreaks(String(stored)) : String(stored)
}

export const readTask = ({ task, previewStartDate, previewOvertimeDate }: TaskNode, fields: Field[]): Values => ({
  taskContent: withBreaks(task?.taskContent),
  plannedStart: formatTime(previewStartDate),
  plannedEnd: formatTime(previewOvertimeDate),
  ...Object.fromEntries(fields.map((field) => [field.key, readField(field, task ?? {})])),
})
