import { withProps } from '@/host'
import { loadPage } from '@/host/registry'
import type { PageName, WindowOver } from '../pages'
import type FormWindow from './FormWindow.vue'
import type TitledWindow from './TitledWindow.vue'

type Props<Window extends abstract new () => { $props: object }> = Omit<InstanceType<Window>['$props'], 'frame'>

/** Creates a window with only a title above its frame. */
export const windowOver = <F extends PageName>(frame: F, props: Props<typeof TitledWindow>): WindowOver<F> =>
  withProps(
    async () => {
      // The button in the header calls the frame, so both must be there.
      const [window] = await Promise.all([import('./TitledWindow.vue'), props.action && loadPage(frame)])
      return window
    },
    { frame, ...props },
  )

/** Creates a window with a form and a save button in its header. */
export const windowOverForm = <F extends PageName>(frame: F, props: Props<typeof FormWindow>): WindowOver<F> =>
  withProps(() => import('./FormWindow.vue'), { frame, ...props })
