import { Parser } from 'htmlparser2'
import { decodeText } from './decodeText'
import type { FetchedFile } from './fetchFromWeb'

/** In bytes; and in letters, of which "Redirecting… Click here" has few. */
const LONGEST_PAGE = 20_000
const LONGEST_TEXT = 300
const LONGEST_PAUSE = 10

/** What sites call the frame that has more than a menu or a banner. */
const MAIN_FRAME = /main|content|text|body/i

/**
 * Where a page without a text of its own leads at once, as those that stand at the former addresses of blogs do, or
 * whose text it shows in a frame.
 */
export function findRefresh({ bytes, charset, contentType, url }: FetchedFile): string | undefined {
  if (bytes.length > LONGEST_PAGE || !/^$|html/.test(contentType)) {
    return undefined
  }
  let target: string | undefined
  const frames: { name?: string; src?: string }[] = []
  let letters = 0
  let silent = 0
  new Parser({
    onopentag(name, attributes) {
      silent += Number(SILENT.test(name))
      if (name === 'frame' && /^(?!about:)./.test(attributes['src'] ?? '')) {
        frames.push(attributes)
      }
      const { 'http-equiv': kind = '', content = '' } = attributes
      const [, seconds, address] =
        /^\s*([\d.]+)\s*[;,]\s*url\s*=\s*['"]?(.+?)['"]?\s*$/i.exec(content) ?? []
      if (name === 'meta' && /^refresh$/i.test(kind) && Number(seconds) <= LONGEST_PAUSE) {
        target ??= address
      }
    },
    ontext(text) {
      letters += silent ? 0 : text.trim().length
    },
    onclosetag(name) {
      silent -= Number(SILENT.test(name))
    },
  }).end(decodeText(bytes, charset))
  target ??= (frames.length > 1 ? frames.find((it) => MAIN_FRAME.test(it.name ?? '')) : frames[0])
    ?.src
  if (!target || letters > LONGEST_TEXT || !URL.canParse(target, url)) {
    return undefined
  }
  const next = new URL(target, url)
  return /^https?:$/.test(next.protocol) && next.href !== url ? next.href : undefined
}

const SILENT = /^(script|style|title|noframes)$/
