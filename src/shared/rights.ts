/**
 * The last four digits of a right; the module's code stands before them. They travel as `funId` of a user's menu. Contacts,
 * complaints and support cases have rights of their own for new records.
 */
export const RIGHT = {
  view: '0001',
  add: '0002',
  edit: '0003',
  delete: '0004',
  addContact: '0006',
  addCase: '0007',
} as const

/** A module as the firm has it, with what the signed-in user may do there. */
export interface AccountMenu {
  id?: number
  menuId?: number
  accKey?: string
  businessCode?: string
  menuName?: string
  /** The name in menus. */
  showName?: string
  sort?: number
  /** "1": switched on for the firm. */
  ifEnabled?: string
  /** "1": switched on in the app. */
  appIfEnabled?: string
  menuFunList?: MenuFun[]
  /** The entries of a menu group. */
  accountMenuList?: AccountMenu[]
}

/** One thing that the user may do in a module: view, add, edit, delete and a few others. */
export interface MenuFun {
  /** The module code and four digits: 10030002 adds a customer. */
  funId: number | string
  /** "0" takes the right away. */
  ifEnabled?: string
}
