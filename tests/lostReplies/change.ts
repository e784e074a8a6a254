/**
 * In a lift, either the request is lost or the reply to it. The user cannot tell, so the app must not say that a change
 * has succeeded or failed. The tables of this folder list the families of changes by what their repetition does.
 */
import type { Locator, Page } from '@playwright/test'
import type { Stored } from '../../server/store/table'
import type { TableDefinition, World } from '../../server/store/world'

interface Change {
  /** The end of the operation's path. */
  operation: string
  /** Does everything up to the tap that sends the change, and returns that tap. */
  prepare: (page: Page, world: World) => Promise<() => Promise<unknown>>
}

/** Something new, which could be stored twice. */
interface NewRecord extends Change {
  /** Returns how many there are on the server, or how many of them contain a text. */
  count: (world: World, text?: string) => number
  /** A text that the user can still correct after a failure. */
  text?: (page: Page) => Locator
}

/** A change of something that exists, which can be corrected and changed back. */
export interface Edit {
  operation: string
  /** Opens the page. Returns a function that enters a value and saves it, and that opens the form again if it has closed. */
  prepare: (page: Page, world: World) => Promise<(value: string) => Promise<unknown>>
  /** Two values to enter. */
  values: readonly [string, string]
  /** Returns the stored value. */
  stored: (world: World) => string | undefined
}

/** Something that can happen only once. */
interface Final extends Change {
  isDone: (world: World) => boolean
  /** Checks that the page shows what the server has: the user can go on, or reads what has become of the record. */
  showsEnd: (page: Page) => Promise<unknown>
}

export interface Changes {
  newRecords: Record<string, NewRecord>
  edits: Record<string, Edit>
  finals: Record<string, Final>
}

export const countWith = (records: readonly object[], text = '') =>
  records.filter((record) => JSON.stringify(record).includes(text)).length
export const countOf =
  <R extends Stored>(table: TableDefinition<R>): NewRecord['count'] =>
  (world, text) =>
    countWith(world.table(table).all(), text)

/** Enters a text into a form, which `open` opens if it has closed. */
export async function enter(box: Locator, text: string, open: () => Promise<unknown>) {
  if (!(await box.isVisible())) await open()
  await box.fill(text)
}

const FILE = '纹波.txt'
/** An edit that adds a file or, without a name, removes it. */
export const oneFile = {
  values: [FILE, ''],
  /** Returns false if the form shows that already. */
  async enter(form: Locator, name: string) {
    const remove = form.getByRole('button', { name: `删除${FILE}` })
    const hasFile = !!(await remove.count())
    if (hasFile === !!name) return false
    if (hasFile) {
      await remove.click()
      await form.page().getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
    } else {
      const chooser = form.page().waitForEvent('filechooser')
      await form.getByRole('button', { name: '上传附件' }).click()
      await (await chooser).setFiles({ name, mimeType: 'text/plain', buffer: Buffer.from('12 mV') })
    }
    return true
  },
  stored: ({ bizAttachmentList }: Stored) =>
    bizAttachmentList.flatMap(({ dicValue }) => (dicValue.startsWith(FILE) ? FILE : [])).join(),
} as const

/** The signed-in user. */
export const ADMIN = 101
