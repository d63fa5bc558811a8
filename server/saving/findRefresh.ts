import { Parser } from 'htmlparser2'
import { decodeText } from './decodeText'
import type { FetchedFile } from './fetchFromWeb'

/** In bytes; and in letters, of which "Redirecting… Click here" has few. */
const LONGEST_PAGE = 20_000
const LONGEST_TEXT = 300
const LONGEST_PAUSE = 10

/** Where a page without a text of its own leads at once, as those that stand at the former addresses of blogs do. */
export function findRefresh({ bytes, charset, contentType, url }: FetchedFile): string | undefined {
  if (bytes.length > LONGEST_PAGE || !/^$|html/.test(contentType)) {
    return undefined
  }
  let target: string | undefined
  let letters = 0
  let silent = 0
  new Parser({
    onopentag(name, { 'http-equiv': kind = '', content = '' }) {
      silent += Number(SILENT.test(name))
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
  if (!target || letters > LONGEST_TEXT || !URL.canParse(target, url)) {
    return undefined
  }
  const next = new URL(target, url)
  return /^https?:$/.test(next.protocol) && next.href !== url ? next.href : undefined
}

const SILENT = /^(script|style|title)$/
