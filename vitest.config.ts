import { mergeConfig } from 'vite'
import { defineConfig } from 'vitest/config'
import vite from './vite.config.ts'

// Since version 25, Node has a `localStorage` of its own, which would hide that of the test environment.
const hasStorage = Number(process.versions.node.split('.')[0]) >= 25

export default mergeConfig(
  vite,
  defineConfig({
    test: {
      environment: 'node',
      testTimeout: 20_000,
      execArgv: hasStorage ? ['--no-webstorage'] : [],
      setupFiles: './tests/clock.ts',
      projects: [
        { extends: true, test: { name: 'app', include: ['src/**/*.test.ts'] } },
        // Server tests share the loaded modules, because loading takes longer than the tests. Each test has a server of
        // its own.
        { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'], isolate: false } },
      ],
    },
  }),
)
