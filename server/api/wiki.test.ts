/*
 * Checks through the API that a wiki entry limited to another role disappears from a user's list
 * and stays away after an unrelated edit.
 */
import { expect, test } from 'vitest'
import { WIKI } from '@/shared/modules'
import { signedIn, testApp } from '../testing'

test('a wiki entry is closed to users who are no longer among its readers', async () => {
  const app = testApp()
  const [admin, sales] = [await signedIn(app, 'admin'), await signedIn(app, 'sales')]
  const titles = async () =>
    (await sales.json('Api/wiki/queryList', { page: 1, rows: 1000 })).data.list.map(({ id }: { id: number }) => id)
  // Taking an entry that this user can see now makes its later absence meaningful.
  const [id] = await titles()
  const readers = [{ businessCode: WIKI, ifEnabled: 1, roleId: 7, roleName: '财务' }]
  expect((await admin.json('Api/wiki/edit', { id, dataAuthType: 2, authBusinessDataList: readers })).code).toBe(200)
  // Other changes keep the readers.
  await admin.json('Api/wiki/edit', { id, wikiTitle: '改' })
  expect(await titles()).not.toContain(id)
})
