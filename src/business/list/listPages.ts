import { withProps } from '@/host'
import { loadPage } from '@/host/registry'
import type { PageName, WindowOver } from '@/kit/pages'
import { recordList, type ListOf } from './recordLists'

type Described = () => Promise<ListOf<never>>

/** Creates the frame with the rows of a module's list, or of a list that an area configures. */
export const listFrame = (list: string | Described) =>
  withProps(
    () => import('./RecordListFrame.vue'),
    async () => ({ listOf: typeof list === 'string' ? () => recordList(list) : await list() }),
  )

/** Creates the window over such a frame. A frame that renders its rows by itself gets the list as a parameter. */
export const listWindow = <F extends PageName>(frame: F, list?: Described): WindowOver<F> =>
  withProps(
    () => import('./RecordListWindow.vue'),
    async () => {
      const [content, listOf] = await Promise.all([loadPage(frame), list?.()])
      return { ...(listOf ? { listOf } : content!.props), frame }
    },
  )
