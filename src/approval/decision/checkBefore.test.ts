/*
 * Checks which errors in a form stop agreeing, refusing and commenting. Each case spoils one part
 * of a complete form and lists the actions for which an error must then be found.
 */
import { expect, test } from 'vitest'
import type { Field, FieldKind } from '@/fields/field'
import { firstError } from '@/fields/kinds'
import { APPROVAL_ACTION, type ApprovalAction } from '@/shared/approvals'
import { checkBefore } from './useDecision'

const { agree, refuse, discuss } = APPROVAL_ACTION
const field = (key: string, kind: FieldKind, fields?: Field[]): Field => ({
  key,
  kind,
  label: key,
  required: true,
  fields,
})
const form = [
  field('price', 'text'),
  field('quote', 'files'),
  field('customer', 'record', [field('title', 'text'), field('staff', 'number')]),
  field('items', 'rows', [field('item', 'text')]),
]
const file = { dicKey: 'a.pdf', dicValue: 'a' }
/**
 * Cases replace whole top-level keys, so `customer: { staff: '5' }` drops the title instead of
 * keeping 'A'.
 */
const complete = {
  price: '1',
  quote: [file],
  customer: { title: 'A', staff: '5' },
  items: [{ id: 1, values: { item: 'B' } }],
}

test.each<[what: string, values: object, stopped: ApprovalAction[]]>([
  ['an empty field of the approval', { price: '' }, [agree, refuse, discuss]],
  ['an empty field for files', { quote: [] }, [agree]],
  ['an empty field of a record', { customer: { staff: '5' } }, [agree]],
  ['an empty field in a row', { items: undefined }, [agree]],
  ['a number that cannot be read', { customer: { title: 'A', staff: '5,x' } }, [agree, refuse]],
])('%s stops only what needs it', (_, values, stopped) => {
  // `checkBefore` finds the approval's own fields by identity, so both calls need the same `form`
  // objects.
  const isStopped = (action: ApprovalAction) =>
    !!firstError(form, { ...complete, ...values }, checkBefore(action, form))
  // `filter` keeps this order, so `stopped` must list its actions as agree, refuse, discuss.
  expect([agree, refuse, discuss].filter(isStopped)).toEqual(stopped)
})
