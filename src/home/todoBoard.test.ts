// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { Page } from '@/kit/page'
import { getColleagues, setPrefs } from '@/kit/prefs'
import { useBoard } from './todoBoard'

test('a board with an unknown colleague reloads the directory first', async () => {
  setPrefs('userId', 101)
  // The directory must hold somebody: `knowUsers` takes an empty one for still loading and skips
  // the reload.
  setPrefs('queryAllUsersFull', { 101: { id: 101 } as never })
  const item = { toDoType: 'POINT', nodeType: 'TASK', id: 1, taskExecutor: 115 }
  // Answers by path: the to-do list for the board, and for anything else a directory that contains
  // user 115, whom the stored one lacks.
  const ajaxGet = async (path: string) => ({
    code: 200,
    data: path.endsWith('getToDoByUser') ? { list: [item] } : { 115: { id: 115, nickname: '新同事' } },
  })
  const page = { ajaxGet, isOpen: () => true, sendEvent: () => {} }
  const board = useBoard(page as unknown as Page)
  await board.refresh()
  expect(board.state.rows).toHaveLength(1)
  expect(getColleagues()[115]?.nickname).toBe('新同事')
})
