import type { Page } from '@/kit/page'
import type { Workflow, WorkflowLink } from './project'

const LONGEST_NAME = 20

/** Adds a stage to a project's plan after asking for its name. Returns whether it was added. */
export async function addStage(page: Page, { id: workflowId }: Pick<Workflow, 'id'>) {
  const choice = await page.actionSheet('', '新增任务环节', '复制环节')
  if (choice === '复制环节') page.toast('即将上线')
  if (choice !== '新增任务环节') return
  let name = ''
  const unanswered = { value: false }
  for (;;) {
    const { button, text } = await page.prompt({ title: '请输入环节名称', text: name }, '取消', '确定')
    if (button !== '确定') return false
    name = text
    if (isProper(page, name) && (await page.saving(add))) return true
  }

  async function add() {
    const blank = await page.ajaxPostForm<WorkflowLink>('Api/workflow/link/new', { workflowId }, { unnamed: true })
    return !!blank && page.save('Api/workflow/link/add', { ...blank.data, linkName: name }, { unanswered })
  }
}

function isProper(page: Page, name: string) {
  if (!name.trim()) page.toast('环节名称不能为空')
  else if (name.length > LONGEST_NAME) page.toast(`环节名称长度不能超过${LONGEST_NAME}`)
  else return true
}
