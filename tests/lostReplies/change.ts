/**
 * In a lift, either the request is lost or the reply to it. The user cannot tell, so the app must not say that a change
 * has succeeded or failed. The tables of this folder list the families of changes by what their repetition does.
 */
import type { Page } from '@playwright/test'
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
  /** Returns how many there are on the server. */
  count: (world: World) => number
}

/** A change of something that exists. Sending it again does no harm. */
interface Edit extends Change {
  /** Returns whether the change is stored. */
  isStored: (world: World) => boolean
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

export const countOf =
  <R extends Stored>(table: TableDefinition<R>) =>
  (world: World) =>
    world.table(table).all().length

/** The signed-in user. */
export const ADMIN = 101
