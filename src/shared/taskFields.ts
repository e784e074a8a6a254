import type { DictionaryItem } from './fieldConf'

/** The label colours of tasks with their names, by `labelColor`. */
export const TASK_COLOURS = [
  { colour: '#CCCCCC', text: '无颜色' },
  { colour: '#5695F4', text: '蓝色' },
  { colour: '#008300', text: '绿色' },
  { colour: '#008E8C', text: '青绿色' },
  { colour: '#B362E9', text: '紫色' },
  { colour: '#E3A300', text: '橙黄色' },
  { colour: '#F62332', text: '红色' },
  { colour: '#009DB4', text: '湖蓝色' },
]
export const taskColour = (labelColor?: string | number) => TASK_COLOURS[Number(labelColor)] ?? TASK_COLOURS[0]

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
