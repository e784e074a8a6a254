import { expect, test } from 'vitest'
import type { FieldConf } from '@/shared/fieldConf'
import { valuesOf } from '../form/recordForm'
import { changesOf } from './edits'

const field = (fieldType: string, formCode: string, more: Partial<FieldConf> = {}) => ({ fieldType, formCode, fieldName: formCode, ...more }) as FieldConf
const fields = [field('1', 'title'), field('8', 'amount'), field('7', 'photos'), field('6', 'papers')]
const photo = { id: 7, dicKey: 'http://store/a.jpg', dicValue: '图片', fieldCode: 'photos' }
const before = valuesOf(fields, { id: 1, title: '电源', amount: 0, bizAttachmentList: [photo] })
const newPhoto = { dicKey: 'velmor_b.jpg', dicValue: '图片', fieldCode: 'photos' }
const bodies = (now: object) => changesOf(fields, before, { ...before, ...now }).map(({ body }) => body)

test('only what differs is posted, each field by itself', () => {
  expect(bodies({ title: '电源', amount: '0' })).toEqual([])
  expect(bodies({ title: '电源2', amount: '' })).toEqual([{ title: '电源2' }, { amount: '' }])
  expect(bodies({ photos: [newPhoto] })).toEqual([{ bizAttachmentVoList: [newPhoto] }, { bizAttachmentVoList: [photo] }])
})

test('what has landed is not posted again after another change failed', () => {
  const now = { ...before, title: '电源2', amount: 3, photos: [photo, newPhoto] }
  const [title, , added] = changesOf(fields, before, now)
  const held = added.landed(title.landed(before))
  expect(changesOf(fields, held, now).map(({ body }) => body)).toEqual([{ amount: 3 }])
})
