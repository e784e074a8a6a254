import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'))

const WORKER = 'sw.js'

/** Tells the service worker which files the app has. */
const workersFiles: Plugin = {
  name: 'workers-files',
  apply: 'build',
  generateBundle(_, bundle) {
    const files = Object.keys(bundle).filter((file) => file.startsWith('assets/')).sort()
    const worker = bundle[WORKER]
    if (worker?.type === 'chunk') worker.code = `const FILES = ${JSON.stringify(files)}\n${worker.code}`
  },
}

export default defineConfig({
  plugins: [
    workersFiles,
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
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      input: { index: 'index.html', worker: 'src/host/worker.ts' },
      output: { entryFileNames: ({ name }) => (name === 'worker' ? WORKER : 'assets/[name]-[hash].js') },
    },
  },
})
