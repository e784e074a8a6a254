import { mergeConfig } from 'vite'
import { defineConfig } from 'vitest/config'
import vite from './vite.config.ts'

export default mergeConfig(
  vite,
  defineConfig({
    test: {
      environment: 'node',
      testTimeout: 20_000,
      projects: [
        { extends: true, test: { name: 'app', include: ['src/**/*.test.ts'] } },
        // Server tests share the loaded modules, because loading takes longer than the tests. Each test has a server of
        // its own.
        { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'], isolate: false } },
      ],
    },
  }),
)
