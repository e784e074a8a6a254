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
            file(/src\/(shared|kit|business\/(list|table))\//, 'lists'),
            file(/src\/(host|fields|business)\//, 'forms'),
            file(/src\/(\w+)\//),
          ],
        },
      },
    },
  },
})
