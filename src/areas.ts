/** The pages of every area but the shell. Their list is fetched when the first of them is opened, or while the app is idle. */
import type { Pages } from './host'
import home from './home/pages'

export default {
  ...home,
  /** Stands for the pages of areas that are still to come. */
  later: () => import('./home/later.vue'),
} satisfies Pages
