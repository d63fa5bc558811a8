import { getMimeType } from 'hono/utils/mime'
import { escapeHtml } from '../pages/escapeHtml'
import type { BookArchive } from './BookArchive'
import { parseXhtml, textOf, withoutPrefixes } from './markup'

/** Of a drawing in the text the apps keep only paths and pictures. */
export const OTHER_SHAPES = /<(?:rect|circle|ellipse|line|polyline|polygon|text|use|g)[\s/>]/

const NAMESPACES = {
  xmlns: 'http://www.w3.org/2000/svg',
  'xmlns:xlink': 'http://www.w3.org/1999/xlink',
}

const toDataAddress = (type: string, content: Uint8Array | string) =>
  `data:${type};base64,${Buffer.from(content).toString('base64')}`

/** Makes pictures of the drawings in a chapter: a picture shows whole, and runs no script. */
export function replaceDrawings(xhtml: string, complete: (svg: string) => string): string {
  const source = withoutPrefixes(xhtml)
  let result = ''
  let start = 0
  let depth = 0
  for (const { 0: tag, index } of source.matchAll(/<\/?svg(?:\s[^<>]*)?(?<!\/)>/g)) {
    if (!tag.startsWith('</')) {
      if (depth++ === 0) {
        result += source.slice(start, index)
        start = index
      }
    } else if (depth > 0 && --depth === 0) {
      const svg = source.slice(start, index + tag.length)
      result += OTHER_SHAPES.test(svg) ? toPicture(complete(svg)) : svg
      start = index + tag.length
    }
  }
  return result + source.slice(start)
}

export function toPicture(svg: string): string {
  const opening = svg.slice(0, svg.indexOf('>'))
  // A file of its own must declare what the chapter declared for it.
  const prefixes = [...svg.matchAll(/\s(?!xml)([\w-]+):[\w-]+\s*=/g)].map(([, name]) => name)
  const others = Object.fromEntries(prefixes.map((name) => [`xmlns:${name}`, `urn:${name}`]))
  const missing = Object.entries({ ...others, ...NAMESPACES })
    .filter(([name]) => !opening.includes(`${name}=`))
    .map(([name, address]) => ` ${name}="${address}"`)
  const file = svg
    .replace('<svg', `<svg${missing.join('')}`)
    .replace(/&(?!lt;|gt;|amp;)\w+;/g, (name) => escapeHtml(textOf(parseXhtml(name))))
  const id = opening.match(/\sid="[^"]*"/)?.[0] ?? ''
  return `<img${id} src="${toDataAddress('image/svg+xml', file)}"/>`
}

/** Shown as a picture, a drawing loads no other file. */
export function embedPictures(svg: string, filename: string, archive: BookArchive): string {
  const embedded = new Set<string>()
  return svg.replace(
    /(<(?:\w+:)?image\s[^<>]*?href\s*=\s*)(?:"([^"]*)"|'([^']*)')/g,
    (whole, start: string, one?: string, other?: string) => {
      const path = archive.find(one ?? other ?? '', filename)
      const type = path && getMimeType(path.toLowerCase())
      if (!path || !type || embedded.has(path)) {
        return whole
      }
      // Once, or a few lines could grow to any size.
      embedded.add(path)
      return `${start}"${toDataAddress(type, archive.bytesOf(path))}"`
    },
  )
}
