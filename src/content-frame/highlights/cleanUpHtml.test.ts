/*
 * Pins down what cleaning leaves of HTML cut out of the page: the document's own markup, without
 * the highlight elements, handles, icons and attributes that the page added. The first table runs
 * whole snippets through the full cleaning, the second tries the removal of a single wrapper
 * element alone.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  cleanUpHtmlForHighlighting,
  removeSingleWrapperElementFromHtml,
} from '#/content-frame/highlights/cleanUpHtml'
import { makeResizeHandleHtml } from '#/content-frame/highlights/markup'
import { buildSettings } from '#/foundations/build/buildSettings'

beforeEach(() => {
  buildSettings.SERVER_BASE_URL = 'https://server.test'
})

/** As the page serialises it: the word joiners stand as characters. */
const handle = (edge: 'start' | 'end') => makeResizeHandleHtml(edge).replaceAll('&#8288;', '\u2060')
const icons =
  '<span aria-hidden="true" class="qv-highlight-icon-wrapper"><svg><rect width="1"></rect></svg></span>'

// The row about added attributes shows the order of steps: a class attribute left empty
// disappears, while one with a remaining name keeps its space, as in "wide ". The key with "$&"
// would bring the matched text into the address if it were put in by a replacement string instead
// of a function.
test.each([
  [
    'a highlight leaves its text',
    `<p>Hello <qv-highlight class="qv-highlight" data-highlight-id="1">${handle('start')}world${icons}${handle('end')}</qv-highlight></p>`,
    'Hello world',
  ],
  [
    'the spoken line of a transcript is like any other',
    'A <span data-qv-start="5" class="youtube-current-teleprompter">line</span>',
    'A <span data-qv-start="5">line</span>',
  ],
  ['two paragraphs stay two', '<p>one</p><p>two</p>', '<p>one</p><p>two</p>'],
  [
    'what the page added to tags goes, what the document wrote stays',
    '<div><a id="x" data-chunk-id="7" class="js_contentFocusIndicator_focusedTarget">a</a><img class="wide qv-image-highlight" data-highlight-id="1"><img class="qv-image-highlight"></div>',
    '<a data-chunk-id="7">a</a><img class="wide "><img>',
  ],
  [
    'text about markup is not markup',
    '<p>Write <b title="a > b">id</b> as id="main" or class=""</p>',
    'Write <b title="a > b">id</b> as id="main" or class=""',
  ],
  [
    "a book's picture is fetched from the server",
    '<b>x</b><img src="blob:1" data-qv-ek="k$&1" data-qv-filename="a b.png">',
    '<b>x</b><img src="https://server.test/ombrel/pcei/k$&1/a b.png" data-qv-ek="k$&1" data-qv-filename="a b.png">',
  ],
  ...['../../api', '%2e%2E/api', 'a?b', 'a#b', 'a\\b'].map((filename) => {
    const html = `<b>x</b><img src="a.png" data-qv-ek="k" data-qv-filename="${filename}">`
    // Input and expected output are the same string: a refused filename leaves the whole tag as it
    // was, its src included.
    return [`the document can't choose the address "${filename}"`, html, html]
  }),
])('%s', (_name, html, cleaned) => {
  expect(cleanUpHtmlForHighlighting(html!)).toBe(cleaned)
})

// The row with "pre" stays whole because the search for further tags of the wrapper's name goes by
// their beginning, and "<pre" begins with "<p". The last row keeps its outer spaces, since HTML
// that isn't unwrapped comes back untrimmed.
test.each([
  ['<p>one</p>', 'one'],
  ['<p>one <pre>two</pre></p>', '<p>one <pre>two</pre></p>'],
  ['<p>one</p> two', '<p>one</p> two'],
  [' <p>one</p><b>two</b> ', ' <p>one</p><b>two</b> '],
])('%s is unwrapped to %s', (html, content) => {
  expect(removeSingleWrapperElementFromHtml(html)).toBe(content)
})
