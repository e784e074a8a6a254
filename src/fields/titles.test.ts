// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createFields } from '@/shared/fieldConf'
import { moduleFields, readFields } from './moduleFields'
import { withTitles } from './titles'

const relation = (formCode: string, fieldCode: string) =>
  createFields({ fieldCode, fieldName: fieldCode, fieldType: '9', formCode, apiRest: `/Api/${formCode}/choices` })

test('a related record shows its title, also if the server returns only its id', async () => {
  const requested: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    requested.push(String(url).replace(/^.*Api/, 'Api'))
    return new Response(JSON.stringify({ code: 200, data: [{ key: '31', value: '李工' }] }))
  })
  const confs = [
    relation('customer', 'customerName'),
    relation('owner', 'owner'),
    relation('finder', 'finderName'),
    relation('creator', 'creator'),
  ]
  const record = { customer: 7, customerName: '华强电子', owner: 31, finder: 32, creator: '王工' }
  expect(await withTitles(moduleFields(confs), readFields(confs, record))).toEqual({
    customer: { id: 7, text: '华强电子' },
    owner: { id: 31, text: '李工' },
    finder: { id: 32, text: '' },
    creator: { id: '王工', text: '王工' },
  })
  expect(requested).toEqual(['Api/owner/choices', 'Api/finder/choices'])
})
