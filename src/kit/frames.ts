import { FrameGroup as AnyFrameGroup, PageFrame as AnyPageFrame, type GroupFrame } from '@/host'
import type { PageName, ParamsOf } from './pages'

/** A frame inside a window: its page, and the parameters where they are not the window's own. */
export type Frame = { [P in PageName]: GroupFrame & { page: P; pageParam?: ParamsOf<P> } }[PageName]

interface GroupProps {
  frames: Frame[]
  swipe?: boolean
  modelValue?: number
  'onUpdate:modelValue'?: (index: number) => void
}

// The host shows any page; what a window shows is checked here.
export const PageFrame = AnyPageFrame as unknown as new (props: Frame) => { $props: Frame }
export const FrameGroup = AnyFrameGroup as unknown as new (props: GroupProps) => {
  $props: GroupProps
  $slots: { default?: () => unknown }
}
