import type { FieldConf } from '@/shared/fieldConf'
import type { Context, Input } from './area'
import { textIn } from './input'
import type { ColumnSettings } from './world'

const settingsKey = ({ user }: Context, code: unknown) => `${user.id} ${code}`

/** The fields of a list as the person has arranged them. */
export function withColumnSettings(ctx: Context, code: string, fields: FieldConf[]) {
  const own = ctx.world.columnSettings.get(settingsKey(ctx, code))
  return own ? fields.map((field) => ({ ...field, ...own.get(String(field.fieldId)) })) : fields
}

/** Keeps how the person arranged columns. A table with tabs tells those of one tab at a time. */
export function saveColumnSettings(ctx: Context, code: unknown, fields: Input[]) {
  const { columnSettings } = ctx.world
  const list = settingsKey(ctx, code)
  const columns = fields.map(({ fieldId, appShowSort, appFieldWidth }): [string, ColumnSettings] => [
    textIn(fieldId, '列设置'),
    { appShowSort: Number(appShowSort) || 0, appFieldWidth: Number(appFieldWidth) || undefined },
  ])
  columnSettings.set(list, new Map([...(columnSettings.get(list) ?? []), ...columns]))
}
