import { Parser } from 'htmlparser2'
import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import { closeEmptyElements } from '../saving/completePage'
import { tidyLine } from '../saving/tidyLine'

/** Without a type, as all through RSS, only the text itself tells whether it is HTML. */
export interface FeedText {
  value?: string
  type?: string
}

/** An end tag, or one of the elements that have none: "Vec<T>" and "a<b" are neither. */
const MARKUP = /<\/[a-z][\w:]*\s*>|<(?:br|hr|p|li)\s*\/?>|<[a-z]\w*\s+[\w-]+\s*=[^<>]*>/i

const isHtml = ({ value = '', type }: FeedText) => (type ? /html/i.test(type) : MARKUP.test(value))

function asText({ value = '', type }: FeedText): string {
  // Who writes no type still writes "&amp;" for "&".
  return type || !value.includes('&')
    ? value
    : (parseFragment(value.replaceAll('<', '&lt;')).textContent ?? '')
}

/** A title may well speak of "<br>" or "</div>"; it is markup where an element is whole. */
const WHOLE_ELEMENT = /<([a-z]\w*)[\s>].*<\/\1\s*>|<br\s*\/>|<[a-z]\w*\s+[\w-]+\s*=[^<>]*>/is

export function toLine(text: FeedText = {}): string {
  if (!(text.type ? isHtml(text) : WHOLE_ELEMENT.test(text.value ?? ''))) {
    return tidyLine(asText(text))
  }
  const content = parseFragment(
    text.value?.replace(
      /<(br|\/(?:p|div|li|h\d|figcaption|figure|t[dhr]|d[dt]|pre|blockquote|summary|caption))\b/gi,
      ' $&',
    ) ?? '',
  )
  for (const unseen of content.querySelectorAll('script, style')) {
    unseen.remove()
  }
  return tidyLine(content.textContent ?? '')
}

/** As XML writes it. HTML would take it for open, but for the few that never have an end. */
const EMPTY_ELEMENT =
  /<(?!(?:area|base|br|col|embed|hr|img|input|link|meta|param|source|track|wbr)[\s/])([\w:-]+)((?:\s+[\w:-]+\s*=\s*(?:"[^"]*"|'[^']*'))*)\s*\/>/gi

export function toHtml(text: FeedText = {}): string {
  if (isHtml(text)) {
    const { value = '', type = '' } = text
    return withoutAbyss(
      closeEmptyElements(/xhtml/i.test(type) ? value.replace(EMPTY_ELEMENT, '<$1$2></$1>') : value),
    )
  }
  return asText(text)
    .split(/\n\s*\n/)
    .filter((paragraph) => paragraph.trim())
    .map((paragraph) => `<p>${linkAddresses(paragraph.trim()).replace(/\r?\n/g, '<br>')}</p>`)
    .join('\n')
}

/** What ends the sentence is no part of the address, nor are Chinese, Japanese or Korean words; brackets may be. */
const ADDRESS =
  /(https?:\/\/(?:\([^\s<>"()]*\)|[^\s<>"()\u3000-\ud7ff\uff00-\uffef])*(?:\([^\s<>"()]*\)|[a-zà-žα-ωа-я\d/=&#%+~_$@-]))/i

const linkAddresses = (text: string): string =>
  text
    .split(ADDRESS)
    .map(escapeHtml)
    .map((part, index) => (index % 2 ? `<a href="${part}">${part}</a>` : part))
    .join('')

/** Browsers nest no deeper, and programs need minutes for elements that do. */
const DEEPEST = 500

/** Of a text with elements nested without end, only what can't hold others of its kind stays. */
function withoutAbyss(html: string): string {
  let depth = 0
  let isAbyss = false
  const parser = new Parser({
    onopentagname() {
      depth += 1
      if (depth > DEEPEST) {
        isAbyss = true
        parser.pause()
      }
    },
    onclosetag() {
      depth -= 1
    },
  })
  parser.end(html)
  return isAbyss ? html.replace(/<(?!\/?(?:p|br|img)[\s/>])[^>]*(?:>|$)/gi, ' ') : html
}
