/** The paths under which the server stores the records of the modules. */
import { same, type Code } from './codes'
import { DEMANDS, moduleOf, moduleRows, PRODUCTS, type BusinessCode, type Module } from './modules'

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
/** Returns the path that returns a module's record, with "{id}" in place of the id. */
export const findPathPattern = ({ apiName = '', find = `Api/${apiName}/{id}/find${capital(apiName)}` }: Module) => find
export const findPath = (code: BusinessCode, id: Code) =>
  findPathPattern(moduleOf(code)!).replace('{id}', encodeURIComponent(id))

interface FollowPaths {
  /** The key of the record's id in requests to `follow` and `unfollow`. */
  followIdKey: string
  follow: string
  /** A path that ends in "=" is a GET request with the record's id appended. Others are form POSTs. */
  unfollow: string
}

/** Returns the paths for following a module's records. */
export function followPaths(code: BusinessCode): FollowPaths {
  const { apiName = '', followed = { id: `${apiName}Id`, as: capital(apiName) } } = moduleOf(code)!
  const unfollow = `Api/${apiName}/remove${followed.as}Follow`
  return {
    followIdKey: followed.id,
    follow: `Api/${apiName}/add${followed.as}Follow`,
    unfollow: same(code, DEMANDS) ? `${unfollow}?demandId=` : unfollow,
  }
}

/** The paths for a module's records. */
interface RecordPaths {
  edit: string
  add: string
  delete: string
  queryFieldConf: string
  /** The field that detail pages show as the title. */
  titleKey: string
}

/** The modules that share one add page, detail page and menu. */
export const commonBusinessData: Record<string, RecordPaths | undefined> = Object.fromEntries(
  moduleRows
    .filter(([, { common }]) => common)
    .map(([code, { apiName = '', title = '' }]) => [
      code,
      {
        edit: `Api/${apiName}/edit`,
        add: `Api/${apiName}/save`,
        delete: `Api/${apiName}/delete`,
        queryFieldConf: `Api/${apiName}/queryFieldConf?fieldAuthType=1`,
        titleKey: same(code, PRODUCTS) ? 'customerMaterialsNo' : title,
      },
    ]),
)

/** Returns the title of a record's window. Products without a customer's part number use their model. */
export function recordTitle(code: string, record: Record<string, unknown>) {
  const keys = [commonBusinessData[code]?.titleKey, 'name', moduleOf(code)?.title]
  return String(keys.map((key) => key && record[key]).find(Boolean) ?? '')
}
