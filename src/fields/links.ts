import { same } from '@/shared/codes'
import { findPathPattern, moduleOf, WORKFLOWS, type BusinessCode } from '@/shared/modules'

/** A module whose records fields can link: its name in pickers and hints, its word in their paths, and where forms read it. */
export function linkedModule(code?: BusinessCode) {
  const module = moduleOf(code)
  if (!module?.linked) return
  const { name, word, find, formsWord = word } = { name: module.name, word: module.word ?? '', ...module.linked }
  return {
    name,
    word,
    find: find ?? findPathPattern(module),
    fields: `Api/${formsWord}/queryFieldConf`,
    choices: `Api/${formsWord}/queryDropDownList`,
  }
}

/** A project is no record of a module: its fields carry their own ids, and its values come as a list. */
export const isProject = (code?: BusinessCode) => same(code, WORKFLOWS)
