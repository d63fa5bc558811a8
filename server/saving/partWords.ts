import { isBreak } from './breakLines'
import { isInline } from './measureText'

/** Not in a name such as "list.Item", nor in capitals. */
const WORDS = [
  /(?<![^\s('’-])(\p{L}*\p{Ll}{2}[:,;)]?|\d[\d.,]*\s?(\p{Ll}+|%))\n(\p{Lu}(?!\p{Lu})|\d|\p{Sc})/u,
  /((?<!\S)\d+|\s\p{L}+\.)\n\p{Lu}\p{Ll}/u,
  // A verse and the number of the next.
  /\p{Ll}{2}[,.;:!?]["'”’]?\n\d+\s?["'“‘]?\p{Lu}\p{Ll}/u,
  // A time and what happens then, or the next time.
  /(?<!\S)\d\d?:\d\d\n(\p{Lu}\p{Ll}|\p{Ll}{3})/u,
  /\d(:\d\d|\s?[AaPp]\.?[Mm]\.?)\n\d\d?(:\d\d|\s?[AaPp]\.?[Mm])/u,
]
/** The number of a verse or "Q:" before loose words; but "Fig. 2" may stand before "A". */
const LABEL = /(?<!\S)(\d+[.:)]?|\p{Lu}:)\n["'“‘’]?\p{Lu}['’]?\p{Ll}|^\d+\n["'“‘]?[AIO]\s/u
/** As "Note:", but a name such as "re:Invent" may be half in italics. */
const NOTE = /^(?!\p{Ll}+:).*\p{Ll}{2}:\n["'“‘’]?\p{Lu}['’]?\p{Ll}/u
const END_OF_VERSE = /\p{L}[,.;:!?]["'”’]?$/u

/** Only between letters of scripts that have blanks, and not before "(x)". */
const FACTS = /([\p{Ll}\p{No}\d)%]|\d[KM])\n[\p{Ll}\d¼-¾\p{Sc}]/u
/** Beside "Monday" and "9-5", or "2" and "eggs", there are other facts, not words that an editor has cut. */
const SURE_FACTS = [
  /\p{Ll}\n\d\d?([:.h]\d\d|h)?\s?([–-]\s?\d|[ap]\.?m)/u,
  /\p{Ll}{2}\n(\p{Sc}\s?\d|\d[\d.,]*\s?(k?m|k?g|min|h)(?!\p{L}))/u,
  /^\p{Sc}?[\d\p{No}][\d\p{No}.,/–-]*([%KM]|\s\p{Ll}+)?\n\p{Ll}{3}/u,
]
/** As in "2" and "8-ounce fillets", or the minutes of a bus; but each digit of a counter may have an element. */
const NUMBERS = /^[\d\p{No}]([\d\p{No}.,/–-]*[\d\p{No}])?\n\d\S/u
/** In prose a number such as "2026" may be cut, too. */
const SIZES = /^\d+\n\d+-?\p{Ll}{2}/u
/** With a large first letter, an ending, as "12th" or "5km", or an element for each sign. */
const ONE_WORD = /^\p{Lu}\n\p{Ll}|\n\p{Ll}{1,2}$|^.\n.$/u
const LONGEST_FACT = 30

const OTHER_SIGNS = 'code, kbd, math, pre, samp, sub, sup, svg, tt, var'

/** Only a site's styles part a fact from its name, as in "<b>Time</b><i>35 minutes</i>". */
export function partWords(text: Element): void {
  const rows = new Map(
    [...text.querySelectorAll('dd, div, li, td')].map((it) => [it, listFacts(it)]),
  )
  const lists = new Set(
    [...rows].filter(([, it]) => listBorders(it).some(isSure)).map(([it]) => it.parentElement),
  )
  for (const [box, facts] of rows) {
    const isOneOfRows = [box.previousElementSibling, box.nextElementSibling].some(
      (it) => it && isAlike(rows.get(it) ?? [], facts),
    )
    partFacts(facts, isOneOfRows && lists.has(box.parentElement))
  }
  for (const paragraph of text.querySelectorAll('p')) {
    partFacts(listFacts(paragraph), false, SIZES)
  }
  const parts = [...text.querySelectorAll('*')].filter((it) => isInline(it) && isPlain(it))
  for (const part of parts) {
    const before = findBeside(part, 'previousSibling')
    const next = findBeside(part, 'nextSibling')
    const end = (readLine(next) + readLine(next && findBeside(next, 'nextSibling'))).slice(0, 9)
    const line = `${readLine(part).slice(-30)}\n${end}`
    if (next?.nodeType === 1) {
      if (WORDS.some((it) => it.test(line)) && isInline(next) && isPlain(next as Element)) {
        part.after(' ')
      }
    } else if (next) {
      const start = before?.nodeType === 3 ? readLine(before).slice(-9) : ''
      const isAfterVerse = END_OF_VERSE.test(start) && /^\d+$/.test(part.textContent!)
      if (LABEL.test(isAfterVerse ? line : start + line) || NOTE.test(line)) {
        part.after(' ')
        if (isAfterVerse) {
          part.before(' ')
        }
      }
    }
  }
}

const isPlain = (part: Element): boolean =>
  Boolean(part.textContent) && !part.closest(OTHER_SIGNS) && !part.querySelector(OTHER_SIGNS)

const isSure = (border: string): boolean => SURE_FACTS.some((it) => it.test(border))

const listBorders = (facts: Element[]): string[] =>
  facts.slice(1).map((it, at) => `${readLine(facts[at]!)}\n${readLine(it)}`)

function partFacts(facts: Element[], areSure: boolean, numbers = NUMBERS): void {
  for (const [at, border] of listBorders(facts).entries()) {
    const isFact = areSure && border.indexOf('\n') < LONGEST_FACT && FACTS.test(border)
    if ((isFact && !ONE_WORD.test(border)) || numbers.test(border)) {
      facts[at]!.after(' ')
    }
  }
}

/** By the elements that they begin and end with. */
const isAlike = (row: Element[], other: Element[]): boolean =>
  [0, -1].every((at) => {
    const [one, two] = [row.at(at), other.at(at)]
    return one && one.localName === two?.localName && one.className === two.className
  })

/** Nothing where the markup has spaces of its own between some of them. */
function listFacts(box: Element): Element[] {
  const nodes = [...box.childNodes].filter((it) => !isUnseen(it) && it.textContent!.trim())
  const words = nodes.map((it) => it.textContent!)
  const isRow =
    nodes.length > 1 &&
    nodes.every((it) => it.nodeType === 1 && isInline(it) && isPlain(it as Element)) &&
    words.every((it) => it.trim() === it) &&
    box.textContent!.trim() === words.join('')
  return isRow ? (nodes as Element[]) : []
}

/** The rules above know the end of a part by a line break. */
const readLine = (node: Node | null): string => (node?.textContent ?? '').replace(/\s+/g, ' ')

function findBeside(node: Node, side: 'nextSibling' | 'previousSibling'): Node | null {
  let beside = node[side]
  while (beside && isUnseen(beside)) {
    beside = beside[side]
  }
  return beside
}

/** Programs leave remarks between the parts of a line. */
const isUnseen = (node: Node): boolean =>
  node.nodeType === 8 || (!node.textContent && !isBreak(node))
