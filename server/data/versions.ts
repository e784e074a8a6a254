import { createRequire } from 'node:module'

const { version } = createRequire(import.meta.url)('../../package.json') as { version: string }

/** The latest version for each phone system. It is the running one, so that no phone offers an update. */
export const newestVersions = ['ios', 'android'].map((appType) => ({
  appType,
  versionNum: version,
  size: '18.6MB',
  content: '修复已知问题，提升使用体验。',
}))

/** The changes in each version, latest first. */
export const versionLog = [
  { versionNumber: version, versionContent: '1. 列表支持拖动调整列宽。\n2. 修复离线后重复提示的问题。' },
  { versionNumber: '1.1.5', versionContent: '1. 新增需求进度评论。\n2. 审批详情支持手写签名。' },
  { versionNumber: '1.1.4', versionContent: '1. 客户列表支持按地区筛选。\n2. 优化图片上传速度。' },
  { versionNumber: '1.1.0', versionContent: '全新工作台：待办、关注、消息一页直达。' },
]
