// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { CUSTOMERS, DEMANDS, PROJECTS, TASKS, WIKI } from '@/shared/modules'
import { FIXED, openShortcut } from './quickAccess'

test('a shortcut opens the form for a new record only if the user may add one', () => {
  // WIKI and TASKS are missing here, so their shortcuts must already fail at the menu check,
  // whatever `userPer` says.
  setPrefs('menuAuthority', [CUSTOMERS, DEMANDS, PROJECTS])
  setPrefs('userPer', [
    { businessCode: CUSTOMERS, menuFunList: [{ funId: 10030001 }] },
    { businessCode: DEMANDS, menuFunList: [{ funId: 10020002 }] },
    { businessCode: WIKI, menuFunList: [{ funId: 10060002 }] },
    { businessCode: PROJECTS, menuFunList: [{ funId: 10010001 }] },
  ])
  const page = { toast: vi.fn(), openNamed: vi.fn() }
  // The results follow the order of the codes: customers lack the right to add, demands have it,
  // and the last two lack the menu entry.
  const opened = [CUSTOMERS, DEMANDS, WIKI, TASKS].map((code) =>
    openShortcut(
      page as unknown as Page,
      FIXED.find(({ businessCode }) => businessCode === code)!,
    ),
  )
  expect(opened).toEqual([undefined, true, undefined, undefined])
  expect(page.toast.mock.calls.flat()).toEqual([
    '您无此业务的新增权限，请联系贵司的管理员',
    '您无查看权限，请联系贵司的管理员',
    '您无查看权限，请联系贵司的管理员',
  ])
  // Toasts and windows must exclude each other: three refusals, one opened form.
  expect(page.openNamed).toHaveBeenCalledOnce()
})
