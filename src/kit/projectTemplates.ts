/*
 * Fetches project templates as a list, which is empty if the reply has no data and `undefined`
 * after a failure.
 */
import type { Code } from '@/shared/codes'
import type { Page } from './page'
import { listOf } from './reply'
import type { Options } from './requests'

export interface ProjectTemplate {
  id: Code
  workflowName?: string
}

/** Loads the templates of the firm's projects. */
export const projectTemplates = (page: Page, options?: Options) =>
  listOf(page.ajaxGet<ProjectTemplate[]>('Api/workflow/config/getTemplateFromWorkflowSimple', {}, options))
