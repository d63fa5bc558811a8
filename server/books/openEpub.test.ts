import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { openEpub } from './openEpub'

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
