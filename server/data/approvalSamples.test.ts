/*
 * Builds the app first with the templates as they are, when nothing may be logged, and then with
 * one optional field made required for the duration of the test.
 */
import { expect, test, vi } from 'vitest'
import { testApp } from '../testing'
import { approvals } from './approval'
import { templates } from './approvalTemplates'

test('the server starts although sample approvals lack a required field, and logs the field', () => {
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {})
  testApp()
  expect(log).not.toHaveBeenCalled()

  const { approvalName, fields } = templates.find(({ approvalName }) => approvalName === '特价申请')!
  const field = fields.find(({ label }) => label === '客户询价单')!
  const { required } = field
  try {
    field.required = '1'
    const { world } = testApp()
    // Exactly one call is expected although several samples use this template, because repeated
    // messages are dropped.
    expect(log.mock.calls).toEqual([[expect.stringMatching(/特价申请.*客户询价单/)]])
    const all = world.table(approvals).all()
    expect(all.some((approval) => approval.approvalName === approvalName)).toBe(true)
  } finally {
    // Other test files share the templates.
    field.required = required
    log.mockRestore()
  }
})
