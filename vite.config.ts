import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin, type Rolldown } from 'vite'

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'))

const WORKER = 'sw.js'

/** Tells the service worker which files the app has. */
const workersFiles: Plugin = {
  name: 'workers-files',
  apply: 'build',
  generateBundle(_, bundle) {
    const files = Object.keys(bundle)
      .filter((file) => file.startsWith('assets/'))
      .sort()
    const worker = bundle[WORKER]
    if (worker?.type === 'chunk') worker.code = `const FILES = ${JSON.stringify(files)}\n${worker.code}`
  },
}

/** Vant brings its icons as a font of 30 KB. The app's icons are Lucide's. */
const withoutIconFont: Plugin = {
  name: 'without-icon-font',
  enforce: 'pre',
  load: { filter: { id: /vant\/es\/icon\/index\.css/ }, handler: () => '' },
}

/** Packages that most pages need. */
const COMMON_PACKAGES = /node_modules\/(@?vue|@?vant|@lucide|dayjs)\//

/** What needs another package, for its charts say, stays in a file of its own, and so does the package. */
function standsAlone(id: string, graph: Rolldown.ChunkingContext, seen = new Set<string>()): boolean {
  if (id.includes('node_modules')) return !COMMON_PACKAGES.test(id)
  if (seen.has(id)) return false
  seen.add(id)
  return !!graph.getModuleInfo(id)?.importedIds.some((imported) => standsAlone(imported, graph, seen))
}

/** The pages that a start shows first, home and the first list, and the controls that they use. */
const FIRST_PAGES = [
  'home/todo_reminder_frm.vue',
  'business/list/RecordListWindow.vue',
  'business/list/RecordListFrame.vue',
]
const FIRST_CONTROLS = /node_modules\/(dayjs|@vant\/use|vant\/es\/(pull-refresh|loading|utils|composables|locale))\//
const source = (path: string) => fileURLToPath(new URL(`./src/${path}`, import.meta.url))

/** Whatever the first pages import, directly or through others: it is fetched beside the entry file (`preloadStart`). */
const startModules = new Set<string>()
function isForStart(id: string, graph: Rolldown.ChunkingContext) {
  const add = (id: string) => {
    if (startModules.has(id) || id.includes('node_modules')) return
    startModules.add(id)
    graph.getModuleInfo(id)?.importedIds.forEach(add)
  }
  if (!startModules.size) FIRST_PAGES.map(source).forEach(add)
  return startModules.has(id) || FIRST_CONTROLS.test(id)
}

const START = 'start'
/** A signed-in user needs the first pages at once. Otherwise the browser would find them only after it has run the entry file. */
const preloadStart: Plugin = {
  name: 'preload-start',
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle = {} }) {
      const chunk = Object.values(bundle).find((file) => file.type === 'chunk' && file.name === START)
      if (chunk?.type !== 'chunk') return []
      const entries = Object.values(bundle).filter((file) => file.type === 'chunk' && file.isEntry)
      const scripts = [chunk.fileName, ...chunk.imports].filter(
        (name) => !entries.some((file) => file.fileName === name),
      )
      const links = [
        ...scripts.map((file) => ({ rel: 'modulepreload', href: `/${file}` })),
        ...[...(chunk.viteMetadata?.importedCss ?? [])].map((file) => ({
          rel: 'preload',
          as: 'style',
          crossOrigin: '',
          href: `/${file}`,
        })),
      ]
      const script = `if (localStorage.userId) for (const link of ${JSON.stringify(links)}) document.head.append(Object.assign(document.createElement('link'), link))`
      return [{ tag: 'script', children: script, injectTo: 'head-prepend' }]
    },
  },
}

/** A file for the modules below `src/` that match and that no file before it has taken. Without a name, each folder gets its own. */
const file = (path: RegExp, name?: string) => ({
  test: path,
  debugName: name ?? 'areas',
  name: (id: string, graph: Rolldown.ChunkingContext) => (standsAlone(id, graph) ? null : (name ?? path.exec(id)![1])),
})

export default defineConfig({
  plugins: [
    workersFiles,
    withoutIconFont,
    preloadStart,
    vue(),
    // Vant's controls (`<van-picker>` and so on) are found by their tag, each with its own styles.
    Components({ dirs: [], resolvers: [VantResolver()], dts: 'src/vant.d.ts' }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  // Found by tag, so the development server would meet them one by one and reload each time.
  optimizeDeps: { include: ['vant/es', 'vant/es/*/style/index'] },
  define: { __APP_VERSION__: JSON.stringify(version) },
  build: {
    target: 'es2022',
    assetsInlineLimit: 2048,
    // The browsers that are left without it merely fetch some files later.
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      input: { index: 'index.html', worker: 'src/host/worker.ts' },
      output: {
        entryFileNames: ({ name }) => (name === 'worker' ? WORKER : 'assets/[name]-[hash].js'),
        // What is used together comes together: on a poor line each file costs more than what is in it.
        codeSplitting: {
          groups: [
            file(/src\/host\/worker/, 'worker'),
            { name: 'index', tags: ['$initial'] },
            { debugName: START, name: (id, graph) => (isForStart(id, graph) ? START : null) },
            file(/src\/(shared|host|kit|fields|business)\//, 'forms'),
            file(/src\/(\w+)\//),
          ],
        },
      },
    },
  },
})
