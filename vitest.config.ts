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
        // Each test has a server of its own; only its code is shared, which takes longer to load than the tests to run.
        { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'], isolate: false } },
      ],
    },
  }),
)
