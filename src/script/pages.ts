import type { Pages } from '@/host'
import login from './login.vue'
import mask_progress from './mask_progress.vue'
import root from './root.vue'

/** The shell. What the first screen needs comes with the app; the rest when it is opened. */
export default {
  root: async () => ({ default: root }),
  login: async () => ({ default: login }),
  mask_progress: async () => ({ default: mask_progress }),
  photo_browser: () => import('./photo_browser.vue'),
  photo_close: () => import('./photo_close.vue'),
  photo_page: () => import('./photo_page.vue'),
  empty: () => import('./empty.vue'),
} satisfies Pages
