import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin, type Rolldown } from 'vite'

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'))

const WORKER = 'sw.js'

/** Passes the list of the app's files to the service worker. */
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

/** Removes Vant's icon font of 30 KB: the app uses Lucide icons. */
const withoutIconFont: Plugin = {
  name: 'without-icon-font',
  enforce: 'pre',
  load: { filter: { id: /vant\/es\/icon\/index\.css/ }, handler: () => '' },
}

/** Packages that most pages need. */
const COMMON_PACKAGES = /node_modules\/(@?vue|@?vant|@lucide|dayjs)\//

/** Packages that few pages need, such as charts, and the modules that import them, get files of their own. */
function standsAlone(id: string, graph: Rolldown.ChunkingContext, seen = new Set<string>()): boolean {
  if (id.includes('node_modules')) return !COMMON_PACKAGES.test(id)
  if (seen.has(id)) return false
  seen.add(id)
  return !!graph.getModuleInfo(id)?.importedIds.some((imported) => standsAlone(imported, graph, seen))
}

/** The pages and controls of a usual start: the home window and the first list. */
const FIRST_PAGES = [
  'home/todo_reminder_frm.vue',
  'business/list/RecordListWindow.vue',
  'business/list/RecordListFrame.vue',
]
const FIRST_CONTROLS = /node_modules\/(dayjs|@vant\/use|vant\/es\/(pull-refresh|loading|utils|composables|locale))\//
const source = (path: string) => fileURLToPath(new URL(`./src/${path}`, import.meta.url))

/** The modules that the first pages import. They are loaded in parallel with the entry file (see `preloadStart`). */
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
/** The files that every start and most pages use. */
const COMPILED_AHEAD = [START, 'forms']
/**
 * Preloads the first pages for signed-in users. Otherwise the browser would discover them only after running the entry
 * file.
 */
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

/**
 * Puts the matching modules of `src/` that are not in an earlier group into a file. Without a name, each folder gets a
 * file of its own.
 */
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
    // Imports Vant's components by their tags (`<van-picker>`), with their styles.
    Components({ dirs: [], resolvers: [VantResolver()], dts: 'src/vant.d.ts' }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  // Vant's components are found by tag, so without this the development server would reload for each new one.
  optimizeDeps: { include: ['vant/es', 'vant/es/*/style/index'] },
  define: { __APP_VERSION__: JSON.stringify(version) },
  build: {
    target: 'es2022',
    assetsInlineLimit: 2048,
    // Browsers without module preloading only load some files later.
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      input: { index: 'index.html', worker: 'src/host/worker.ts' },
      output: {
        entryFileNames: ({ name }) => (name === 'worker' ? WORKER : 'assets/[name]-[hash].js'),
        // Chromium then compiles the whole file during the download, instead of each function at its first call.
        postBanner: ({ name }) => (COMPILED_AHEAD.includes(name) ? '//# allFunctionsCalledOnLoad' : ''),
        // Few large files are faster than many small ones on slow connections.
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
