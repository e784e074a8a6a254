import { accountLookups } from './account'
import { approvalLookups } from './approvals'
import { fileLookups } from './files'
import type { Lookup, Lookups } from './lookup'
import { projectLookups } from './projects'
import { recordLookups } from './records'

const all: Lookups = {
  ...recordLookups,
  ...projectLookups,
  ...approvalLookups,
  ...fileLookups,
  ...accountLookups,
}

/** Paths with ids, as patterns. */
const patterns = Object.entries(all)
  .filter(([path]) => path.includes('{'))
  .map(([path, lookup]) => ({
    pattern: new RegExp(`^${path.replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')}$`),
    lookup,
  }))

/** Returns how to look up a change, with the values in its path. Returns `undefined` for operations that only read. */
export function lookupOf(address: string): { lookup: Lookup; inPath: object } | undefined {
  const [path, query] = address.replace(/^\/+/, '').split('?')
  const fields = Object.fromEntries(new URLSearchParams(query))
  if (Object.hasOwn(all, path)) return { lookup: all[path], inPath: fields }
  for (const { pattern, lookup } of patterns) {
    const found = pattern.exec(path)
    if (found) return { lookup, inPath: { ...fields, ...found.groups } }
  }
}
