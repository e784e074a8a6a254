/*
 * Builds the attachments of an opinion and reads them back with the helpers for comments, so that
 * the stored format and its readers stay in step.
 */
import { expect, test } from 'vitest'
import { attachmentName, fileSize, isFile, isPicture } from '@/business/comments/comments'
import { opinionAttachment } from './opinion'

test("an opinion's files are stored with name and size, and shown as files and pictures", () => {
  // 12595 / 1024 is about 12.3, hence the size text below.
  const file = opinionAttachment({ name: '报价(终版).csv', size: 12_595, url: 'fs://1' }, false)
  expect(file).toEqual({
    attachmentType: 1,
    dicKey: 'fs://1',
    dicValue: '报价(终版).csv%-&12.3Kb',
    fileName: '报价(终版).csv',
    ksize: '12.3Kb',
    fieldCode: 'commentAttachment',
  })
  expect([isFile(file), isPicture(file), attachmentName(file), fileSize(file)]).toEqual([
    true,
    false,
    '报价(终版).csv',
    '12.3Kb',
  ])
  const picture = opinionAttachment({ name: 'a.jpg', size: 1, url: 'fs://2' }, true)
  expect([isFile(picture), isPicture(picture)]).toEqual([false, true])
})
