import { searchIn } from '../store/input'
import { Random } from '../store/random'
import { ownFirm, partnerFirm } from './people'
import { firmNames } from './words'

const nextName = firmNames(new Random('register'))
/** The business register is public, so it must not contain the firm's customers. */
const names = [ownFirm.name, partnerFirm.name, ...Array.from({ length: 400 }, nextName)]

/** Returns the firms of the business register whose names contain the text. */
export function registeredFirms(text: unknown) {
  const isFound = searchIn(text)
  if (!String(text ?? '').trim()) return []
  return names
    .filter(isFound)
    .slice(0, 50)
    .map((name, i) => ({ id: i + 1, name }))
}
