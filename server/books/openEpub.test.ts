/*
 * Checks how books are opened, with tiny ones that are zipped in memory: a container names the
 * package file, and that lists a single chapter. Each test bends something that real books get
 * wrong, such as prefixes, file names or the encoding, and compares what comes out. The last table
 * opens no book and only counts the nodes of HTML fragments.
 */
import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { countTopLevelNodes } from './importEpub'
import { bodyOf, openEpub } from './openEpub'

// In "50% off.xhtml" the sign starts no valid escape, and decodeURIComponent throws on such a
// name, so it must also be found as it stands.
test('a book opens whose elements carry prefixes and whose names hold a bare "%"', () => {
  const book = openEpub(
    zipSync({
      'META-INF/container.xml': strToU8(
        '<o:container xmlns:o="urn:container"><o:rootfiles><o:rootfile full-path="book.opf"/></o:rootfiles></o:container>',
      ),
      'book.opf': strToU8(`<opf:package xmlns:opf="http://www.idpf.org/2007/opf">
<opf:metadata xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>Half price</dc:title></opf:metadata>
<opf:manifest><opf:item id="a" href="50% off.xhtml" media-type="application/xhtml+xml"/></opf:manifest>
<opf:spine><opf:itemref idref="a"/></opf:spine></opf:package>`),
      '50% off.xhtml': strToU8('<html><body><p>Text</p></body></html>'),
    }),
  )
  expect(book).toMatchObject({ title: 'Half price', spine: ['a'] })
  expect(book.files.map(({ filename }) => filename)).toEqual(['50% off.xhtml'])
})

// The title holds "/>" between quotes, where a plain search for that sign would cut the tag short.
// A br has no closing tag in HTML and stays as it is.
test('empty elements of a chapter are closed, as HTML wants it', () => {
  const { files } = openEpub(
    zipSync({
      'META-INF/container.xml': strToU8('<container><rootfile full-path="book.opf"/></container>'),
      'book.opf': strToU8(`<package><spine><itemref idref="a"/></spine>
<manifest><item id="a" href="a.xhtml" media-type="application/xhtml+xml"/></manifest></package>`),
      'a.xhtml': strToU8('<body><a id="7" title="a/>b"/><div/><p>One<br/>two</p></body>'),
    }),
  )
  expect(bodyOf(files[0]!.bytes)).toBe('<a id="7" title="a/>b"></a><div></div><p>One<br/>two</p>')
})

const utf16 = (text: string) => Buffer.from(text, 'utf16le')

// The first two start with a byte order mark, in either byte order, and the third has none. Read
// by its label, the last would give "CafÃ©".
test.each<[string, (text: string) => Buffer]>([
  ['UTF-16', (text) => utf16(`\ufeff${text}`)],
  ['UTF-16', (text) => utf16(`\ufeff${text}`).swap16()],
  ['UTF-16LE', utf16],
  ['ISO-8859-1', (text) => Buffer.from(text, 'latin1')],
  // It names an encoding that it is no longer in.
  ['ISO-8859-1', (text) => Buffer.from(text)],
])('a book that says it is in %s is kept in UTF-8 (%#)', (encoding, encode) => {
  const file = (text: string) => encode(`<?xml version="1.0" encoding="${encoding}"?>${text}`)
  const book = openEpub(
    zipSync({
      'META-INF/container.xml': file('<container><rootfile full-path="book.opf"/></container>'),
      'book.opf': file(`<package><metadata><title>Café</title></metadata>
<manifest><item id="a" href="a.xhtml" media-type="application/xhtml+xml"/></manifest>
<spine><itemref idref="a"/></spine></package>`),
      'a.xhtml': file('<html><body><p>Déjà vu</p></body></html>'),
    }),
  )
  expect(book.title).toBe('Café')
  expect(bodyOf(book.files[0]!.bytes)).toBe('<p>Déjà vu</p>')
})

// HTML moves stray content of a table in front of it, where text joins the text before: "Before"
// and "stray" become one node, and the table is the second.
test.each([
  ['<p>One &amp; two</p>\nThree &amp; four', 2],
  ['<table>Stray<tr><td>Cell</td></tr></table>', 2],
  ['Before<table>stray<tr><td>Cell</td></tr></table>', 2],
  ['<table><tr><p>Stray</p><td>Cell</td></tr></table>', 2],
  ['<svg><p>Drawn</p></svg>', 2],
  ['<a href="#a">One<a href="#b">two</a></a>', 2],
])('the chapter %j has as many nodes as in a browser', (body, count) => {
  expect(countTopLevelNodes(body)).toBe(count)
})
