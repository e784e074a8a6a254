import { bugs } from '../data/bugList'
import { linkmen } from '../data/linkman'
import { products } from '../data/product'
import { wikis } from '../data/wiki'
import { records } from '../records'

export const bugList = records('bugList', bugs)
export const wiki = records('wiki', wikis)
export const product = records('product', products)

export const linkman = records('linkman', linkmen)
  .get(':id/find', ({ one, stored }) => stored(one()))
