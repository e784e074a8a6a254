import type { Page } from '@/kit/page'
import { unansweredInput } from '@/kit/unanswered'
import type { Workflow, WorkflowLink } from './project'

const LONGEST_NAME = 20

/**
 * Returns a function that adds a stage to a project's plan after asking for its name, and returns whether it was added.
 * After a failure it asks again. A name that may have been stored stays, also if the user looks at the plan first.
 */
export function stageAdder(page: Page) {
  let name = ''

  return async function addStage({ id: workflowId }: Pick<Workflow, 'id'>) {
    const choice = await page.actionSheet('', '新增任务环节', '复制环节')
    if (choice === '复制环节') page.toast('即将上线')
    if (choice !== '新增任务环节') return
    const unanswered = unansweredInput('stage', workflowId)
    if (!unanswered.value) name = ''
    for (;;) {
      const { button, text } = await page.prompt({ title: '请输入环节名称', text: name }, '取消', '确定')
      if (button !== '确定') return
      name = text
      if (isProper(page, name) && (await save(workflowId, unanswered))) return true
    }
  }

  function save(workflowId: Workflow['id'], unanswered: ReturnType<typeof unansweredInput>) {
    /** Complete once the server has prepared it. */
    const stage: Partial<WorkflowLink> = { linkName: name }
    return page.save('Api/workflow/link/add', stage, {
      unanswered,
      async mayBegin() {
        const blank = await page.ajaxPostForm<WorkflowLink>('Api/workflow/link/new', { workflowId }, { unnamed: true })
        Object.assign(stage, blank?.data, { linkName: name })
        return !!blank
      },
    })
  }
}

function isProper(page: Page, name: string) {
  if (!name.trim()) page.toast('环节名称不能为空')
  else if (name.length > LONGEST_NAME) page.toast(`环节名称长度不能超过${LONGEST_NAME}`)
  else return true
}
