import { isInline } from './measureText'

type Side = 'nextSibling' | 'previousSibling'

const SPACES = /white-?space/
/** Also by the classes that many sites have for it, but not only on wide screens, as in "md:whitespace-pre". */
const BREAKING = /white-space:\s*(pre|break)|(?<![\w:])white-?space-(pre|break)/
const IN_OWN_LINE = /display:\s*(block|flex|grid|list-item)/i
/** A 3 above a 4 is not 34, but an ion has its charge right above a number. */
const APART = /\d\n\d|[^\s/]\n\p{L}/u
const BOX_IN_LINE = /display:\s*inline-/i
/** As a large first letter. */
const BESIDE_LINES = /float:\s*[lr]|position:\s*(abs|fix)/i

/** Templates leave some, too, but set in what follows. Japanese paragraphs begin with a blank of their own. */
const EMPTY_LINE = /\S[ \t]*\n[ \t]*\n(?=\u3000?\S)/g

/** Some pages break the lines of a poem or of their hours where their markup does, or have an element for each. */
export function breakLines(text: Element): void {
  const boxes = [text, ...text.querySelectorAll(':not(pre, pre *, code *, math *, svg *)')].filter(
    (it) => (SPACES.test(describe(it)) ? BREAKING.test(describe(it)) : hasEmptyLines(it)),
  )
  for (const node of new Set(boxes.flatMap(listTexts))) {
    const words = trimEnds(node)
    if (words.includes('\n')) {
      const [before = '', after = ''] = node.textContent!.split(words)
      const lines = words.split('\n').flatMap((it) => [text.ownerDocument.createElement('br'), it])
      ;(node as Text).replaceWith(before, ...lines.slice(1), after)
    }
  }
  for (const line of text.querySelectorAll('[style*="display"]:not(:is(code, math, pre, svg) *)')) {
    const style = line.getAttribute('style')!
    const isLine = isInline(line) && IN_OWN_LINE.test(style) && !BESIDE_LINES.test(style)
    if (!isLine || !line.textContent!.trim() || line.querySelector('img, math, svg')) {
      continue
    }
    if (isInFraction(line)) {
      if (APART.test(`${line.textContent}\n${line.nextSibling?.textContent ?? ''}`)) {
        line.after(' ')
      }
    } else {
      if (isWithinLine(line, 'previousSibling')) {
        line.before(text.ownerDocument.createElement('br'))
      }
      if (isWithinLine(line, 'nextSibling')) {
        line.after(text.ownerDocument.createElement('br'))
      }
    }
  }
}

/** Or an ion, in a box amid a sentence. A box that has its line to itself may hold a poem. */
function isInFraction(part: Element): boolean {
  const around: Element[] = []
  for (let outer = part.parentElement; outer && isInline(outer); outer = outer.parentElement) {
    around.push(outer)
  }
  const box = around.findIndex(isBoxInLine)
  return (
    box >= 0 &&
    around.slice(box).some((it) => hasWords(it, 'previousSibling') || hasWords(it, 'nextSibling'))
  )
}

const isBoxInLine = (node: Node): boolean =>
  node.nodeType === 1 && BOX_IN_LINE.test((node as Element).getAttribute('style') ?? '')

/** No words have them that are meant to flow, so a sheet of the site's says that their lines end as written. */
const hasEmptyLines = (box: Element): boolean =>
  [...box.childNodes]
    .filter((it) => it.nodeType === 3)
    .flatMap((it) => it.textContent!.match(EMPTY_LINE) ?? []).length > 1

const describe = (part: Element): string =>
  `${part.getAttribute('style')} ${part.getAttribute('class')}`

/** Without those of the parts that have spaces of their own. */
const listTexts = (box: Element): Node[] =>
  [...box.childNodes].flatMap((it) => {
    const part = it.nodeType === 1 ? (it as Element) : undefined
    if (part) {
      return part.localName === 'pre' || SPACES.test(describe(part)) ? [] : listTexts(part)
    }
    return it.nodeType === 3 ? [it] : []
  })

/** Beside a link or the like, a line may end, too. */
function trimEnds(node: Node): string {
  const isInLine = (side: Side) => {
    let part = node
    while (!part[side] && part.parentElement && isInline(part.parentElement)) {
      part = part.parentElement
    }
    const beside = part[side]
    return beside?.nodeType === 1 && isInline(beside) && !isBreak(beside)
  }
  const words = isInLine('previousSibling') ? node.textContent! : node.textContent!.trimStart()
  return isInLine('nextSibling') ? words : words.trimEnd()
}

function isWithinLine(part: Element, side: Side): boolean {
  const beside = findBeside(part, side)
  return beside !== null && isInline(beside) && !isBreak(beside)
}

const hasWords = (part: Element, side: Side): boolean =>
  isWithinLine(part, side) && !isBoxInLine(findBeside(part, side)!)

function findBeside(part: Element, side: Side): ChildNode | null {
  let beside = part[side]
  while (beside && beside.nodeType !== 1 && !beside.textContent!.trim()) {
    beside = beside[side]
  }
  return beside
}

export const isBreak = (node: Node | null): boolean => node?.nodeName === 'BR'
