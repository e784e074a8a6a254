/** The paths under which the server stores the records of the modules. */
import { same, type Code } from './codes'
import { DEMANDS, moduleOf, moduleRows, PRODUCTS, type BusinessCode, type Module } from './modules'
import { RIGHT } from './rights'

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)
/** Returns the path that returns a module's record, with "{id}" in place of the id. */
export const findPathPattern = ({ word = '', find = `Api/${word}/{id}/find${capital(word)}` }: Module) => find
export const findPath = (code: BusinessCode, id: Code) =>
  findPathPattern(moduleOf(code)!).replace('{id}', encodeURIComponent(id))

export interface FollowPaths {
  /** The key of the record's id in requests to `follow` and `unfollow`. */
  followIdKey: string
  follow: string
  /** A path that ends in "=" is a GET request with the record's id appended. Others are form POSTs. */
  unfollow: string
}

/** Returns the paths for following a module's records. */
export function followPaths(code: BusinessCode): FollowPaths {
  const { word = '', followed = { id: `${word}Id`, as: capital(word) } } = moduleOf(code)!
  const unfollow = `Api/${word}/remove${followed.as}Follow`
  return {
    followIdKey: followed.id,
    follow: `Api/${word}/add${followed.as}Follow`,
    unfollow: same(code, DEMANDS) ? `${unfollow}?demandId=` : unfollow,
  }
}

/** The paths for a module's records, and the rights that they require. */
export interface RecordPaths extends FollowPaths {
  edit: string
  add: string
  delete: string
  queryFieldConf: string
  /** The field that detail pages show as the title. */
  titleKey: string
  roleMap: { view: number; edit: number; delete: number; add?: number }
}

const roleMap = (code: string) => ({
  view: Number(code + RIGHT.view),
  edit: Number(code + RIGHT.edit),
  delete: Number(code + RIGHT.delete),
})

/** Exceptions of single modules. */
const SPECIAL_PATHS: Record<string, Partial<RecordPaths>> = {
  [PRODUCTS]: {
    titleKey: 'customerMaterialsNo',
    roleMap: { ...roleMap(PRODUCTS), add: Number(PRODUCTS + RIGHT.add) },
  },
}

/** The modules that share one add page, detail page and menu. */
export const commonBusinessData: Record<string, RecordPaths | undefined> = Object.fromEntries(
  moduleRows
    .filter(([, { common }]) => common)
    .map(([code, { word = '', title = '' }]) => [
      code,
      {
        edit: `Api/${word}/edit`,
        add: `Api/${word}/save`,
        ...followPaths(code),
        delete: `Api/${word}/delete`,
        queryFieldConf: `Api/${word}/queryFieldConf?fieldAuthType=1`,
        titleKey: title,
        roleMap: roleMap(code),
        ...SPECIAL_PATHS[code],
      },
    ]),
)

/** Returns the title of a record's window. Products without a customer's part number use their model. */
export function recordTitle(code: string, record: Record<string, unknown>) {
  const keys = [commonBusinessData[code]?.titleKey, 'name', moduleOf(code)?.title]
  return String(keys.map((key) => key && record[key]).find(Boolean) ?? '')
}
