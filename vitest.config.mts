import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: {
    alias: [
      { find: /^#\//, replacement: fileURLToPath(new URL('./src/', import.meta.url)) },
      { find: /^react-native$/, replacement: 'react-native-web' },
    ],
    mainFields: ['module', 'main'],
    // A capability's Node form, where it has one, stands in for the browser's.
    extensions: [
      '.node.ts',
      '.web.tsx',
      '.web.ts',
      '.tsx',
      '.ts',
      '.mjs',
      '.web.js',
      '.js',
      '.json',
    ],
  },
  define: { __DEV__: 'true' },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'scripts/**/*.test.mjs'],
    restoreMocks: true,
    setupFiles: ['tests/patience.ts'],
    // Packages made for the app's bundler don't load in Node as they are.
    server: { deps: { inline: [/react-native/, /@react-navigation/] } },
    // Several suites may share the machine.
    testTimeout: 120_000,
    hookTimeout: 120_000,
  },
})
