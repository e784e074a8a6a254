/**
 * The last four digits of a right, which follow the module's code. The whole code is the `funId` in a user's menu.
 * Contacts, complaints and support cases have separate rights for new records.
 */
export const RIGHT = {
  view: '0001',
  add: '0002',
  edit: '0003',
  delete: '0004',
  addContact: '0006',
  addCase: '0007',
} as const

/** A module in the firm's menu, with the current user's rights. */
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

/** A right of the user in a module, such as to view, add, edit or delete. */
interface MenuFun {
  /** The module's code and four digits: 10030002 is the right to add customers. */
  funId: number | string
  /** "0": the right is revoked. */
  ifEnabled?: string
}
