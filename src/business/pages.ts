import type { Pages } from '@/host'

export default {
} satisfies Pages
