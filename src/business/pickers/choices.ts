import { titleOf, type DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'
import type { Opener } from '@/kit/payloads'
import { getColleagues, UNKNOWN_USER } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import type { UserInfo } from '@/shared/people'

/** A row of a picker. */
export interface Choice {
  key: Code
  text: string
  /** Stands below the text. */
  note?: string
  /** A person's picture, empty when they have none; other rows have no picture at all. */
  portrait?: string
  colour?: string
  /** A row that is not chosen but opened: what its tap leads to. */
  opens?: string
}

/** A page that lets people choose from a list: what stands in it, and where the choice goes. */
export interface ListPicker<P extends Opener = Opener> {
  /** What there is to choose from; nothing when it could not be had. */
  rows: (page: Page<P>, text: string) => Choice[] | Promise<Choice[] | undefined>
  /** The server searches: the rows are asked for anew with every text. */
  searchedByServer?: boolean
  /** The choice that a typed text stands for: it counts as chosen until a row is tapped. */
  typed?: (text: string) => Choice
  /** Chosen from the start. */
  chosen?: (param: P, rows: Choice[]) => Choice[]
  many?: boolean
  /** Keys of rows that cannot be taken back once they are chosen. */
  locked?: Code[]
  /** A tap on a row answers at once. */
  tapAnswers?: boolean
  /** What is said when nothing is chosen. Without it, no choice is an answer too. */
  needsChoice?: string
  /** What is said when there is nothing to choose. */
  empty?: string
  /** Nothing comes of the choice when this answers no: the picker stays open then. */
  answer: (param: P, chosen: Choice[], page: Page<P>) => void | Promise<boolean>
}

export const isAmong = (choices: Choice[], { key }: Choice) => choices.some((choice) => same(choice.key, key))

export const without = (choices: Choice[], { key }: Choice) => choices.filter((choice) => !same(choice.key, key))

/** The choices after a tap: several are kept in the order in which they were made. */
export const afterTap = (chosen: Choice[], tapped: Choice, many = false) =>
  !many ? [tapped] : isAmong(chosen, tapped) ? without(chosen, tapped) : [...chosen, tapped]

/** A record of a module, by its id and its title. */
export const recordChoice = (record: DropDownItem): Choice => ({ key: record.key, text: titleOf(record) })

/** A choice as an option of a select field. */
export const asOption = ({ key, text }: Choice): DictionaryItem => ({ dicKey: key, dicValue: text })

/** A person with picture and department, as far as the phone knows them. */
export function personChoice({ id, nickname, portraitUrl }: Pick<UserInfo, 'id' | 'nickname' | 'portraitUrl'>): Choice {
  const known = getColleagues()[id]
  return {
    key: id,
    text: nickname ?? known?.nickname ?? UNKNOWN_USER,
    portrait: portraitUrl || known?.portraitUrl || '',
    note: known?.belongDepts?.map(({ deptName }) => deptName).join('、'),
  }
}
