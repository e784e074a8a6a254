/*
 * Checks that a failed transaction puts back what its work changed, using small tables of named
 * things. The cases go from one operation to nested ones and then to two that overlap in time.
 * Effects passed to `onSuccess` are collected in an array, which shows whether they ran.
 */
import { expect, test } from 'vitest'
import { Table, type Stored } from './table'
import { edit, onSuccess, transaction } from './transaction'

interface Thing extends Stored {
  name: string
}

/**
 * The things get the ids 1, 2, 3 and so on, in the order of their names.
 */
const things = (...names: string[]) => {
  const table = new Table<Thing>('1')
  for (const name of names) table.add({ accKey: 'firm', createUser: 1, createTime: '', name })
  return table
}
/**
 * A timer lets the other pending operation take its turn.
 */
const wait = () => new Promise((resolve) => setTimeout(resolve))

test('a failed operation restores its table: content, order and indexes', async () => {
  const table = things('a', 'b', 'c')
  const namesIn = (list: readonly Thing[]) => list.map(({ name }) => name).join('')
  // Reads the three lists that the table keeps: all records, those of a firm, and an index.
  const contents = () => [table.all(), table.ofFirm('firm'), table.where('createUser', 1)].map(namesIn)
  const work = () => {
    const [a, b] = table.all()
    table.remove(a)
    table.remove(b)
    table.add({ accKey: 'firm', createUser: 1, createTime: '', name: 'd' })
    // With a and b removed, the first record is c. The lookup below also builds an index that the
    // rollback has to discard.
    edit(table.all()[0]).name = 'C'
    expect(contents()).toEqual(['Cd', 'Cd', 'Cd'])
    throw new Error('refused')
  }
  await expect(transaction(work)).rejects.toThrow('refused')
  expect(contents()).toEqual(['abc', 'abc', 'abc'])
  // Id 4 belonged to d, which must be gone again.
  expect([1, 2, 3, 4].map((id) => table.find(id)?.name)).toEqual(['a', 'b', 'c', undefined])
})

test('an operation within another one is undone with it', async () => {
  const [thing] = things('a').all()
  const sent: string[] = []
  const outer = transaction(async () => {
    await transaction(() => {
      edit(thing).name = 'b'
      onSuccess(() => sent.push('b'))
    })
    // The inner change is visible once its transaction ends, but still depends on the outer one.
    expect(thing.name).toBe('b')
    throw new Error('refused')
  })
  await expect(outer).rejects.toThrow('refused')
  // The inner effect must not run either, although its own transaction succeeded.
  expect([thing.name, sent]).toEqual(['a', []])
})

test('an operation that waits has its own changes undone, and not those of others', async () => {
  const [a, b] = things('a', 'b').all()
  const sent: string[] = []
  const renaming = (thing: Thing, isRefused: boolean) =>
    transaction(async () => {
      // Waiting before and after the change makes the two operations interleave.
      await wait()
      edit(thing).name = thing.name.toUpperCase()
      onSuccess(() => sent.push(thing.name))
      await wait()
      if (isRefused) throw new Error('refused')
    })
  await Promise.allSettled([renaming(a, true), renaming(b, false)])
  // The first name is restored and its effect dropped, while the second keeps both.
  expect([a.name, b.name, ...sent]).toEqual(['a', 'B', 'B'])
})
