import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Large files go first, as they take longest; the tour takes longer than its size tells. */
class TourFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isTour = ({ moduleId }: TestSpecification) => Number(moduleId.includes('/tour/'))
    return (await super.sort(files)).sort((a, b) => isTour(b) - isTour(a))
  }
}

export default defineConfig({
  root: fileURLToPath(new URL('..', import.meta.url)),
  resolve: {
    alias: { '#': fileURLToPath(new URL('../src', import.meta.url)) },
    extensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.mjs', '.js', '.json'],
  },
  define: { __DEV__: 'true' },
  test: {
    dir: 'tests',
    include: ['**/*.test.ts'],
    // Several suites may share the machine: a slow one is no failure, and each wait has an end of its own.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 20_000 } },
    maxWorkers: 6,
    // The files share what they load, such as the server's code, but neither servers nor browsers.
    isolate: false,
    setupFiles: ['tests/closeAll.ts'],
    sequence: { sequencer: TourFirst },
  },
})
