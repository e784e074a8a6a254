/*
 * Decides what a tap on a quick-access entry does. Stored entries first pass through `knownItems`,
 * which normalises them and drops those the app cannot handle. `openShortcut` then picks a
 * function by the entry's `businessType`; this checks the rights and returns a `Target` without
 * opening anything itself. Only `openShortcut` acts on the target, so every refusal ends as a
 * toast in one place.
 */
import { APPROVALS, CUSTOMERS, DEMANDS, FOLLOW_UPS, moduleOf, PROJECTS, TASKS, WIKI } from '@/shared/modules'
import { HOME_TAB } from '@/kit/openers'
import type { Page } from '@/kit/page'
import {
  getMenuAuthority,
  getReadPermission,
  hasRight,
  knowsRights,
  noAuthorityToast,
  unknownRightsToast,
} from '@/kit/rights'
import { same, type Code } from '@/shared/codes'
import { SHORTCUT } from '@/shared/quickAccess'
import { productionReports, subMenuWindow } from './businessMenu'

/** An entry of the quick-access sheet as `Api/workBench/getQuickAccess` returns it. */
export interface StoredShortcut {
  businessType?: Code
  businessCode?: Code
  businessName?: string
  businessIcon?: string
  creativeTask?: Code
}

/** An entry that the app can open. */
export interface QuickAccessItem {
  /** One of `SHORTCUT`. */
  businessType: string
  /** The module's code, or the template's id. */
  businessCode: string
  businessName: string
  businessIcon?: string
  creativeTask?: Code
}

const adding = (businessCode: string, businessName: string) => ({
  businessType: SHORTCUT.add,
  businessCode,
  businessName,
})
/** The fixed entries of the older sheet. */
export const FIXED: QuickAccessItem[] = [
  adding(PROJECTS, '项目'),
  adding(TASKS, '任务'),
  adding(WIKI, 'Wiki'),
  adding(CUSTOMERS, '客户'),
  adding(DEMANDS, '需求'),
  adding(FOLLOW_UPS, '跟进记录'),
]

/** What an entry opens: a window, a home tab, or an explanation. */
type Target = { win: string; pageParam: object } | { tab: number } | { toast: string }

/**
 * The checks run from rights to existence, so '即将上线' appears only to users who may see the module.
 */
function listTarget({ businessCode: code, businessName: showName }: QuickAccessItem): Target {
  if (!getReadPermission(code)) return { toast: '您无此业务的查看权限，请联系贵司的管理员' }
  if (!getMenuAuthority(code)) return { toast: noAuthorityToast }
  // Projects are listed in the home window by template.
  if (same(code, PROJECTS)) return { tab: HOME_TAB.projects }
  // Production reports share one window, so the report's code and its own parameters have to tell
  // it which one to show.
  const report = productionReports.find((entry) => same(entry.businessCode, code))
  if (report)
    return { win: 'tab_list_win', pageParam: { showName, businessCode: report.businessCode, ...report.pageParam } }
  const win = subMenuWindow(code)
  return win ? { win, pageParam: { showName } } : { toast: '即将上线' }
}

/**
 * For projects the right to read is sufficient; every other module needs its own right to add.
 */
const mayAdd = (code: string) => (same(code, PROJECTS) ? getReadPermission(code) : hasRight(code, 'add'))

function addTarget({ businessCode, creativeTask }: QuickAccessItem): Target {
  // An entry marked as a task through `creativeTask` opens the task form, even if its
  // `businessCode` is a different one.
  const code = same(creativeTask, TASKS) ? TASKS : businessCode
  // Some modules borrow their rights from another one through `rightsOf`; without it the module's
  // own code counts.
  const { add, apiName, rightsOf = code } = moduleOf(code) ?? {}
  // Both the entry's own code and the module that holds the rights must be in the user's menu.
  if (![businessCode, rightsOf].every(getMenuAuthority)) return { toast: noAuthorityToast }
  if (!mayAdd(rightsOf)) return { toast: '您无此业务的新增权限，请联系贵司的管理员' }
  return add ? { win: add, pageParam: { type: apiName, pageBusinessCode: code } } : { toast: '日夜兼程,即将上线' }
}

const targets: Record<string, (item: QuickAccessItem) => Target> = {
  [SHORTCUT.list]: listTarget,
  // The entry's `businessCode` is a template id here, not a module, so the right is checked on
  // approvals and the code is passed on as `id`.
  [SHORTCUT.launch]: (item) =>
    getMenuAuthority(APPROVALS)
      ? {
          win: 'approval_add_win',
          pageParam: { data: { ...item, id: item.businessCode, approvalName: item.businessName } },
        }
      : { toast: noAuthorityToast },
  // As above, the code is the id of a project template, and the right is that on projects.
  [SHORTCUT.template]: (item) =>
    getMenuAuthority(PROJECTS)
      ? { win: 'project_list_win', pageParam: { data: { id: item.businessCode, workflowName: item.businessName } } }
      : { toast: noAuthorityToast },
  [SHORTCUT.add]: addTarget,
}

/**
 * Codes become strings, so a number from the server still matches the keys of `targets`. Entries
 * of an unknown type or without a code are dropped, which `openShortcut` relies on: it calls the
 * function for the type without checking that there is one.
 */
export const knownItems = (kept: StoredShortcut[] = []): QuickAccessItem[] =>
  kept
    .map(({ businessType, businessCode, businessName = '', ...item }) => ({
      ...item,
      businessType: String(businessType ?? ''),
      businessCode: String(businessCode ?? ''),
      businessName,
    }))
    .filter(({ businessType, businessCode }) => businessType in targets && businessCode)
export const isAdd = (item: QuickAccessItem) => same(item.businessType, SHORTCUT.add)

/** Returns whether anything was opened. */
export function openShortcut(page: Page, item: QuickAccessItem) {
  // Until the rights are known no target is computed, because a missing right could not be told
  // from one that is not loaded yet.
  const target = knowsRights() ? targets[item.businessType](item) : { toast: unknownRightsToast }
  // `void` turns the result into `undefined`, so a refusal counts as nothing opened.
  if ('toast' in target) return void page.toast(target.toast)
  if ('tab' in target) page.goHome(target.tab)
  else
    page.openNamed(target.win, {
      reload: true,
      pageParam: { ...page.opener, ...target.pageParam },
    })
  return true
}
