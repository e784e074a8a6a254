import type { VNode } from 'vue'
import { FrameGroup as AnyFrameGroup, PageFrame as AnyPageFrame, type GroupFrame } from '@/host'
import type { PageName, ParamsOf } from './pages'

interface FrameOf<P extends PageName> extends GroupFrame {
  page: P
  /** The page's parameters, if they differ from those of its window. */
  pageParam?: ParamsOf<P>
}
/** A frame inside a window. */
export type Frame = { [P in PageName]: FrameOf<P> }[PageName]

interface GroupProps {
  frames: Frame[]
  swipe?: boolean
  modelValue?: number
  'onUpdate:modelValue'?: (index: number) => void
}

// The host's component accepts any page name. This type restricts it to existing pages and their parameters.
export const PageFrame = AnyPageFrame as unknown as <P extends PageName>(props: FrameOf<P>) => VNode
export const FrameGroup = AnyFrameGroup as unknown as new (props: GroupProps) => { $props: GroupProps }
