/*
 * Checks the guard on the page's bundle with hand-made import lists in the shape of esbuild's
 * metafile, so nothing is bundled.
 */
import { expect, test } from 'vitest'
import { checkPageInputs } from './buildParts.mjs'

/**
 * inputs('a.ts', 'b.ts') gives { 'a.ts': { imports: [{ path: 'b.ts' }] } }.
 */
const inputs = (importer, ...paths) => ({
  [importer]: { imports: paths.map((path) => ({ path })) },
})

test('the page script may share pure modules, and is told which import brings in the app', () => {
  expect(() =>
    checkPageInputs(
      inputs(
        'src/content-frame/main.ts',
        'src/ui/themes/themes.ts',
        'src/foundations/text/text.ts',
      ),
    ),
  ).not.toThrow()
  // The $ that ends the pattern proves that the import of zustand isn't reported as well.
  expect(() =>
    checkPageInputs({
      ...inputs('src/foundations/text/text.ts', 'src/store/state/globalState.ts'),
      // What lies behind the wrong import is no news.
      ...inputs('src/store/state/globalState.ts', 'node_modules/zustand/index.js'),
    }),
  ).toThrow(/but:\n {2}src\/foundations\/text\/text.ts imports src\/store\/state\/globalState.ts$/)
})
