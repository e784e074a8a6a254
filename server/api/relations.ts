import { same } from '@/shared/codes'
import { DEMANDS, WORKFLOWS } from '@/shared/modules'
import { relations, type Relation } from '../data/relations'
import { area, type Context } from '../store/area'
import { Refusal } from '../store/outcome'
import { recordsOf, type RecordReply } from '../store/records'

type End = [code: string, id: number]

/** Returns the records that are linked to a record, in either direction. */
export const relativesOf = ({ world, user }: Context, source: End) =>
  world
    .table(relations)
    .ofFirm(user.accKey)
    .flatMap((relation): { end: End; relation: Relation }[] => {
      const main: End = [relation.mainBusinessCode, relation.mainBusinessId]
      const relative: End = [relation.relativeBusinessCode, relation.relativeBusinessId]
      const isSource = ([code, id]: End) => same(code, source[0]) && same(id, source[1])
      return isSource(main) ? [{ end: relative, relation }] : isSource(relative) ? [{ end: main, relation }] : []
    })

/** Returns `undefined` if `work` is refused, such as for lack of rights. */
function ifAllowed<T>(work: () => T) {
  try {
    return work()
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}

/** Returns a record of any module; `undefined` if the user cannot read it. */
export const findRecord = (ctx: Context, [code, id]: End) =>
  ifAllowed(() => {
    const { one, displayReply } = recordsOf(ctx, code)
    return displayReply(one(id))
  })

/** Returns the records that are linked to a record and that the user can read, by module code. */
export function relatedTo(ctx: Context, ...source: End) {
  const byModule: Record<string, RecordReply[] | undefined> = {}
  for (const { end, relation } of relativesOf(ctx, source)) {
    const record = findRecord(ctx, end)
    if (record) (byModule[end[0]] ??= []).push({ ...record, relationTime: relation.createTime })
  }
  return byModule
}

/** Returns the demands and projects that are linked to a bug or an article. */
export function linkedTo(ctx: Context, ...source: End) {
  const { [DEMANDS]: demand = [], [WORKFLOWS]: projects = [] } = relatedTo(ctx, ...source)
  return {
    demandProjectBugWikiMap: {
      demand,
      project: projects.map(({ relId, workflowName }) => ({ id: relId, projectName: workflowName })),
    },
  }
}

area('bizRelative').post('getAllRelative', (ctx) => {
  const { module, one } = recordsOf(ctx, ctx.input.mainBusinessCode)
  return relatedTo(ctx, module.code, one(ctx.input.mainBusinessId).id)
})
