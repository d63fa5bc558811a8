import { memoize } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { measureText } from './measureText'
import { beginsAsSite, leadsAround } from './partsOfSite'

const NAME = '(p|pg|start|[a-z]*(page|pagina|seite|slide)[a-z]*)'
/** What an address has more for each page of a text, or for all of them in one. */
const PAGE = new RegExp(
  String.raw`(([/_,-]${NAME}[/_,-]?|[?&]${NAME}=(0,)?|/|(?<=\d{3})(?<!\D(19|20)\d\d)[_-])(\d{1,3}|all)|/komplettansicht|[?&]showall=1)$`,
  'i',
)
/** "/the-ice-core/3" stands beside "/the-ice-core/2", but "/posts/13" is another text than "/posts/12". */
const STORY = /\/[^/]*\p{L}[^/]*[-_][^/]*[-_][^/]*$/u
/** The few words of each story in a list, or the links between a text and those to its pages. */
const FEW_WORDS = 600

/**
 * A long text may stand in several pages. Without the links to the others it ends in its midst as if it were whole.
 * Those below a list of stories or results lead to more of them.
 */
export function markOwnPages(body: Element, url: URL): void {
  const own = shorten(url)
  const first = own.replace(PAGE, '')
  const read = (link: Element) => {
    const target = parseUrl(link.getAttribute('href')!, url)
    return target ? shorten(target) : own
  }
  // Where the address says that it is one of its pages, or is a story's with a number.
  const isOneOfPages = /\p{L}/u.test(own.slice(first.length)) || STORY.test(first)
  const leadsToPage = (link: Element) => {
    const address = read(link)
    const start = address.replace(PAGE, '')
    return address !== own && (start === own || (isOneOfPages && start === first))
  }
  const links = [...body.querySelectorAll('a[href]:not([href*="#"])')].filter(leadsToPage)
  if (url.pathname !== '/' && links.length > 0) {
    const teasers = [...body.querySelectorAll('a:has(h2, h3, h4), :is(h2, h3, h4) a[href]')].filter(
      (it) => leadsAround(it, url.hostname) && read(it) !== own,
    )
    for (const link of links.filter(findEnds(body, teasers))) {
      link.setAttribute('data-own-page', '')
      const bar = link.parentElement!.closest('[aria-labelledby]:is(nav, [role="navigation"])')
      // "Pagination", for those who can't see what it is.
      bar?.querySelector(`[id="${bar.getAttribute('aria-labelledby')}"]`)?.remove()
    }
  }
}

const shorten = ({ host, pathname, search }: URL): string =>
  host.replace(/^www\./, '') +
  pathname.replace(/\.(aspx?|html?|php)$/i, '').replace(/\/$/, '') +
  search.replaceAll('%2C', ',')

/** Whether a text stands before a link, or a picture, and no list. */
function findEnds(body: Element, teasers: Element[]): (link: Element) => boolean {
  const sizes = measureText(body)
  const isList = memoize((part: Element) => {
    const own = beginsAsSite(part) ? [] : teasers.filter((it) => part.contains(it))
    return (
      own.length > 0 &&
      (sizes.get(part)!.prose < own.length * FEW_WORDS ||
        part.textContent!.trim().startsWith(own[0]!.textContent!.trim()))
    )
  })
  const isText = memoize(
    (part: Element) =>
      sizes.get(part)!.prose > 0 || part.matches('img') || part.querySelector('img:not(a img)'),
  )
  return (link) => {
    let linked = 0
    for (let box = link; box !== body; box = box.parentElement!) {
      for (let part = box.previousElementSibling; part; part = part.previousElementSibling) {
        linked += isText(part) ? 0 : sizes.get(part)!.linked
        if (isList(part) || isText(part) || linked > FEW_WORDS) {
          return !isList(part) && linked <= FEW_WORDS
        }
      }
    }
    return false
  }
}
