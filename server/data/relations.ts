import type { New, Stored } from '../table'
import type { Source, World } from '../world'
import { bugs } from './bugList'
import { demands } from './demand'
import { wikis } from './wiki'

/** Two records that have to do with each other. */
export interface Relation extends Stored {
  mainBusinessCode: string
  mainBusinessId: number
  relativeBusinessCode: string
  relativeBusinessId: number
}

export const relations: Source<Relation> = { code: 'bizRelative', sample }

/** A bug belongs to the demand in which it showed, a wiki entry to the latest demands for its product. */
function sample(world: World): New<Relation>[] {
  const allDemands = world.table(demands).all()
  const relation = (main: Stored, mainBusinessCode: string, relative: Stored): New<Relation> => ({
    accKey: main.accKey,
    createUser: main.createUser,
    createTime: main.createTime,
    mainBusinessCode,
    mainBusinessId: main.id,
    relativeBusinessCode: demands.code,
    relativeBusinessId: relative.id,
  })
  const ofBugs = world.table(bugs).all().flatMap((bug) => {
    const demand = allDemands.find(({ customerId, productId }) => customerId === bug.customerId && productId === bug.productId)
    return demand ? [relation(bug, bugs.code, demand)] : []
  })
  const ofWikis = world.table(wikis).all().flatMap((wiki) =>
    allDemands.filter(({ productId }) => productId === wiki.productId).slice(-3).map((demand) => relation(wiki, wikis.code, demand)))
  return [...ofBugs, ...ofWikis]
}
