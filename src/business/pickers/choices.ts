import { titleOf, type DropDownItem } from '@/fields/options'
import { answerEvent } from '@/kit/answers'
import type { Page } from '@/kit/page'
import type { Opener, SelectedUsers } from '@/kit/payloads'
import { getColleagues, UNKNOWN_USER } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import type { UserInfo } from '@/shared/people'

/** A row of a picker. */
export interface Choice {
  key: Code
  text: string
  /** Shown below the text. */
  note?: string
  /** A colleague's picture; empty if they have none. Other rows have no picture. */
  portrait?: string
  colour?: string
  /** For rows that open another page instead of being chosen. */
  opens?: string
}

/** The configuration of a picker with a list. */
export interface ListPicker<P extends Opener = Opener> {
  /** Loads the rows. Returns `undefined` on failure. */
  rows: (page: Page<P>, text: string) => Choice[] | Promise<Choice[] | undefined>
  /** The server searches, so each new text loads other rows. */
  searchedByServer?: boolean
  /** Returns the choice for the typed text, which applies until a row is tapped. */
  typed?: (text: string) => Choice
  /** The initial choices. */
  chosen?: (param: P, rows: Choice[]) => Choice[]
  many?: boolean
  /** Keys of choices that cannot be removed. */
  locked?: Code[]
  /** A tap on a row confirms at once. */
  tapAnswers?: boolean
  /** The message if nothing is chosen. Without it, an empty choice is valid. */
  needsChoice?: string
  /** The message if there are no rows. */
  empty?: string
  /** Passes the choice to the opener. If it returns false, the picker stays open. */
  answer: (param: P, chosen: Choice[], page: Page<P>) => void | Promise<boolean>
}

export const isAmong = (choices: Choice[], { key }: Choice) => choices.some((choice) => same(choice.key, key))

const without = (choices: Choice[], { key }: Choice) => choices.filter((choice) => !same(choice.key, key))

/** Returns the choices after a tap. Several choices are kept in the order of the taps. */
export const afterTap = (chosen: Choice[], tapped: Choice, many = false) =>
  !many ? [tapped] : isAmong(chosen, tapped) ? without(chosen, tapped) : [...chosen, tapped]

/** The choice for a record, by its id and title. */
export const recordChoice = (record: DropDownItem): Choice => ({ key: record.key, text: titleOf(record) })

/** Converts a choice to an option of a select field. */
export const asOption = ({ key, text }: Choice): DictionaryItem => ({ dicKey: key, dicValue: text })

/** The choice for a colleague, with the picture and department from the stored directory. */
export function personChoice({ id, nickname, portraitUrl }: Pick<UserInfo, 'id' | 'nickname' | 'portraitUrl'>): Choice {
  const known = getColleagues()[id]
  return {
    key: id,
    text: nickname ?? known?.nickname ?? UNKNOWN_USER,
    portrait: portraitUrl || known?.portraitUrl || '',
    note: known?.belongDepts?.map(({ deptName }) => deptName).join('、'),
  }
}

/** What pickers of several users have in common. They answer in the format of their initial choice. */
export const severalUsers = (event: 'reportMemberAddEvent' | 'taskMemberAddEvent') => ({
  many: true,
  chosen: ({ selectIds = [], selectNames = [] }: Partial<SelectedUsers>): Choice[] =>
    selectIds.map((key, i) => ({ key, text: selectNames[i] ?? '' })),
  answer: (opener: Opener, chosen: Choice[]) =>
    answerEvent(opener, event, {
      selectIds: chosen.map(({ key }) => key),
      selectNames: chosen.map(({ text }) => text),
    }),
})
