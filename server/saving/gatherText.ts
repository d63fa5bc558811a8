import {
  getLength,
  getLinkedShare,
  HEADINGS,
  isEnding,
  isNamedForSite,
  isOfSite,
  isPost,
  isProseOfSite,
} from './partsOfSite'

const PROSE_LENGTH = 60

/** What a page says to hold its text. */
export const FRAMES = 'article, main, [role="main"], [itemprop="articleBody"]'

/** What may stand between the headline and the first box of the text. */
const LOOSE_PARTS = `${HEADINGS}, p, ul, ol, dl, pre, table, figure, blockquote`

const BOXES = new Set(['div', 'section', 'article', 'main', 'center'])
const TABLE_PARTS = new Set(['table', 'tbody', 'tr', 'td'])

const isBox = (element: Element): boolean => BOXES.has(element.localName)

const isElement = (node: Node): node is Element => node.nodeType === 1

/** Of a box only the words count that stand in it without a paragraph of their own. */
const getParagraphLength = (element: Element): number =>
  element.localName === 'p'
    ? getLength(element)
    : [...element.childNodes].reduce(
        (sum, node) => sum + (node.nodeType === 3 ? node.textContent!.trim().length : 0),
        0,
      )

export const isParagraph = (element: Element): boolean =>
  element.localName === 'p' || getParagraphLength(element) > PROSE_LENGTH

/** How much prose stands in each element that holds any. The words of a post count however few they are. */
export function measureProse(document: Document, posts: Element[] = []): Map<Element, number> {
  const prose = new Map<Element, number>()
  const add = (element: Element, length: number) => {
    for (let it: Element | null = element; it; it = it.parentElement) {
      prose.set(it, (prose.get(it) ?? 0) + length)
    }
  }
  for (const paragraph of document.querySelectorAll('p, div, section, td')) {
    const length = getParagraphLength(paragraph)
    if (
      length > PROSE_LENGTH &&
      getLinkedShare(paragraph) < 0.5 &&
      !paragraph.closest('header, footer, nav, aside, form')
    ) {
      add(paragraph, length)
    }
  }
  for (const post of posts.filter((it) => !prose.has(it))) {
    add(post, getLength(post))
  }
  return prose
}

/**
 * The box that the text stands in. Of several beside one another, such as chapters, Readability would take the
 * longest alone, so one box is made of them.
 */
export function gatherText(
  body: Element,
  prose: Map<Element, number>,
  isNote: (part: Element) => boolean,
): Element {
  const heaviest = findHeaviest(body, prose)
  const frame = heaviest.find(
    (box) => box.matches(FRAMES) && !isPost(box) && prose.get(box)! > prose.get(body)! / 2,
  )
  const isText = (part: Element) =>
    heaviest.includes(part) ||
    (isPost(part) && prose.has(part)) ||
    heaviest.some((box) => isSameKind(box, part)) ||
    (prose.has(part)
      ? (frame || isParagraph(part) || part.className === '') && !isProseOfSite(part)
      : isBox(part) &&
        part.querySelector(HEADINGS) &&
        getLinkedShare(part) < 0.2 &&
        !isOfSite(part))
  const isPartOfWhole = (part: Element) => isText(part) || isNote(part)

  const text =
    heaviest
      .slice(1, frame && heaviest.indexOf(frame) + 1)
      .filter((box) => isBox(box) || ['body', 'td'].includes(box.localName))
      .findLast((box) => [...box.children].filter(isPartOfWhole).length > 1) ?? heaviest[0]!

  const flatten = (node: Node): Node[] => {
    const insides = isElement(node) ? getInsides(node) : []
    return insides.length > 0 && isText(node as Element)
      ? keepTarget(
          node as Element,
          insides.flatMap((inside) => [...inside.childNodes].flatMap(flatten)),
        )
      : [node]
  }

  const parts = [...text.childNodes]
  const isLoose = (part: Node) => isElement(part) && prose.has(part) && isParagraph(part)
  if (text === heaviest[0] || parts.some(isLoose)) {
    text.replaceChildren(...parts.flatMap(flatten))
    return text
  }
  const first = parts.findIndex((part) => isElement(part) && isText(part))
  const end = parts.findLastIndex((part) => isElement(part) && isPartOfWhole(part)) + 1
  const rest = parts
    .slice(end)
    .findIndex((part) => isElement(part) && (prose.has(part) || !isEnding(part)))
  const heading = parts.findIndex(
    (part) => isElement(part) && (part.matches(HEADINGS) || part.querySelector('h1')),
  )
  const isBetween = (part: Element, index: number) =>
    (index > first ||
      (heading >= 0 && index >= heading && (prose.has(part) || part.matches(LOOSE_PARTS)))) &&
    !(prose.has(part) ? isProseOfSite : isOfSite)(part)
  const whole = text.ownerDocument.createElement('div')
  text.insertBefore(whole, parts[first]!)
  for (const [index, part] of parts.slice(0, rest < 0 ? undefined : end + rest).entries()) {
    if (isElement(part) ? isText(part) || isBetween(part, index) : index > first) {
      whole.append(...flatten(part))
    }
  }
  prose.set(whole, prose.get(text)!)
  return whole
}

/** The page's body and in it always the box with the most prose, the innermost first. */
export function findHeaviest(body: Element, prose: Map<Element, number>): Element[] {
  const heaviest = [body]
  for (;;) {
    const size = prose.get(heaviest[0]!)!
    const boxes = [...heaviest[0]!.children]
      .filter((box) => prose.has(box) && !isParagraph(box))
      .filter((box) => isBox(box) || TABLE_PARTS.has(box.localName))
      .sort((a, b) => prose.get(b)! - prose.get(a)!)
    // Comments may be longer than what they are about.
    const large = boxes.length > 1 ? boxes.filter((box) => prose.get(box)! > size / 20) : []
    const next =
      large.find((box) => !isProseOfSite(box)) ??
      // An article may hold what else there is to read.
      large.find((box) => !isNamedForSite(box)) ??
      boxes[0]
    const loose = boxes.reduce((rest, box) => rest - prose.get(box)!, size)
    if (!next || prose.get(next)! < loose) {
      return heaviest
    }
    heaviest.unshift(next)
  }
}

const isSameKind = (a: Element, b: Element): boolean =>
  a.className !== '' && a.className === b.className && a.parentElement === b.parentElement

/** What holds the parts of a box, or of a table that only puts its cells below one another, as newsletters do. */
function getInsides(part: Element): Element[] {
  if (part.localName !== 'table') {
    // The loose words of two short posts would run together.
    const isWhole = isParagraph(part) || (isPost(part) && getParagraphLength(part) > 0)
    return isBox(part) && !isWhole ? [part] : []
  }
  const rows = [...part.children].flatMap((child) =>
    child.localName === 'tbody' ? [...child.children] : [child],
  )
  return rows.every((row) => row.localName === 'tr' && row.childElementCount === 1)
    ? rows.map((row) => row.children[0]!)
    : []
}

/** Links may lead to the box that goes. */
function keepTarget(box: Element, inner: Node[]): Node[] {
  const elements = inner.filter(isElement)
  const first = elements.find((element) => element.matches(`${HEADINGS}, p`)) ?? elements[0]
  if (box.id && first?.id) {
    const target = box.ownerDocument.createElement('a')
    target.setAttribute('name', box.id)
    first.prepend(target)
  } else if (box.id && first) {
    first.id = box.id
  }
  return inner
}
