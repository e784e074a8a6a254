import type { FieldConf } from '@/shared/fieldConf'
import type { Ask, Input } from './area'
import { textIn } from './input'
import type { OwnColumn } from './world'

const listOf = ({ user }: Ask, code: unknown) => `${user.id} ${code}`

/** The fields of a list as the person has arranged them. */
export function arranged(ask: Ask, code: string, fields: FieldConf[]) {
  const own = ask.world.ownColumns.get(listOf(ask, code))
  return own ? fields.map((field) => ({ ...field, ...own.get(String(field.fieldId)) })) : fields
}

/** Keeps how the person arranged columns. A table with tabs tells those of one tab at a time. */
export function arrange(ask: Ask, code: unknown, fields: Input[]) {
  const { ownColumns } = ask.world
  const list = listOf(ask, code)
  const columns = fields.map(({ fieldId, appShowSort, appFieldWidth }): [string, OwnColumn] => [
    textIn(fieldId, '列设置'),
    { appShowSort: Number(appShowSort) || 0, appFieldWidth: Number(appFieldWidth) || undefined },
  ])
  ownColumns.set(list, new Map([...(ownColumns.get(list) ?? []), ...columns]))
}
