import type { Source } from '../world'
import { bugs } from './bugList'
import { comments } from './comments'
import { customers } from './customer'
import { demands } from './demand'
import { demandSteps } from './demandSteps'
import { followUps } from './followUp'
import { linkmen } from './linkman'
import { partners } from './partner'
import { launches } from './plan'
import { packagingOrders, waferLots } from './production'
import { products } from './product'
import { projects } from './project'
import { relations } from './relations'
import { tasks } from './task'
import { wikis } from './wiki'

/** All sample records. They are made before anybody writes: what leans on others must not lean on what people have added. */
export const samples = [
  customers, linkmen, products, demands, demandSteps, bugs, wikis, projects, tasks, launches, partners, followUps, relations, packagingOrders, waferLots,
  comments,
] as unknown as Source<never>[]
