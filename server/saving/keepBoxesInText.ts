/** What a site puts between an author's paragraphs, by the names of its boxes and by their first words. */
const SITE_NAMES =
  /(?<![a-z])(ads?|advert\w*|author|bio|breadcrumbs?|comments?|cookies?|follow|menu|nav\w*|newsletter|pagination|popular|promo\w*|recirc\w*|recommend\w*|related\w*|shar(e|ing)\w*|signup|social|sponsor\w*|subscri\w+|tags?|teasers?|toc|trending|widget)(?![a-z])/i
const SITE_WORDS =
  /^(advertisement|also read|contents|follow|(in|on) this (article|page)|more (about|from|on|stories)|most read|popular|read (also|more|next|this)|recommended|related|share|sign up|subscribe|table of contents|trending|you (may|might)|inhalt|lesen sie|mehr zum|teilen|verwandte|(à )?lire aussi|partager|sommaire|sur le même|compartir|lee también|relacionad|te puede)/i

const PROSE_LENGTH = 60

/**
 * Readability takes a box that is mostly links or pictures for a part of the site, and loses what stands
 * between two boxes of text. Between an author's paragraphs both are the author's, such as a list of tools.
 */
export function keepBoxesInText(document: Document, host: string): void {
  const holders = findHoldersOfProse(document)
  for (const holder of holders) {
    const texts = [...holder.children].filter((part) => holders.has(part))
    const split = new Set<string>()
    for (const [index, text] of texts.slice(1).entries()) {
      const parts = getPartsBetween(texts[index]!, text).filter((part) => !isOfSite(part))
      parts.filter(isMostlyLinksOrPictures).forEach(turnIntoSection)
      if (parts.length > 0 && isBox(text) && text.className === texts[index]!.className) {
        split.add(text.className)
      }
    }
    const last = texts.at(-1)
    if (last?.matches('p')) {
      // Below a text stand its sources, or what else there is to read on the site.
      getPartsBetween(last)
        .filter((part) => isMostlyLinksOrPictures(part) && !isOfSite(part) && leadsAway(part, host))
        .forEach(turnIntoSection)
    }
    for (const text of texts) {
      if (isBox(text) && split.has(text.className) && !isOfSite(text)) {
        const inner = getInnermost(text)
        if (text.id && inner.firstElementChild) {
          inner.firstElementChild.id ||= text.id
        }
        text.replaceWith(...inner.childNodes)
      }
    }
  }
}

/** The paragraphs of prose, and all that they stand in. */
function findHoldersOfProse(document: Document): Set<Element> {
  const holders = new Set<Element>()
  for (const paragraph of document.querySelectorAll('p')) {
    if (
      getLength(paragraph) > PROSE_LENGTH &&
      getLinkedShare(paragraph) < 0.5 &&
      !paragraph.closest('header, footer, nav, aside, form')
    ) {
      for (let it: Element | null = paragraph; it && !holders.has(it); it = it.parentElement) {
        holders.add(it)
      }
    }
  }
  return holders
}

function getPartsBetween(start: Element, end?: Element): Element[] {
  const parts: Element[] = []
  for (let part = start.nextElementSibling; part && part !== end; part = part.nextElementSibling) {
    parts.push(part)
  }
  return parts
}

const isBox = (element: Element): boolean => element.matches('div, section')

const getInnermost = (box: Element): Element =>
  box.childElementCount === 1 && isBox(box.children[0]!) ? getInnermost(box.children[0]!) : box

/** Readability judges no sections. */
function turnIntoSection(box: Element): void {
  for (const part of [box, ...box.querySelectorAll('div')]) {
    if (part.matches('div')) {
      const section = box.ownerDocument.createElement('section')
      for (const { name, value } of part.attributes) {
        section.setAttribute(name, value)
      }
      section.append(...part.childNodes)
      part.replaceWith(section)
    }
  }
}

const getLength = (element: Element): number => element.textContent?.trim().length ?? 0

const getLinkedShare = (element: Element): number =>
  [...element.querySelectorAll('a')].reduce((sum, link) => sum + getLength(link), 0) /
  Math.max(1, getLength(element))

const isMostlyLinksOrPictures = (box: Element): boolean =>
  getLinkedShare(box) > 0.2 || box.querySelectorAll('img').length > 1

const leadsAway = (box: Element, host: string): boolean => {
  const links = [...box.querySelectorAll('a[href]')].map((link) => link.getAttribute('href')!)
  return (
    links.length > 0 && links.every((href) => /^(https?:)?\/\//.test(href) && !href.includes(host))
  )
}

const isOfSite = (box: Element): boolean =>
  box.matches('script, style, noscript, template, nav, form, aside, header, footer') ||
  box.querySelector('nav, form, input, button, a :is(h2, h3, h4)') !== null ||
  [...box.querySelectorAll('a img')].some((picture) => !leadsToPicture(picture.closest('a')!)) ||
  SITE_WORDS.test(box.textContent?.trim() ?? '') ||
  [box, ...box.querySelectorAll('[class], [id]')].some((it) =>
    SITE_NAMES.test(`${it.className} ${it.id}`),
  )

const leadsToPicture = (link: Element): boolean =>
  /\.(avif|gif|jpe?g|png|webp)\b/i.test(link.getAttribute('href') ?? '')
