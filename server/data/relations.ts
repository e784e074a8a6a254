import type { New, Stored } from '../table'
import type { Source, World } from '../world'
import { bugs } from './bugList'
import { demands } from './demand'
import { products } from './product'
import { wikis } from './wiki'

/** Two records that have to do with each other. */
export interface Relation extends Stored {
  mainBusinessCode: string
  mainBusinessId: number
  relativeBusinessCode: string
  relativeBusinessId: number
}

export const relations: Source<Relation> = { code: 'bizRelative', sample }

/**
 * A bug belongs to the demand in which it showed, a wiki entry to the latest demands for its product, and both to the
 * product.
 */
function sample(world: World): New<Relation>[] {
  const allDemands = world.table(demands).all()
  const relate = (code: string, main: Stored & { productId: unknown }, related: Stored[]) => {
    const relation = (relativeBusinessCode: string, relativeBusinessId: number): New<Relation> => ({
      accKey: main.accKey, createUser: main.createUser, createTime: main.createTime,
      mainBusinessCode: code, mainBusinessId: main.id, relativeBusinessCode, relativeBusinessId,
    })
    return [...related.map(({ id }) => relation(demands.code, id)), ...main.productId ? [relation(products.code, Number(main.productId))] : []]
  }
  return [
    ...world.table(bugs).all().flatMap((bug) =>
      relate(bugs.code, bug, allDemands.filter(({ customerId, productId }) => customerId === bug.customerId && productId === bug.productId).slice(0, 1))),
    ...world.table(wikis).all().flatMap((wiki) =>
      relate(wikis.code, wiki, allDemands.filter(({ productId }) => productId === wiki.productId).slice(-3))),
  ]
}
