/*
 * Feeds small pieces of HTML to qvSanitizeHtml and checks the string that comes back, so the
 * category and the two flags decide which rule set a case reaches. Most cases look for a fragment,
 * while books, original mails and transcripts are mostly compared whole, to show also what was
 * left out. Original mails are fitted to the window's width, which is read from a global at each
 * call. Their tests therefore set that global before they sanitise, and it is put back after each
 * test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'

// A width of 400 that stayed behind would narrow later mails; without innerWidth the limit is
// infinite and nothing has to shrink.
afterEach(() => vi.unstubAllGlobals())

// For the drawing, "0, 0, 24, 12" loses its commas and is split at spaces, which leaves 24 and 12
// as its size. The one in large units already has two usable lengths, 16 and 2ex, so its box of
// 512 is ignored.
test.each([
  ['a class that the page knows', '<p class="qv-ai foo">x</p>', '<p class="qv-ai">x</p>'],
  ['a class that it does not', '<div class="foo">x</div>', '<div>x</div>'],
  ['the look of an image', '<img src="a.png" style="width: 9px" width="9">', 'src="a.png"'],
  ['a link', '<a href="/x">x</a>', '<a href="/x" target="_blank" rel="noreferrer">x</a>'],
  [
    'a link into the text',
    '<a target="_blank" href="#n">x</a>',
    '<a href="#n" rel="noreferrer">x</a>',
  ],
  [
    'a video that would start by itself',
    '<embed src="https://www.youtube.com/embed/v?autoplay=1&start=9&playsinline=1">',
    '<embed src="https://www.youtube.com/embed/v?start=9">',
  ],
  ['a drawing', '<svg viewBox="0, 0, 24, 12"></svg>', 'width="24" height="12"'],
  [
    'a small drawing in large units',
    '<svg width="16" height="2ex" viewBox="0 0 512 512"></svg>',
    'width="16" height="2ex"',
  ],
  ['a drawing without a view box', '<svg></svg>', 'width="32" height="32"'],
  ['a fold, which could not be opened', '<details><p>x</p></details>', '<details open="open">'],
  ['an image in a data address', '<img src="data:image/png;base64,AA==">', 'src="data:image/png'],
])('an article with %s', (_name, html, expected) => {
  expect(qvSanitizeHtml(html, Category.Article)).toContain(expected)
})

// In the first row the style becomes "width: 100%; max-height: 300px;". Taking out the full width
// leaves the semicolon at the front, which is harmless in CSS.
test.each([
  ['height="300" style="width: 100%"', 'style="; max-height: 300px;"'],
  ['height="50%" width="50%"', 'class="allow-image-styles"'],
  ['style="color: red; height: 20px"', 'style="color: red; max-height: 20px"'],
  ['width="120"', 'width="120"'],
])("a newsletter's image with %s fits the page", (attributes, expected) => {
  const html = qvSanitizeHtml(`<img src="a" ${attributes}>`, Category.Email)
  expect(html).toContain(expected)
  // The space before "height=" matters: it finds the attribute but lets a max-height in the style
  // pass.
  expect(html).not.toMatch(/ height=|%/)
})

test('a book keeps its styles, but embeds no page of its own', () => {
  const html =
    '<style>#document-text-content p > b { content: "<" }</style><p class="x" id="y">x</p>' +
    '<embed src="data:text/html,x"><img src="data:image/png,x">'
  // The doubled backslash is one in the output. CSS reads \3c as "<", so the book's rule keeps its
  // meaning while no markup can start inside the style element.
  expect(qvSanitizeHtml(html, Category.EPUB)).toBe(
    '<style>.document-content p > b { content: "\\3c " }</style><p class="x" id="y">x</p>' +
      '<embed></embed><img src="data:image/png,x" referrerpolicy="no-referrer" />',
  )
})

// The limit is 400 - 20 = 380, so 640 shrinks to it, while 300px and 100% already fit and stay as
// they are.
test.each([
  ['style="width: 600px !important"', 'style="width: 100% !important"'],
  ['style="max-width: 300px"', 'style="max-width: 300px"'],
  ['width="640"', 'width="380"'],
  ['width="100%"', 'width="100%"'],
])('an original mail with a table of %s fits a window of 400 pixels', (attributes, expected) => {
  vi.stubGlobal('innerWidth', 400)
  const original = `<table ${attributes} class="c" bgcolor="red"></table>`
  // The start tag must be spelled exactly as one of those that splitMail searches for, or the
  // parsed text would be shown too.
  const html = `<p>parsed</p><script type="text/plain" class="qv-email-original">${original}</script>`
  expect(qvSanitizeHtml(html, Category.Email, true)).toBe(
    `<table ${expected} class="c" bgcolor="red"></table>`,
  )
})

// A body with nothing but a margin has no colours to keep, so its tag goes and its contents stay.
// The dark one becomes a div, with its own background after the bgcolor, where the later
// declaration wins.
test.each([
  ['a title', '<title>Mail</title><body style="margin: 0"><p>x</p></body>', /^<p>x<\/p>$/],
  [
    'a dark body',
    '<body bgcolor="#000" text="#fff" style="margin: 0; background:#111"><p>x</p></body>',
    /^<div .*style="background-color: #000; color: #fff; background:#111"><p>x<\/p><\/div>$/,
  ],
  [
    'a picture that is too wide',
    '<img width="600" height="375" style="width: 100%">',
    /style="width: 100%; height: auto; aspect-ratio: 600 \/ 375"/,
  ],
  ['a picture as high as it will be', '<img width="60" height="9" style="height: auto">', /auto"/],
])('an original mail with %s', (_name, html, expected) => {
  vi.stubGlobal('innerWidth', 400)
  expect(qvSanitizeHtml(html, Category.Email, true)).toMatch(expected)
})

// Each plain number must lie above 0 and below 40. In the row of 100% by 30 the percentage is
// passed over and 30 alone decides; 16 by 9 is small enough but names a form.
test.each([
  ['width="10" height="8"', true],
  ['width="16px"', true],
  // It counts who reads.
  ['width="1" height="1"', true],
  ['width="100%" height="30"', true],
  ['width="300" height="8"', false],
  ['width="0" height="0"', false],
  ['width="16" height="9"', false],
  ['', false],
  // Blogs can't measure drawings.
  ['width="1" height="1"', false, 'flow.svg'],
])('a picture with %s is a sign in its line: %s', (size, isIcon, src = 'x.png') => {
  // An article is needed here, since mail images take another path that sets no icon mark. The
  // mark's value is the height, which may be empty, so the test looks for its name.
  const image = qvSanitizeHtml(`<img src="${src}" ${size}>`, Category.Article)
  expect(image.includes('data-qv-icon')).toBe(isIcon)
})

test.each([
  ['dark', '(max-width: 0)'],
  ['light', '(min-width: 0)'],
])('a picture for %s pages is chosen by the paper that it gets here', (theme, media) => {
  const source = `<source media="(prefers-color-scheme: ${theme})" srcset="a.png" />`
  expect(qvSanitizeHtml(`<picture>${source}</picture>`, Category.Article)).toContain(
    `media="${media}"`,
  )
})

// The mail ends at the last closing script tag. Ending at the first would cut it off after "{}"
// and spill the soup into the parsed text a second time.
test('a mail whose own HTML holds a script stands once in its text, and its contents lead on in both views', () => {
  const original =
    '<script type="application/ld+json">{}</script><td id="soup">Soup</td><script>1</script>'
  const html = `<p id="soup">Soup</p><script type="text/plain" class="qv-email-original">${original}</script>`
  expect(qvSanitizeHtml(html, Category.Email)).toBe('<p id="soup">Soup</p>')
  expect(qvSanitizeHtml(html, Category.Email, true)).toBe('<td id="soup">Soup</td>')
})

test('a mail that has no original is shown as it was parsed', () => {
  expect(qvSanitizeHtml('<p bgcolor="red">x</p>', Category.Email, true)).toBe(
    '<p bgcolor="red">x</p>',
  )
})

test('the improved transcript of a video takes the place of the plain one', () => {
  const html = '<p>plain</p><script class="a qv-enhanced-youtube-transcript"><p>better</p></script>'
  // The third argument stays false because the original view is chosen before a transcript is
  // looked for.
  const show = (isImproved: boolean) => qvSanitizeHtml(html, Category.Video, false, isImproved)
  expect([show(true), show(false)]).toEqual(['<p>better</p>', '<p>plain</p>'])
})
