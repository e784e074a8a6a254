import { fill } from '@/host'
import type FormWindow from './FormWindow.vue'
import type TitledWindow from './TitledWindow.vue'

type Props<Window extends abstract new () => { $props: object }> = Omit<InstanceType<Window>['$props'], 'frame'>

/** A window that is no more than a title over its content frame. */
export const windowOver = (frame: string, props: Props<typeof TitledWindow>) =>
  fill(() => import('./TitledWindow.vue'), { frame, ...props })

/** The same over a form, which the header saves. */
export const windowOverForm = (frame: string, props: Props<typeof FormWindow>) =>
  fill(() => import('./FormWindow.vue'), { frame, ...props })
