/*
 * Defines the table of links between records and derives those links from the records' own data.
 * `relate` turns one record and a list of ids into rows, `initialRelations` applies it per kind of
 * record, and `addRelations` stores the result. The sample data uses the same functions and adds
 * links found by comparing products, customers and times.
 */
import { grouped, type New, type Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import { bugs } from './bugList'
import { demands } from './demand'
import { products } from './product'
import { projects, type Project } from './project'
import { templateOf } from './projectTemplates'
import { tasks } from './task'
import { fieldId } from './templateParts'
import { wikis } from './wiki'

/** A link between two records. */
export interface Relation extends Stored {
  /**
   * The main side is the record that the link was derived from. An id identifies a record only
   * together with its code.
   */
  mainBusinessCode: string
  mainBusinessId: number
  relativeBusinessCode: string
  relativeBusinessId: number
}

export const relations = defineTable<Relation>({ code: 'bizRelative', sample })

/**
 * The link takes its firm, creator and time from the main record. Empty ids are filtered out
 * first, so callers can pass optional values unchecked.
 */
const relate = (
  code: string,
  { id, accKey, createUser, createTime }: Stored,
  relatedCode: string,
  related: unknown[],
) =>
  related.filter(Boolean).map((relatedId): New<Relation> => ({
    accKey,
    createUser,
    createTime,
    mainBusinessCode: code,
    mainBusinessId: id,
    relativeBusinessCode: relatedCode,
    relativeBusinessId: Number(relatedId),
  }))

const toProduct = (code: string) => (record: Stored & { productId: unknown }) =>
  relate(code, record, products.code, [record.productId])
/** The links of a new record: bugs and wiki entries to their product, projects to the records in their form. */
export const initialRelations = {
  bug: toProduct(bugs.code),
  wiki: toProduct(wikis.code),
  // Only top-level fields with a `businessCode` count, not `detailFields`. A framework agreement
  // with customer 12 and product 7 gets a link to each.
  project: (project: Project) =>
    templateOf(project).fields.flatMap(({ id, businessCode }) =>
      businessCode ? relate(projects.code, project, businessCode, [project.data[id]]) : [],
    ),
}
export const addRelations = (world: World, found: New<Relation>[]) =>
  found.forEach((relation) => world.table(relations).add(relation))

/**
 * The sample records have further links: bugs to the demand that they concern, wiki entries to the latest demands and
 * projects for their product.
 */
function sample(world: World): New<Relation>[] {
  // Slices of these groups follow table order: of demands 2, 5, 8 and 11, `slice(-3)` keeps 5, 8
  // and 11.
  const demandsFor = grouped(world.table(demands).all(), ({ productId }) => productId)
  const allProjects = world.table(projects).all()
  const productField = fieldId('product')
  const projectsFor = grouped(allProjects, ({ data }) => data[productField])
  const wikisFor = grouped(world.table(wikis).all(), ({ productId }) => productId)
  const ids = (records: Stored[]) => records.map(({ id }) => id)
  const subprojects = new Set<Project>()
  return [
    ...world
      .table(bugs)
      .all()
      .flatMap((bug) => [
        ...relate(
          bugs.code,
          bug,
          demands.code,
          ids(
            demandsFor(bug.productId)
              .filter(({ customerId }) => customerId === bug.customerId)
              .slice(0, 1),
          ),
        ),
        ...initialRelations.bug(bug),
      ]),
    ...world
      .table(wikis)
      .all()
      .flatMap((wiki) => [
        ...relate(wikis.code, wiki, demands.code, ids(demandsFor(wiki.productId).slice(-3))),
        ...relate(wikis.code, wiki, projects.code, ids(projectsFor(wiki.productId).slice(-2))),
        ...initialRelations.wiki(wiki),
      ]),
    ...world
      .table(tasks)
      .all()
      .filter(({ isMilestone }) => isMilestone === '1')
      .flatMap((task) => {
        // A task's `workflowId` is the id of its project, which must exist.
        const { data } = world.table(projects).find(task.workflowId)!
        // A project that was created for the task. No other task has it, too.
        const subproject = projectsFor(data[productField]).find(
          (project) => project.createTime > task.createTime && !subprojects.has(project),
        )
        // Marks the project as taken, so the next milestone task for this product gets a different
        // one or none.
        if (subproject) subprojects.add(subproject)
        return [
          ...relate(tasks.code, task, demands.code, [data[fieldId('demand')]]),
          ...relate(tasks.code, task, wikis.code, ids(wikisFor(data[productField]).slice(-1))),
          ...relate(tasks.code, task, projects.code, [subproject?.id]),
        ]
      }),
    ...allProjects.flatMap(initialRelations.project),
  ]
}
