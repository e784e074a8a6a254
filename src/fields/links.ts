import { same } from '@/shared/codes'
import { moduleOf, WORKFLOWS, type BusinessCode } from '@/shared/modules'
import { findPathPattern } from '@/shared/modulePaths'

/**
 * Returns the names and paths that fields need to link records of a module, or `undefined` if they cannot be linked.
 */
export function linkedModule(code?: BusinessCode) {
  const module = moduleOf(code)
  if (!module?.linked) return
  const {
    name,
    apiName,
    find,
    formsApiName = apiName,
  } = { name: module.name, apiName: module.apiName ?? '', ...module.linked }
  return {
    name,
    apiName,
    find: find ?? findPathPattern(module),
    fields: `Api/${formsApiName}/queryFieldConf`,
    choices: `Api/${formsApiName}/queryDropDownList`,
  }
}

/**
 * Whether a code is that of projects. They differ from records of modules: their fields have ids, and their values come
 * as a list.
 */
export const isProject = (code?: BusinessCode) => same(code, WORKFLOWS)
