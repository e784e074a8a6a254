import { isFound } from '@/shared/text'
import { Random } from '../store/random'
import type { World } from '../store/world'
import { customers } from './customer'
import { firmNames } from './words'

const random = new Random('register')
const nextName = firmNames(random)
const others = Array.from({ length: 300 }, nextName)

/** Firms of the business register whose names hold the text, as people would search it. */
export function firmsNamed(world: World, text: string) {
  if (!text.trim()) return []
  const names = [
    ...world
      .table(customers)
      .all()
      .map(({ customerName }) => customerName),
    ...others,
  ]
  return [...new Set(names)]
    .filter((name) => isFound(text, name))
    .slice(0, 50)
    .map((name, i) => ({ id: i + 1, name }))
}
