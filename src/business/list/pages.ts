import { fill, type Pages } from '@/host'
import { loadPage } from '@/host/registry'
import { recordLists } from './recordLists'

type Load = Pages[string]

/** The window of a module's list. Its content loads with it. */
export const listWindow = (code: string): Load => async () => {
  const [page] = await Promise.all([fill(() => import('./RecordListWindow.vue'), { code })(), loadPage(recordLists[code].frame)])
  return page
}

export const listFrame = (code: string): Load => fill(() => import('./RecordListFrame.vue'), { code })
