import { fileURLToPath } from 'node:url'
import { configDefaults, defineConfig } from 'vitest/config'

/** Only a process can change its time zone, or count its work without that of other tests. */
const inOwnProcess = [
  'src/filters-compiler/convertQueryToDatabaseQuery.test.ts',
  'src/foundations/text/dates.test.ts',
  'src/library/feeds/isValidRssUrl.test.ts',
  'src/search/extractTextContent.test.ts',
]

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
    restoreMocks: true,
    setupFiles: ['tests/patience.ts'],
    // Packages made for the app's bundler don't load in Node as they are.
    server: { deps: { inline: [/react-native/, /@react-navigation/] } },
    // Hundreds of small files each, which every test of a screen would load one by one.
    deps: { optimizer: { client: { enabled: true, include: ['lodash-es', 'date-fns'] } } },
    // Several suites may share the machine.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          // They start faster than processes do.
          pool: 'threads',
          include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'scripts/**/*.test.mjs'],
          exclude: [...configDefaults.exclude, ...inOwnProcess],
        },
      },
      { extends: true, test: { name: 'process', include: inOwnProcess } },
    ],
  },
})
