/*
 * Checks how a stored approval summary becomes label and value lines.
 */
import { expect, test } from 'vitest'
import { getApprovalShowField } from './summaries'

test('the stored summary of an approval is parsed, and invalid ones are empty', () => {
  // The second item falls back twice: without a label it takes `fieldName`, and its blank value
  // gives way to the key 0, which counts as a value.
  expect(
    getApprovalShowField(
      JSON.stringify([
        { label: '客户', fieldName: 'x', value: '微尔', valueKey: 'x' },
        { fieldName: '数量', value: '', valueKey: 0 },
        { label: '备注' },
      ]),
    ),
  ).toEqual([
    { aprv_show_label: '客户:', aprv_show_value: '微尔' },
    { aprv_show_label: '数量:', aprv_show_value: '0' },
    { aprv_show_label: '备注:', aprv_show_value: '' },
  ])
  expect([undefined, '', '{}', 'no JSON'].map(getApprovalShowField)).toEqual([[], [], [], []])
})
