import { SITE_PREFIX } from './partsOfSite'

/** Of links that are whole, also one to a note in the same text. The page may have been asked for with a word on who did. */
export function shortenInnerLinks(article: Element, url: string): void {
  const page = new URL(url).href.split('#')[0]!
  const starts = [`${page}#`, `${page.split('?')[0]}#`]
  const targets = new Set(
    [...article.querySelectorAll('[id], a[name]')].flatMap((element) => [
      element.id,
      element.getAttribute('name'),
    ]),
  )
  for (const link of article.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!
    const start = starts.find((it) => href.startsWith(it)) ?? href
    const fragment = href.slice(start.length)
    const id = [fragment, decode(fragment), SITE_PREFIX + fragment].find((it) => targets.has(it))
    if (fragment && id) {
      link.setAttribute('href', `#${id === decode(fragment) ? fragment : id}`)
    }
  }
}

export function decode(fragment: string): string {
  try {
    return decodeURIComponent(fragment)
  } catch {
    // A lone "%" stands for itself.
    return fragment
  }
}
