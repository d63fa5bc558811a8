/*
 * Checks the header's HTML as text, by looking for fragments that must or must not occur. A sample
 * document and a plain view are varied case by case through one helper, which then calls the real
 * generator. The last tests call the SVG check and the metadata line directly.
 */
import { expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import {
  generateHeaderHtml,
  type HeaderInputs,
  isImageSrcSVG,
  Metadata,
} from '#/reading-page/headerHtml'
import type { DocForHtml } from '#/reading-page/pageInputs'

/**
 * Title and image carry characters that would break out of HTML if they were not escaped.
 * `faviconUrl` is left out, which makes the header draw a category icon.
 */
const doc: DocForHtml = {
  title: 'On <b> & "quotes"',
  author: 'Ada',
  timeToRead: '3 min',
  publishedDateFormatted: 'Unknown',
  isAISummary: false,
  nameOrDomain: 'a.example',
  category: Category.Article,
  image: 'https://a.example/"x',
}

/**
 * Null stands for a page without a document, while an empty object leaves the sample as it is.
 */
function header(
  changes: Partial<DocForHtml> | null = {},
  view: Partial<HeaderInputs['styleProps']> = {},
) {
  return generateHeaderHtml({
    styleProps: {
      isDigestView: false,
      isYoutubeVideo: false,
      isPDFDigestPreview: false,
      isEmailOriginalView: false,
      ...view,
    },
    doc: changes && { ...doc, ...changes },
    isSummaryContainerInitiallyExpanded: false,
    showSummary: true,
  })
}

test('what a document says about itself stays text', () => {
  expect(header()).toContain('>On &lt;b&gt; &amp; &quot;quotes&quot;</h1>')
  expect(header()).toContain('src="https://a.example/&quot;x"')
  // The favicon value would close its `src` attribute and open a script tag if its quote were not
  // escaped.
  expect(header({ summary: '<img src=x>', faviconUrl: '"><script>' })).not.toMatch(
    /<img src=x|<script/,
  )
})

// After the changes to document and view come the fragments that must occur, then those that must
// not. The closing quote in `document-header-domain"` matters: without it the fragment would also
// match the class of the favicon.
test.each([
  ['an article', {}, {}, ['document-header-domain"', 'transparent"'], ['display-none']],
  ['no image', { image: '' }, {}, ['class="hidden-image"', 'display-none'], []],
  ['a book', { category: 'epub' }, {}, ['epub-header-container', 'display-none'], ['domain"']],
  ['a PDF', { category: 'pdf' }, {}, ['<span></span>'], ['document-header-domain"']],
  ['a video', {}, { isYoutubeVideo: true }, ['padding-top: 16px;'], ['top-row', 'secondary-']],
  ['a digest', {}, { isDigestView: true }, ['size="3"'], ['transparent', 'toggle-icon', 'second']],
  ['no document yet', null, {}, ['document-header-title'], ['metadata-row', 'header-domain"']],
  ['an icon that is still unknown', { faviconUrl: null }, {}, ['id="favicon-image"'], []],
] as const)('the header of %s', (_name, changes, view, present, absent) => {
  const html = header(changes, view)
  for (const part of present) expect(html).toContain(part)
  for (const part of absent) expect(html).not.toContain(part)
})

// The comparison is literal: a capital ending or a query after it gives false, and a data URI
// counts by its beginning.
test.each([
  ['a/b.svg', true],
  ['a/b.SVG', false],
  ['a/b.svg?x=1', false],
  ['data:image/svg+xml;base64,PHN2Zy8+', true],
])('%s counts as a drawing: %s', (source, expected) => {
  expect(isImageSrcSVG(source)).toBe(expected)
})

test('without an author, the line under the title begins with no dot', () => {
  const html = Metadata({
    doc: { ...doc, author: '', timeToRead: '3 mins' },
    isDigestView: false,
    isEmailOriginalView: false,
    isSummaryContainerInitiallyExpanded: false,
    showSummary: false,
  })
  // With the tags removed only the visible text is left, so a separator before the time would show
  // up at the start.
  expect(html.replace(/<[^>]*>/g, '')).toMatch(/^3 mins/)
})
