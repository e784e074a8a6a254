import { mergeConfig } from 'vite'
import { defineConfig } from 'vitest/config'
import vite from './vite.config.ts'

export default mergeConfig(vite, defineConfig({
  test: { include: ['{src,server}/**/*.test.ts'], environment: 'node', testTimeout: 20_000 },
}))
