import { type AnyFeed, parseFeed } from 'feedsmith'
import { escapeHtml } from '../pages/escapeHtml'
import { decodeText } from '../saving/decodeText'
import { expandEntities } from '../saving/expandEntities'

/** Older feeds name their posts there once more, often by other addresses; all that it leaves out would be lost. */
const LIST_OF_POSTS = /<items>\s*<rdf:Seq[\s/>].*?<\/items>/is

/** A slip in one entry, or an end that is cut off, does not cost the others. */
export function parseUntidyFeed(text: string): AnyFeed | undefined {
  if (/^\s*\{/.test(text)) {
    return tryToParse(text)
  }
  const xml = decodeBase64Texts(expandEntities(text)).replace(LIST_OF_POSTS, '')
  return (
    tryToParse(xml) ??
    tryToParse(escapeBareBrackets(xml)) ??
    tryToParse(escapeBareBrackets(endAfterLastEntry(xml)))
  )
}

function tryToParse(text: string): AnyFeed | undefined {
  try {
    return parseFeed(text)
  } catch {
    return undefined
  }
}

/** Atom's texts may be in Base64: the older form says so, the newer means it by a type that is no text. */
function decodeBase64Texts(xml: string): string {
  return xml.replace(
    /<(title|tagline|subtitle|summary|content)(\s[^<>]*)>([\w+/=\s]+)<\/\1>/g,
    (whole, name: string, attributes: string, data: string) => {
      if (!/\smode=["']base64|\stype=["']application\/octet-stream/.test(attributes)) {
        return whole
      }
      const text = decodeText(Buffer.from(data, 'base64'))
      const type = /\stype=["'][^"']*html/.test(attributes) ? ' type="html"' : ''
      const isText = !/\stype=["'](image|audio|video)/.test(attributes) && !text.includes('\0')
      return isText ? `<${name}${type}>${escapeHtml(text)}</${name}>` : ''
    },
  )
}

const escapeBareBrackets = (xml: string): string =>
  xml.replace(/<!\[CDATA\[.*?(?:\]\]>|$)|<(?![!?]|\/?[a-z_][^<>]*>)/gis, (found) =>
    found === '<' ? '&lt;' : found,
  )

function endAfterLastEntry(xml: string): string {
  const last = [...xml.matchAll(/<\/(?:item|entry)>/g)].at(-1)
  const root = xml.match(/<(rss|feed|rdf:RDF)[\s>]/)?.[1]
  return last && root
    ? `${xml.slice(0, last.index)}${last[0]}${root === 'rss' ? '</channel>' : ''}</${root}>`
    : ''
}
