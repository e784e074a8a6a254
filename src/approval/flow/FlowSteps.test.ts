// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import { DECISION } from '@/shared/approvals'
import FlowSteps from './FlowSteps.vue'

// The node and its approver keep the open status in both cases, so `isOver` alone decides what is
// rendered.
test.each([
  ['must decide while the approval is under way', false],
  ['need not decide after it was revoked', true],
])('approvers %s', (_, isOver) => {
  const user = { userId: 1, nickname: '沈砚秋', status: DECISION.open }
  const flows = [{ id: 2, type: 'SPR', status: DECISION.open, userAuthorityList: [user] }]
  const element = document.createElement('div')
  createApp(FlowSteps, { flows, isOver }).mount(element)
  // The node's own `li` comes before its approver's in document order; both must change class
  // together, from `now` to `ahead`.
  const [node, approver] = element.querySelectorAll('li')
  expect(approver.textContent?.includes('待处理')).toBe(!isOver)
  expect([node, approver].map(({ className }) => className)).toEqual(Array(2).fill(isOver ? 'ahead' : 'now'))
})
