/*
 * Checks how edits of a record are split into separate requests, and what lists show afterwards.
 * The tests share one stored record and four fields, and compare mostly the request bodies,
 * because those are what the server receives.
 */
import { expect, test } from 'vitest'
import type { Field } from '@/fields/field'
import { createFields } from '@/shared/fieldConf'
import { changesOf, shownValues } from './edits'

const field = (kind: Field['kind'], key: string): Field => ({ key, kind, label: key })
const fields = [field('text', 'title'), field('number', 'amount'), field('images', 'photos'), field('files', 'papers')]
const photo = { id: 7, dicKey: 'http://store/a.jpg', dicValue: '图片', fieldCode: 'photos' }
/**
 * `papers` is missing here on purpose: a field without a value counts as an empty file list.
 */
const before = { title: '电源', amount: '0', photos: [photo] }
const newPhoto = { dicKey: 'velmor_b.jpg', dicValue: '图片', fieldCode: 'photos' }
const bodies = (now: object) => changesOf(fields, before, { ...before, ...now }).map(({ body }) => body)

test('only changed fields are sent, each in its own request', () => {
  expect(bodies({ title: '电源', papers: [] })).toEqual([])
  expect(bodies({ title: '电源2', amount: undefined })).toEqual([{ title: '电源2' }, { amount: '' }])
  // Replacing a file takes two requests, the added file first. The old photo can be removed
  // because it has an id.
  expect(bodies({ photos: [newPhoto] })).toEqual([
    { bizAttachmentVoList: [newPhoto] },
    { bizAttachmentVoList: [photo] },
  ])
})

test('saved changes are not sent again after another one has failed', () => {
  const now = { ...before, title: '电源2', amount: '3', photos: [photo, newPhoto] }
  // The skipped second change, the amount, stands for the failed request. Applying the other two
  // gives the values to compare with on the next attempt.
  const [title, , added] = changesOf(fields, before, now)
  const held = added.apply(title.apply(before))
  expect(changesOf(fields, held, now).map(({ body }) => body)).toEqual([{ amount: '3' }])
})

test('lists show numbers as the server will return them', () => {
  const confs = [createFields({ fieldCode: 'amount', fieldName: '用量', fieldType: '8' }, { tableCode: 'amountShown' })]
  const shown = (amount: string) =>
    shownValues(confs, fields, { amount }, changesOf([fields[1]], before, { amount })).amountShown
  // Only texts that survive as numbers are converted: an empty text does not become 0, and '007'
  // keeps its zeros.
  expect(['1.10', '12', '', '007'].map(shown)).toEqual([1.1, 12, '', '007'])
})
