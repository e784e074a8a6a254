/** The pages of every area but the shell. Their list is fetched when the first of them is opened, or while the app is idle. */
import bugs from './bugs/pages'
import business from './business/pages'
import crm from './crm/pages'
import home from './home/pages'
import type { Pages } from './host'
import task from './task/pages'

export default {
  ...business,
  ...home,
  ...crm,
  ...bugs,
  ...task,
  /** Stands for the pages of areas that are still to come. */
  later: () => import('./home/later.vue'),
} satisfies Pages
