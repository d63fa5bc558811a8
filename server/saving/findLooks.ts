/*
 * Tells which styles the sheets inside a page give to its elements, without laying the page out.
 * findLooks parses each style element meant for screens, and readRules flattens the nested rules
 * into styles with the matched elements, what is declared and a weight. They are merged from the
 * lightest to the heaviest, so the strongest value of a name is left. The function from makeFinder
 * is handed down through the rules, as it keeps the page's class names to skip what can't match.
 */
import type { ChildNode, Declaration } from 'postcss'
import { parseSheet } from '../content/parseSheet'

export type Look = Record<string, string>
interface Style {
  elements: Element[]
  isBefore: boolean
  look: Look
  weight: number
}
type Find = (selector: string) => Element[]

const FOR_SCREENS = /(^|,)\s*(all|screen)?\s*(,|$)/i
const READ =
  /^(font(-style|-weight)?|text-decoration(-line)?|vertical-align|list-style(-type)?|counter-.*|content|display|float|position|speak|white-space)$/
const BEFORE = /::?before$/
/** With each rule inside another they would grow. */
const LONGEST_SELECTOR = 500
const IMPORTANT = 1e9

/** What the page's own sheets say of its elements, and of what stands before their words. */
export function findLooks(document: ParentNode): {
  looks: Map<Element, Look>
  beginnings: Map<Element, Look>
} {
  const looks = new Map<Element, Look>()
  const beginnings = new Map<Element, Look>()
  const find = makeFinder(document)
  const styles = [...document.querySelectorAll('style')]
    .filter((it) => FOR_SCREENS.test(it.getAttribute('media') ?? ''))
    .flatMap((it) => readRules(find, parseSheet(it.textContent!).nodes))
  // Sorting is stable, so of two rules with the same weight the one further down the page is
  // merged later and wins, as in a browser.
  for (const { elements, isBefore, look } of styles.sort((a, b) => a.weight - b.weight)) {
    const target = isBefore ? beginnings : looks
    for (const element of elements) {
      target.set(element, { ...target.get(element), ...look })
    }
  }
  return { looks, beginnings }
}

function readLook(declarations: Declaration[]): Look {
  const look: Look = {}
  for (const { prop, value } of declarations.filter((it) => READ.test(it.prop))) {
    // The shorthand is kept whole under both names: "font: italic 1em serif" puts that same value
    // under font-style and font-weight, so whoever reads them has to search in it.
    const names = prop === 'font' ? ['font-style', 'font-weight'] : [prop]
    for (const name of names) {
      look[name.replace(/-(line|type)$/, '')] = value
    }
  }
  return look
}

function readRules(find: Find, nodes: ChildNode[], outer?: string): Style[] {
  return nodes.flatMap((rule) => {
    if (rule.type !== 'rule') {
      return []
    }
    const selectors = outer ? rule.selectors.map((it) => nest(it, outer)) : rule.selectors
    const declarations = rule.nodes.filter((it) => it.type === 'decl')
    // One rule can give two styles, since its important declarations must outweigh ids elsewhere
    // while its others must not.
    const styles = [false, true].flatMap((isImportant) => {
      const look = readLook(declarations.filter((it) => Boolean(it.important) === isImportant))
      return (Object.keys(look).length > 0 ? selectors : []).map((selector) => ({
        elements: find(selector.replace(BEFORE, '')),
        isBefore: BEFORE.test(selector),
        look,
        weight: weigh(selector) + (isImportant ? IMPORTANT : 0),
      }))
    })
    const whole = selectors.join()
    const inner = whole.length > LONGEST_SELECTOR ? [] : readRules(find, rule.nodes, whole)
    return [...styles, ...inner]
  })
}

const nest = (selector: string, outer: string): string =>
  selector.includes('&')
    ? selector.replaceAll('&', () => `:is(${outer})`)
    : `:is(${outer}) ${selector}`

/** An id outweighs all classes, a class all names of elements. */
function weigh(selector: string): number {
  // Parts in brackets are replaced first, from the innermost, and the result is weighed anew.
  // ":is(.a, p) b" becomes " .a b", which has one class and one name: 1000 + 1 = 1001.
  const plain = selector
    .replace(/\[[^\]]*\]/g, '.x')
    .replace(/:([\w-]+)\(([^()]*)\)/g, (_, name, inner: string) => {
      const [heaviest = ''] = inner.split(',').sort((a, b) => weigh(b) - weigh(a))
      return /^(is|not|has)$/.test(name) ? ` ${heaviest}` : name === 'where' ? '' : '.x'
    })
  if (plain !== selector) {
    return weigh(plain)
  }
  const count = (part: RegExp) => selector.match(part)?.length ?? 0
  return (
    count(/#/g) * 1e6 +
    count(/\.|(?<!:):(?!:|before)/g) * 1e3 +
    count(/(?<![\w.#:\\-])[a-z]|:before/gi)
  )
}

/** Gives nothing for what only a finger or another browser would bring about. */
function makeFinder(document: ParentNode): Find {
  const classes = new Set(
    [...document.querySelectorAll('[class]')].flatMap((it) =>
      it.getAttribute('class')!.split(/\s+/),
    ),
  )
  // Most rules of a site are for its other pages.
  const isForOthers = (selector: string) =>
    !/[\\([]/.test(selector) &&
    (selector.match(/(?<=\.)[\w-]+/g) ?? []).some((it) => !classes.has(it))
  return (selector) => {
    try {
      return /:(hover|focus|active|target|checked)|::/.test(selector) || isForOthers(selector)
        ? []
        : [...document.querySelectorAll(selector || '*')]
    } catch {
      // querySelectorAll throws on a selector that it doesn't know; such a rule is skipped as if
      // it matched nothing.
      return []
    }
  }
}
