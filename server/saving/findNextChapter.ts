import { parseUrl } from '../../src/foundations/text/parseUrl'
import { getLength } from './partsOfSite'
import { tidyLine } from './tidyLine'

const WORDS =
  /^\P{L}*((continue reading )?next (chapter|part|scene)|nächstes kapitel|chapitre suivant|(siguiente|próximo) capítulo|capítulo siguiente|prossimo capitolo|capitolo successivo|volgend hoofdstuk|следующая глава|下一章|次へ|次の話|다음\s?화)(\P{L}*$|:)/iu

/** Whoever reads a story by its chapters goes on from each to the next. Sites have that link among their buttons. */
export function findNextChapter(
  document: Document,
  base: string,
  url: string,
): Element | undefined {
  const { host, pathname } = new URL(url)
  const leadsOn = (link: Element) => {
    const next = parseUrl(link.getAttribute('href')!, base)
    return next?.host === host && next.pathname !== pathname
  }
  const link = [...document.querySelectorAll('a[href]')].findLast(
    (it) => WORDS.test(tidyLine(it.textContent!)) && leadsOn(it),
  )
  return link?.cloneNode(true) as Element | undefined
}

/** Unless the text has it. */
export function endWithLink(text: Element, link: Element | undefined): void {
  const href = link?.getAttribute('href')
  const isThere = [...text.querySelectorAll('a')].some((it) => it.getAttribute('href') === href)
  if (link && getLength(text) > 0 && !isThere) {
    const line = text.ownerDocument.createElement('p')
    line.append(link)
    text.append(line)
  }
}
