import { zipSync } from 'fflate'
import { getMimeType } from 'hono/utils/mime'

export interface TestBook {
  title?: string
  /** By path; each is listed in the manifest with its path as its id. */
  files: Record<string, string | Uint8Array>
  /** By default the ".xhtml" files. */
  spine?: string[]
  metadata?: string
  /** Changes the files of the archive before they are packed. */
  spoil?: (archive: Record<string, string | Uint8Array>) => void
}

export const chapter = (body: string, { head = '', attributes = '' } = {}): string =>
  `<html xmlns="http://www.w3.org/1999/xhtml"><head><title/>${head}</head><body${attributes}>${body}</body></html>`

export const linkTo = (sheet: string, rel = 'stylesheet'): string =>
  `<link rel="${rel}" href="${sheet}"/>`

/** A book with just the faults that a test gives it. */
export function packBook({ title = 'A book', files, metadata = '', ...book }: TestBook): Buffer {
  const paths = Object.keys(files)
  const spine = book.spine ?? paths.filter((path) => /(?<!^nav)\.xhtml$/.test(path))
  const items = paths.map(
    (path) =>
      `<item id="${path}" href="${encodeURI(path)}" media-type="${getMimeType(path)}"${path === 'nav.xhtml' ? ' properties="nav"' : ''}/>`,
  )
  const archive = {
    'META-INF/container.xml': '<container><rootfile full-path="book.opf"/></container>',
    'book.opf': `<package><metadata><dc:title>${title}</dc:title>${metadata}</metadata>
<manifest>${items.join('')}</manifest>
<spine>${spine.map((id) => `<itemref idref="${id}"/>`).join('')}</spine></package>`,
    ...files,
  }
  book.spoil?.(archive)
  const entries = Object.entries(archive).map(([path, content]) => [path, Buffer.from(content)])
  return Buffer.from(zipSync(Object.fromEntries(entries)))
}
