/** Describes who may use which operation. */
import { same } from '@/shared/codes'
import { RIGHT } from '@/shared/rights'
import type { Input } from '../../store/area'
import type { User } from '../../store/firm'
import { valuesOf, type RecordModule } from '../../store/module'
import type { Stored } from '../../store/table'

export type Make<R> = (user: User) => R

export interface Rule {
  /** The operation, without "Api/". It includes all methods of the path. */
  path: string
  /** Any one of these rights is enough. If there are none, the record alone decides. */
  rights: string[]
  /** Creates a record that the user is entitled to use, and returns the request for it. */
  makeRequest: Make<Input>
  /** Creates a record that the user can see, but not use in this way, and returns the request for it. */
  makeForbiddenRequest?: Make<Input>
  /** Whether the record must be the user's own, may be any of the firm, or is created by the request. */
  access: 'own' | 'firm' | 'new'
}

type Request<R> = (record: R, user: User) => Input

const rules =
  (access: Rule['access']) =>
  (...rights: string[]) =>
  <R>(record: Make<R> | [entitled: Make<R>, seen: Make<R>], request: Request<R>, ...paths: string[]): Rule[] => {
    const [entitled, seen] = Array.isArray(record) ? record : [record]
    const makeRequest: Rule['makeRequest'] = (user) => request(entitled(user), user)
    const makeForbiddenRequest: Rule['makeForbiddenRequest'] = seen && ((user) => request(seen(user), user))
    return paths.map((path) => ({ path, rights, access, makeRequest, makeForbiddenRequest }))
  }
export const ownRecord = rules('own')
export const firmRecord = rules('firm')
export const newRecord = rules('new')

export const view = (code: string) => code + RIGHT.view

// ---- requests

export const all = () => ({ rows: 10_000 })
export const nothing = () => ({})
export const byId = ({ id }: { id: number }) => ({ id })
/** The record's id under another name. */
export const idAs =
  (key: string) =>
  ({ id }: { id: number }) => ({ [key]: id })
export const only =
  (...keys: string[]) =>
  (record: object) =>
    Object.fromEntries(keys.map((key) => [key, valuesOf(record)[key]]))

// ---- the common operations of modules

export const reads = (apiName: string, code: string, record: Make<Stored>, of = ownRecord) => {
  const rule = of(view(code))
  const Name = apiName.charAt(0).toUpperCase() + apiName.slice(1)
  return [
    ...rule(record, all, `${apiName}/queryList`, `${apiName}/queryPage`),
    ...rule(record, nothing, `${apiName}/queryDropDownList`, `${apiName}/queryDropDownListJurisdiction`),
    ...rule(record, byId, `${apiName}/:id/find${Name}`, `${apiName}/:id/find${Name}ForApp`),
  ]
}

/** The rules for the operations of `records(…)`. `added` creates the rule for adding a record. */
export function writes<R extends Stored>(
  apiName: string,
  { code, fields }: RecordModule<R>,
  record: Make<R>,
  of = ownRecord,
  added = newRecord(code + RIGHT.add),
) {
  const required = fields.filter(({ ifRequired }) => same(ifRequired, 1)).map(({ formCode }) => formCode)
  const whole = only('id', ...fields.map(({ formCode }) => formCode))
  const Name = apiName.charAt(0).toUpperCase() + apiName.slice(1)
  return [
    ...reads(apiName, code, record, of),
    ...added(record, only(...required), `${apiName}/save`),
    ...of(code + RIGHT.edit)(record, whole, `${apiName}/edit`),
    ...of(code + RIGHT.delete)(record, ({ id }) => ({ ids: String(id) }), `${apiName}/delete`),
    ...of(view(code))(record, idAs(`${apiName}Id`), `${apiName}/add${Name}Follow`, `${apiName}/remove${Name}Follow`),
  ]
}
