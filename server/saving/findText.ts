import { isSameText } from './findHeadline'
import { measureText, SENTENCE, type Size } from './measureText'
import { HEADINGS, isOfSite, isWhole, leadsAround, TOOLS } from './partsOfSite'
import { renameElement } from './renameElement'

const BOXES = new Set('article aside center div form main section'.split(' '))

const PICTURES = 'img, video, audio, embed, svg'

/**
 * The text is the page without its site: all that stands in the part that holds the text, in the page's order, but
 * for what is certain to be the site's.
 */
export function findText(document: Document, title: string, host: string): Element {
  const mains = [...document.querySelectorAll('main, [role="main"]')].filter((it) =>
    it.textContent!.trim(),
  )
  const main = mains.length === 1 ? mains[0]! : document.body
  const headings = [...main.querySelectorAll('h1, h2')]
  const headline =
    headings.find((it) => isSameText(it.textContent, title)) ??
    headings.find((it) => it.localName === 'h1' && !it.querySelector('a[href="/"]'))
  unfoldTables(main)
  leaveOutSite(main, headline, host)

  const sizes = measureText(main)
  const text = findArticle(main, headline, sizes) ?? main
  leaveOutEdges(text, headline, sizes, host)
  return text
}

/** Newsletters and old pages put their boxes beside and below one another with tables. */
function unfoldTables(main: Element): void {
  for (const table of [...main.querySelectorAll('table')].reverse()) {
    const rows = [...table.querySelectorAll('tr')]
    if (
      rows.every((row) => row.childElementCount === 1) ||
      table.querySelector('table, h1, h2, h3, td > p + p + p')
    ) {
      for (const part of [...table.querySelectorAll('td, th, tr, tbody, thead, tfoot'), table]) {
        renameElement(part, 'div')
      }
    }
  }
}

function leaveOutSite(main: Element, headline: Element | undefined, host: string): void {
  const remove = (selector: string) => {
    for (const part of main.querySelectorAll(selector)) {
      part.remove()
    }
  }
  remove(TOOLS)
  const sizes = measureText(main)
  const kinds = new Map<string, number>()
  for (const [{ className }, { prose }] of sizes) {
    if (className) {
      kinds.set(className, (kinds.get(className) ?? 0) + prose)
    }
  }
  const page = {
    ...{ headline, host, sizes, kinds, hasBegun: false },
    size: sizes.get(main)!,
    targets: listTargets(main),
  }
  const visit = (box: Element) => {
    for (const part of [...box.children]) {
      if (isOfSite(part, page)) {
        part.remove()
      } else {
        if (!isWhole(part)) {
          visit(part)
        }
        page.hasBegun ||= sizes.get(part)!.prose > 0
      }
    }
  }
  visit(main)
  // Until now they told what is a bar of them.
  remove('button, input')
}

const listTargets = (text: Element): Set<string> =>
  new Set(
    [...text.querySelectorAll('a[href^="#"]')].map((link) => link.getAttribute('href')!.slice(1)),
  )

/** Beside it stand others, such as the next story. Posts of a thread have no headings. */
function findArticle(
  main: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
): Element | undefined {
  const articles = [...main.querySelectorAll('article:not(article article)')]
  const article = headline
    ? articles.find((it) => it.contains(headline))
    : articles.find(() => articles.length === 1)
  const getPlain = (it: Element) => sizes.get(it)!.words - sizes.get(it)!.linked
  const loose = articles.reduce((rest, it) => rest - getPlain(it), getPlain(main))
  return article &&
    getPlain(article) >= loose &&
    articles.every((it) => it === article || it.querySelector('h1, h2, h3'))
    ? article
    : undefined
}

/**
 * Beside the box with most of the text, and below the text, stand its notes and sources, and also the menus of the
 * site and what else there is to read on it.
 */
function leaveOutEdges(
  text: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
  host: string,
): void {
  const getWords = (box: Element) => sizes.get(box)!.words
  const getPlain = (box: Element) => getWords(box) - sizes.get(box)!.linked
  const targets = listTargets(text)
  const isNote = (part: Element) =>
    [part, ...part.querySelectorAll('[id]')].some((it) => targets.has(it.id))
  const isOther = (part: Element) => {
    if (part.localName === 'p' || isNote(part)) {
      return false
    }
    const links = [...part.querySelectorAll('a')].filter((it) => leadsAround(it, host))
    const headings = [...part.querySelectorAll(HEADINGS)]
    const plain = headings.reduce((rest, it) => rest - getPlain(it), getPlain(part))
    return (
      (links.length > 1 && plain < getWords(part) / 10) ||
      (headings.length > 0 &&
        !part.closest('article') &&
        headings.every((it) => links.some((link) => link.contains(it) || it.contains(link)))) ||
      (part.localName === 'aside' &&
        (links.length > 0 || headings.length === 0) &&
        sizes.get(part)!.prose === 0 &&
        part.previousElementSibling?.matches('div, section'))
    )
  }

  const hasPicture = (part: Element) =>
    part.matches(PICTURES) || part.querySelector(PICTURES) !== null

  const others: Element[] = []
  const visit = (box: Element) => {
    const parts = [...box.children]
    const core = parts.find((it) => BOXES.has(it.localName) && getWords(it) > getWords(box) / 2)
    if (core) {
      const isAround =
        text.localName === 'body' && (headline ? core.contains(headline) : box === text)
      const isStray = (part: Element) =>
        isAround && getPlain(part) < SENTENCE && !isNote(part) && !hasPicture(part)
      const isAlike = (part: Element) => part.className !== '' && part.className === core.className
      others.push(
        ...parts.filter((it) => it !== core && !isAlike(it) && (isOther(it) || isStray(it))),
      )
      visit(core)
      return
    }
    const isText = (part: Element) => !isOther(part) && (getWords(part) > 0 || hasPicture(part))
    const first = parts.findIndex(isText)
    const last = parts.findLastIndex(isText)
    others.push(...[...parts.slice(0, first), ...parts.slice(last + 1)].filter(isOther))
    if (last >= 0 && BOXES.has(parts[last]!.localName)) {
      visit(parts[last]!)
    }
  }
  visit(text)
  // Else the page is a list of such links.
  const sum = (measure: (part: Element) => number) =>
    others.reduce((total, it) => total + measure(it), 0)
  if (sum(getWords) < getPlain(text) - sum(getPlain)) {
    for (const part of others) {
      part.remove()
    }
  }
}
