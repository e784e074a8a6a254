import type { Pages } from '@/host'
import { loadPage } from '@/host/registry'
import { recordList, type ListOf } from './recordLists'

type Load = Pages[string]

/** The rows of a module's list, by its code, or of a list that an area describes. */
export const listFrame = (list: string | (() => Promise<ListOf<never>>)): Load => async () => {
  const [{ default: block }, listOf] = await Promise.all([import('./RecordListFrame.vue'), typeof list === 'string' ? () => recordList(list) : list()])
  return { default: block, props: { listOf } }
}

/** The window over such a frame, which loads with it. */
export const listWindow = (frame: string): Load => async () => {
  const [{ default: block }, content] = await Promise.all([import('./RecordListWindow.vue'), loadPage(frame)])
  return { default: block, props: { ...content!.props, frame } }
}
