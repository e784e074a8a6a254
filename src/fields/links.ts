import { same } from '@/shared/codes'
import { findOf, moduleOf, WORKFLOWS, type BusinessCode } from '@/shared/modules'

/** A module whose records fields can link: as pickers and hints call it, its word in their paths, and where one record is read. */
export function linkedModule(code?: BusinessCode) {
  const module = moduleOf(code)
  if (!module?.linked) return
  const { name, word = '' } = module
  return { name, word, find: findOf(module), ...module.linked }
}

/** A project is no record of a module: its fields carry their own ids, and its values come as a list. */
export const isProject = (code?: BusinessCode) => same(code, WORKFLOWS)
