import { fill } from '@/host'
import { loadPage } from '@/host/registry'
import type { PageName, WindowOver } from '@/kit/pages'
import { recordList, type ListOf } from './recordLists'

type Described = () => Promise<ListOf<never>>

/** The rows of a module's list, by its code, or of a list that an area describes. */
export const listFrame = (list: string | Described) =>
  fill(
    () => import('./RecordListFrame.vue'),
    async () => ({ listOf: typeof list === 'string' ? () => recordList(list) : await list() }),
  )

/** The window over such a frame, which loads with it. Over a frame that shows its rows in its own way, it is told of the list. */
export const listWindow = <F extends PageName>(frame: F, list?: Described): WindowOver<F> =>
  fill(
    () => import('./RecordListWindow.vue'),
    async () => {
      const [content, listOf] = await Promise.all([loadPage(frame), list?.()])
      return { ...(listOf ? { listOf } : content!.props), frame }
    },
  )
