import { Parser } from 'htmlparser2'
import { uniq } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { decodeText } from './decodeText'
import type { FetchedFile } from './fetchFromWeb'
import { decode } from './shortenInnerLinks'

/** In bytes; and in letters, of which "Redirecting… Click here" has few. */
const LONGEST_PAGE = 20_000
const LONGEST_TEXT = 300
const LONGEST_PAUSE = 10

/** What sites call the frame that has more than a menu or a banner. */
const MAIN_FRAME = /main|content|text|body/i

/** In the header of an answer, or in the head of its page. */
function readRefresh(content = ''): string | undefined {
  const [, seconds, address] =
    /^\s*([\d.]+)\s*[;,]\s*url\s*=\s*['"]?(.+?)['"]?\s*$/i.exec(content) ?? []
  return Number(seconds) <= LONGEST_PAUSE ? address : undefined
}

/**
 * Where a page without a text of its own leads at once, as those that stand at the former addresses of blogs do, or
 * whose text it shows in a frame. Or where it only asks whether one wants to leave its site.
 */
export function findRefresh(file: FetchedFile): string | undefined {
  const { bytes, charset, contentType, url } = file
  if (bytes.length > LONGEST_PAGE || !/^$|html/.test(contentType)) {
    return undefined
  }
  let target = readRefresh(file.refresh)
  const frames: { name?: string; src?: string }[] = []
  let letters = 0
  let silent = 0
  let words = ''
  let code = ''
  let isScript = false
  let isUnlisted = false
  let isPost = false
  const links: string[] = []
  new Parser({
    onopentag(name, attributes) {
      silent += Number(SILENT.test(name))
      isScript = name === 'script' && !/json/.test(attributes['type'] ?? '')
      isPost ||= /^(article|time)$/.test(name) || attributes['property'] === 'og:title'
      isUnlisted ||= name === 'meta' && /noindex/i.test(attributes['content'] ?? '')
      if (name === 'frame' && /^(?!about:)./.test(attributes['src'] ?? '')) {
        frames.push(attributes)
      }
      if (name === 'meta' && /^refresh$/i.test(attributes['http-equiv'] ?? '')) {
        target ??= readRefresh(attributes['content'])
      }
      if (name === 'a' && attributes['href']) {
        links.push(attributes['href'])
      }
    },
    ontext(text) {
      letters += silent ? 0 : text.trim().length
      words += silent ? '' : text
      code += isScript ? text : ''
    },
    onclosetag(name) {
      isScript = false
      silent -= Number(SILENT.test(name))
    },
  }).end(decodeText(bytes, charset))
  target ??= (frames.length > 1 ? frames.find((it) => MAIN_FRAME.test(it.name ?? '')) : frames[0])
    ?.src
  const ways = /location|redirect/i.test(code) ? (code.match(ADDRESS) ?? []) : []
  const named = [decode(new URL(url).search), ...ways]
  target ??= findWayOut(links, [...named, isUnlisted && !isPost ? words : ''].join('\n'), url)
  const next = target && letters <= LONGEST_TEXT ? parseUrl(target, url) : undefined
  return next && /^https?:$/.test(next.protocol) && next.href !== url ? next.href : undefined
}

/** Scripts may also hold the whole page once more, with all its links, in a text of its own. */
const ADDRESS = /(?<!\\)(["'])https?:[^"'\\]*\1/g

/**
 * To the one other site that the page's own address names or a script goes to, or that its words name where search
 * engines are to pass it over. A short post may name another site, too.
 */
function findWayOut(links: string[], named: string, url: string): string | undefined {
  const { host } = new URL(url)
  const outside = uniq(links).filter(
    (it) => /^https?:/.test(it) && named.includes(it) && (parseUrl(it)?.host ?? host) !== host,
  )
  return outside.length === 1 ? outside[0] : undefined
}

const SILENT = /^(script|style|title|noframes)$/
