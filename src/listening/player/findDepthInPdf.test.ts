/*
 * Checks how a word that is heard turns into a depth from 0 to 1.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { findDepthInPdf } from '#/listening/player/findDepthInPdf'
import { globalState } from '#/store/state/globalState'

const MARKED =
  '<h2 data-qv-pages="0 4">Tide &amp; lamp</h2>\n<p data-qv-pages="0 0 10">See <a href="x">the</a> sea</p>'

// The heading has 11 letters, "&amp;" being one, and its end counts too: 11 letters in paragraph 1
// are place 12, where page four begins, so 3/4.
test.each([
  [MARKED, 0, 0, 0],
  [MARKED, 2, 0, 0.125],
  [MARKED, 4, 0, 0.25],
  [MARKED, 11, 1, 0.75],
  [MARKED, 16, 1, 0.875],
  [MARKED, 99, 1, 1],
  ['<p>An older text</p>', 4, 0, undefined],
])(
  'in "%s", the word after %s letters, in paragraph %s, is at depth %s',
  (content, textPos, paraIndex, depth) => {
    globalState.setState({
      transientDocumentsData: { doc: { content } },
    } as unknown as Parameters<typeof globalState.setState>[0])
    expect(findDepthInPdf({ id: 'doc' } as Document, { textPos, paraIndex })).toBe(depth)
  },
)
