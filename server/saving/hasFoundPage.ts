import { intersection, trimEnd } from 'lodash-es'
import { identifyPage } from '../../src/foundations/text/identifyPage'
import { decode } from './shortenInnerLinks'

/** Where a site leads whoever it doesn't let in yet, or who asks for what is gone. */
const INSTEAD =
  /(^|[./])(404|accounts?|auth(orize|wall)?|captcha|(gdpr-)?consent|errors?|idp|(wp-)?log[-_]?in|(page[-_])?not[-_]?found|sign[-_]?in|sso)([./]|$)/i

/** Without the ending of a file. */
const NAME = /[\p{L}\p{M}\d]+([-_ ][\p{L}\p{M}\d]+)*/u
/** Counted and shortened links have codes, which hold no two words, no year and no foreign letters. */
const WORDS = /(^|[-_ ])[A-Za-z][a-z]*[-_ ](\d+[-_ ])*[A-Za-z][a-z]+([-_ ]|$)|\P{ASCII}/u
const YEAR = /\/(19|20)\d\d\//
/** What is gone gives way to a list or a notice, and hardly to a text. */
const HEADLINE = /([\p{L}\p{M}\d]+[-_]){2,}[\p{L}\p{M}\d]+[^/]*\/?$/u
/** As old archives number their pages. */
const NUMBERED = /\/([\w.]*\?\w+=)?\d+(\.\w+)?$/

/** A link that was typed may lack the slash, and others name the file that the site shows there. */
const NEEDLESS_END = /\/+((index|home|default)(\.\w+)?)?$/i

function isShownInstead(address: string): boolean {
  const { host, pathname } = new URL(address)
  return pathname === '/' || INSTEAD.test(host + pathname)
}

/** As in "/news". */
const isSection = (address: string): boolean => !/[-_\d]/.test(new URL(address).pathname)

/** Whether a link has led to the page that it stands for, and not to what its site shows in place of that. */
export function hasFoundPage(link: string, address: string): boolean {
  const [from, to] = [new URL(link), new URL(address)]
  const path = decode(from.pathname)
  const lastPart = trimEnd(path, '/').split(/[/~]/).at(-1)!
  const name = NAME.exec(lastPart)?.[0] ?? ''
  // Some counters hold the whole address.
  const isNamed = !/https?:/.test(path) && (WORDS.test(name) || YEAR.test(path))
  if (from.pathname.replace(NEEDLESS_END, '') === to.pathname.replace(NEEDLESS_END, '')) {
    return isNamed || findQuery(link) === findQuery(address)
  }
  // What else a site leads to on its own may be anything.
  if (from.host === to.host || isShownInstead(address)) {
    return false
  }
  const found = decode(to.pathname)
  if (isNamed) {
    return found.toLowerCase().includes(name.toLowerCase()) || HEADLINE.test(found)
  }
  return !isSection(address) || !NUMBERED.test(from.pathname + from.search)
}

/** Whether a site has led to another page than the one that was saved, as to its front page with today's stories. */
export function isInPlaceOf(
  link: string,
  { address, title }: { address: string; title: string },
  savedTitle: string,
): boolean {
  if (identifyPage(link) === identifyPage(address) || hasFoundPage(link, address)) {
    return false
  }
  return isShownInstead(address) || (isSection(address) && !isSameHeadline(title, savedTitle))
}

/** Next week's menu may name its week. */
function isSameHeadline(now: string, before: string): boolean {
  const [words, earlier] = [now, before].map((it) => it.toLowerCase().match(/\p{L}{4,}/gu))
  return !earlier || intersection(words, earlier).length > 0
}

const findQuery = (address: string) => /[?#].*/.exec(identifyPage(address))?.[0]
