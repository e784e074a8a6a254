import type { FieldConf } from '@/shared/fieldConf'
import type { Context, Input } from './area'
import { textIn } from './input'
import type { ColumnSettings } from './world'

const settingsKey = ({ user }: Context, code: unknown) => `${user.id} ${code}`

/** Returns the fields of a list with the order and widths that the user has chosen. */
export function withColumnSettings(ctx: Context, code: string, fields: FieldConf[]) {
  const settings = ctx.world.columnSettings.get(settingsKey(ctx, code))
  return settings ? fields.map((field) => ({ ...field, ...settings.get(String(field.fieldId)) })) : fields
}

/**
 * Saves the order and widths of columns. Tables with tabs send the columns of one tab at a time, so the others are
 * kept.
 */
export function saveColumnSettings(ctx: Context, code: unknown, fields: Input[]) {
  const { columnSettings } = ctx.world
  const list = settingsKey(ctx, code)
  const columns = fields.map(({ fieldId, appShowSort, appFieldWidth }): [string, ColumnSettings] => [
    textIn(fieldId, '列设置'),
    { appShowSort: Number(appShowSort) || 0, appFieldWidth: Number(appFieldWidth) || undefined },
  ])
  columnSettings.set(list, new Map([...(columnSettings.get(list) ?? []), ...columns]))
}
