import type { Page } from '@/kit/page'
import type { Workflow, WorkflowLink } from './project'

const LONGEST_NAME = 20

/**
 * Adds a stage to a project's plan after asking for its name. Returns whether it may have been added, so that the plan
 * must be reloaded.
 */
export async function addStage(page: Page, { id: workflowId, links = [] }: Pick<Workflow, 'id' | 'links'>) {
  const choice = await page.actionSheet('', '新增任务环节', '复制环节')
  if (choice === '复制环节') page.toast('即将上线')
  if (choice !== '新增任务环节') return
  let name = ''
  do {
    const { button, text } = await page.prompt({ title: '请输入环节名称', text: name }, '取消', '确定')
    if (button !== '确定') return
    name = text
  } while (!isProper(page, name))

  return page.saving(async () => {
    const blank = await page.ajaxPostForm<WorkflowLink>('Api/workflow/link/new', { workflowId }, { unnamed: true })
    const namesakes = links.filter(({ linkName }) => linkName === name).length
    if (blank) await page.save('Api/workflow/link/add', { ...blank.data, linkName: name }, { known: { namesakes } })
    return !!blank
  })
}

function isProper(page: Page, name: string) {
  if (!name.trim()) page.toast('环节名称不能为空')
  else if (name.length > LONGEST_NAME) page.toast(`环节名称长度不能超过${LONGEST_NAME}`)
  else return true
}
