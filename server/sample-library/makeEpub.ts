/*
 * Builds an EPUB in memory from a sample book and returns the zipped bytes. The chapters are
 * rendered first, because rendering them also collects the names of the pictures they show. The
 * package document then lists chapters and pictures, and the same two collections decide which
 * files are added, so that the list and the archive agree.
 */
import { strToU8, type Zippable, zipSync } from 'fflate'
import { escapeHtml } from '../pages/escapeHtml'
import { paintPicture } from '../pictures/paintPicture'
import { renderMarkup } from './markup'
import type { SampleBook } from './texts/books'

/**
 * `.opening` belongs to the class that `makeEpub` gives to one paragraph of each chapter. `p + p`
 * indents only a paragraph that directly follows another, not one after a heading or a figure.
 */
const styles = `
body { font-family: Georgia, serif; line-height: 1.55; }
#document-text-content h1 { text-align: center; letter-spacing: 0.04em; }
p + p { text-indent: 1.4em; margin-top: 0; }
.opening::first-letter { font-size: 2.6em; float: left; line-height: 0.9; padding-right: 0.08em; }
figure { margin: 1.5em 0; text-align: center; }
figcaption { font-size: 0.85em; font-style: italic; }
`

/** A real book file, with a style sheet, pictures and a cover. */
export async function makeEpub(book: SampleBook): Promise<Uint8Array> {
  // Starting with the cover gets it into the book even when no chapter shows it. Being a set, it
  // keeps a picture that several chapters use from being listed twice.
  const pictures = new Set<string>([book.picture])
  const chapters = book.chapters.map(({ title, text }, index) => {
    // With a string as its pattern, `replace` changes the first match only, so one paragraph per
    // chapter becomes the opening.
    const body = renderMarkup(text)
      .replace('<p>', '<p class="opening">')
      .replace(/<img src="\/pictures\/([\w-]+)\.png">/g, (_, name: string) => {
        pictures.add(name)
        // The markup's `<img>` has no closing slash, which XHTML does not accept. The path climbs
        // one level because chapters lie in `text/` beside `images/`.
        return `<img src="../images/${name}.png" alt="" />`
      })
    return { title, path: `text/chapter-${index + 1}.xhtml`, id: `chapter-${index + 1}`, body }
  })

  // An empty `properties` yields an empty string from `&&`, which leaves the attribute out. The
  // ids have to differ within the manifest, so a picture must not be called "nav", "style" or like
  // a chapter.
  const item = (id: string, href: string, type: string, properties = '') =>
    `<item id="${id}" href="${href}" media-type="${type}"${properties && ` properties="${properties}"`}/>`
  // The entries are written in the order of these keys, so new files belong after `mimetype`.
  const files: Zippable = {
    // Readers look for this text at a fixed place, so it comes first and is not packed.
    mimetype: [strToU8('application/epub+zip'), { level: 0 }],
    'META-INF/container.xml': strToU8(
      '<?xml version="1.0"?><container version="1.0" xmlns="urn:oasis:names:tc:opendocument:xmlns:container"><rootfiles><rootfile full-path="OEBPS/book.opf" media-type="application/oebps-package+xml"/></rootfiles></container>',
    ),
    'OEBPS/book.opf': strToU8(`<?xml version="1.0" encoding="UTF-8"?>
<package xmlns="http://www.idpf.org/2007/opf" version="3.0" unique-identifier="id">
<metadata xmlns:dc="http://purl.org/dc/elements/1.1/">
<dc:identifier id="id">sample:${escapeHtml(book.title)}</dc:identifier>
<dc:title>${escapeHtml(book.title)}</dc:title>
<dc:creator>${escapeHtml(book.author)}</dc:creator>
<dc:language>${book.language}</dc:language>
<dc:date>${book.published}</dc:date>
<dc:description>${escapeHtml(book.summary)}</dc:description>
</metadata>
<manifest>
${item('nav', 'nav.xhtml', 'application/xhtml+xml', 'nav')}
${item('style', 'style.css', 'text/css')}
${chapters.map(({ id, path }) => item(id, path, 'application/xhtml+xml')).join('\n')}
${[...pictures]
  .map((name) =>
    item(name, `images/${name}.png`, 'image/png', name === book.picture ? 'cover-image' : ''),
  )
  .join('\n')}
</manifest>
<spine>${chapters.map(({ id }) => `<itemref idref="${id}"/>`).join('')}</spine>
</package>`),
    'OEBPS/nav.xhtml': xhtml(
      'Contents',
      `<nav><ol>${chapters.map(({ title, path }) => `<li><a href="${path}">${escapeHtml(title)}</a></li>`).join('')}</ol></nav>`,
    ),
    'OEBPS/style.css': strToU8(styles),
  }
  // The paths in the manifest are relative to `book.opf`, hence the `OEBPS/` in front of them
  // here.
  for (const { path, title, body } of chapters) {
    files[`OEBPS/${path}`] = xhtml(title, `\n<h1>${escapeHtml(title)}</h1>\n${body}\n`)
  }
  // PNG data is compressed already, so it is stored at level 0 instead of being packed a second
  // time.
  for (const name of pictures) {
    files[`OEBPS/images/${name}.png`] = [(await paintPicture(name))!, { level: 0 }]
  }
  return zipSync(files)
}

/**
 * Escapes the title but inserts `body` as it is, so callers have to pass well-formed markup with
 * its text escaped.
 */
function xhtml(title: string, body: string): Uint8Array {
  return strToU8(`<?xml version="1.0" encoding="UTF-8"?>
<html xmlns="http://www.w3.org/1999/xhtml">
<head><title>${escapeHtml(title)}</title><link rel="stylesheet" href="../style.css"/></head>
<body>${body}</body>
</html>`)
}
