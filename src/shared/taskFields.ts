import type { DictionaryItem } from './fieldConf'

/** The label colours of tasks, by `labelColor`. The first one means "no colour". */
export const _task_color_ = ['#CCCCCC', '#5695F4', '#008300', '#008E8C', '#B362E9', '#E3A300', '#F62332', '#009DB4']

export const taskColor = (labelColor?: string | number) => _task_color_[Number(labelColor)] ?? _task_color_[0]

/** The codes of the fields that all tasks have. Any other field is the firm's own. */
export const defaultFieldCodeTable = [
  'labelColor',
  'labelTag',
  'taskPriority',
  'taskRemark',
  'taskImage',
  'taskAttachment',
]

const choices = (...texts: string[]): DictionaryItem[] => texts.map((text) => ({ dicKey: text, dicValue: text }))

/**
 * The choices of some of the firms' own select fields, by field code. They replace those that the server has
 * configured.
 */
export const task_optionsListMap: Record<string, DictionaryItem[] | undefined> = {
  isBlindSeal: choices('是', '否'),
  version: choices('初版', '更新', '调用版本'),
  drawingCategory: choices('新增', '变更'),
  category: choices('插花', '新品', '升级', '变更封装厂', '优化打线', '量产', '其它'),
  testVersion: choices('初版', '更新', '调用版本', '程序初版', '程序更新', '程序调用版本'),
  manualDemand: choices('是', '否'),
  needleCardDemand: choices('调用', '新增'),
  preliminaryTestConclusion: choices('功能脚位正常', '功能脚位异常', '生产异常反馈', '应用测试异常', '其他'),
}
