/*
 * Checks how the text of an attachment is made from a name and a size and split again, and what
 * the list entry of an upload is expected to hold.
 */
import { expect, test } from 'vitest'
import { nameWithSize, splitNameAndSize } from '@/shared/attachments'
import { attachmentOf } from './attachments'

test('a file is shown by its name and size, whatever its name holds', () => {
  // A Kb is 1024 bytes: 1536 / 1024 = 1.5.
  expect(nameWithSize({ name: 'a.pdf', size: 1536 })).toBe('a.pdf(1.5Kb)')
  // Names may hold brackets themselves, so just the last pair is taken as the size.
  expect(splitNameAndSize('报价(终稿).pdf(12.3Kb)')).toEqual({ name: '报价(终稿).pdf', size: '12.3Kb' })
  // Brackets without a size belong to the name.
  expect(splitNameAndSize('报价(终稿)')).toEqual({ name: '报价(终稿)', size: '' })
})

test('an upload knows its field, and the row that the field stands in', () => {
  const file = { name: '测试', size: 10 }
  const owner = (id: string) => {
    const { fieldCode, pIndex, showName } = attachmentOf(file, 'store/1', { id }, 'input', false)
    return [fieldCode, pIndex, showName]
  }
  expect(owner('88')).toEqual(['88', 'no', '测试.txt'])
  expect(owner('88-2')).toEqual(['88', '2', '测试.txt'])
  expect(attachmentOf(file, 'store/1', { id: '88-2' }, 'view', true)).toMatchObject({ fieldCode: '88-2', dicValue: '图片', showName: '测试' })
  expect(attachmentOf(file, 'velmor_1.jpg', { formCode: 'photo' }, 'generic', true))
    .toMatchObject({ attachmentType: '0', fileType: '3', fieldCode: 'photo', dicKey: 'velmor_1.jpg' })
})
