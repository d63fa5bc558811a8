import { intersection, partition } from 'lodash-es'
import type { AtRule, Declaration, Rule } from 'postcss'
import { parseSheet } from '../content/parseSheet'
import { isDrawnToScale, scaleLetters } from './letterSizes'

/** The apps give this class to a book's text while the reader wants the book's own look. */
const SCOPE = '.epub-original-styles'
/** What the apps put the body of each chapter into. */
const CHAPTER = '.qv-chunk-container'

/** How letters look, as opposed to where they stand and how much room they have. */
export const LOOK =
  /^(-\w+-)?(--|font|color|background|line-|text-|letter-|word-|hyphen|widows|orphans|direction|quotes|counter-|list-|overflow-wrap)/i

/** What a page is painted with, when it is only a colour. */
const PAPER = /^background(-color)?$/i
const LIGHT_NAMES =
  /^(white|snow|ivory|linen|oldlace|beige|cornsilk|seashell|whitesmoke|(floral|ghost|antique)white|lemonchiffon|lightyellow)$/i
const DARKEST_PAPER = 0xc0

/** The selector of the page itself, with its classes and attributes. */
const PAGE =
  /^(?::root|html|body|#document-text-content)(?![\w-])((?:\[[^\]]*\]|\([^)]*\)|[^\s>+~])*)/i

/** A class that may be that of a chapter's page. */
const CLASS_OF_PAGE = /^(?:html[\s>]+)?(?:body)?\.([\w-]+)(?=$|[\s>+~])/i
/** What the reader's own settings say for a whole text. */
const CHOICES = /^(font(-size|-family)?|line-height|text-align)$/i

export interface BookLayout {
  hasFixedLayout: boolean
  /** Of its letters, in pixels. */
  usualSize: number
  /** The paths of the chapters whose page has a class; nothing where all have it. */
  chaptersByClass: Map<string, string[] | undefined>
}

/**
 * Keeps a book's styles to its text: apps put them into a page that holds more than the book, and
 * lay that page out themselves.
 *
 * @param chapters The paths of the only chapters that the rules are for.
 */
export function scopeBookStyles(
  css: string,
  { hasFixedLayout = false, usualSize = 16, chaptersByClass = new Map() }: Partial<BookLayout> = {},
  chapters?: string[],
): string {
  // Old books hide their rules from browsers that knew none.
  const sheet = parseSheet(css.replace(/<!--|-->/g, ''))
  sheet.walkAtRules(/^(import|charset)/i, (rule) => void rule.remove())
  sheet.walkDecls((declaration) => {
    const { prop, value } = declaration
    if (/writing-mode$/i.test(prop) || (/^position$/i.test(prop) && /fixed/i.test(value))) {
      declaration.remove()
    } else if (isInMargin(declaration)) {
      declaration.replaceWith({ prop: 'margin', value: '0 0.3em' })
    } else if (hasFixedLayout && isDrawnToScale(declaration)) {
      declaration.remove()
    } else if (/^(min|max)-width$/i.test(prop) && /^[\d.]+[a-z]+$/i.test(value)) {
      // What is wider than the page is cut off.
      declaration.value = `min(${value}, 100%)`
    } else {
      scaleLetters(declaration, usualSize)
    }
  })
  const rules: Rule[] = []
  sheet.walkRules((rule) => {
    if (isOutermost(rule)) {
      rules.push(rule)
    } else if (rule.selectors.some((selector) => /^&?\s*[+~]|.&/s.test(selector))) {
      // From inside a rule, these reach what stands around it.
      rule.remove()
    }
  })
  for (const rule of rules) {
    const addRule = (selectors: string[], isKept?: (declaration: Declaration) => boolean) => {
      if (selectors.length > 0) {
        rule.cloneBefore({ selectors }).walkDecls((declaration) => {
          if (isKept?.(declaration) === false) {
            declaration.remove()
          }
        })
      }
    }
    const isText = (selector: string) => !hasFixedLayout && !isPage(selector)
    const [ofText, ofPage] = partition(rule.selectors.map(scopeSelector), isText).map((selectors) =>
      selectors.map((it) => narrow(it, chapters)),
    ) as [string[], string[]]
    const byClass = rule.selectors.flatMap((selector) => {
      const [start = '', word = ''] = CLASS_OF_PAGE.exec(selector) ?? []
      const scoped = scopeSelector(`body${selector.slice(start.length)}`)
      const withClass = chaptersByClass.get(word)
      const paths =
        withClass && chapters ? intersection(withClass, chapters) : (withClass ?? chapters)
      return chaptersByClass.has(word) && paths?.length !== 0 ? { scoped, paths } : []
    })
    const [ofTextByClass, ofPageByClass] = partition(byClass, ({ scoped }) => isText(scoped)).map(
      (found) => found.map(({ scoped, paths }) => narrow(scoped, paths, ':is')),
    ) as [string[], string[]]
    addRule(ofPage, isLook)
    addRule(ofPageByClass, (it) => isLook(it) && !CHOICES.test(it.prop))
    addRule([...ofText, ...ofTextByClass])
    rule.remove()
  }
  return sheet.toString()
}

/** The apps' pages have no room beside the text for numbers of pages and notes. They stand in their lines. */
function isInMargin({ prop, value, parent }: Declaration): boolean {
  const places = new Map<string, string>()
  if (/^position$/i.test(prop) && /absolute/i.test(value)) {
    parent?.each((node) => {
      if (node.type === 'decl' && node.value !== 'auto') {
        places.set(node.prop.toLowerCase(), node.value)
      }
    })
  }
  const isBeside = ['left', 'right'].some((side) =>
    /^-?[\d.]*[1-9][\d.]*%/.test(places.get(side) ?? ''),
  )
  return isBeside && !places.has('top') && !places.has('bottom')
}

const isLook = ({ prop, value }: Declaration): boolean =>
  LOOK.test(prop) && !(PAPER.test(prop) && isLight(value))

/** Light paper would end with the text, and stand as a box on the reader's own. */
function isLight(colour: string): boolean {
  const hex = colour.match(/^#([\da-f]{3}|[\da-f]{6})$/i)?.[1]
  const shades = hex
    ? hex.match(hex.length === 3 ? /./g : /../g)!.map((digits) => `0x${digits[0]}0`)
    : colour.match(/^rgba?\(([^%]+)\)$/i)?.[1]?.match(/[\d.]+/g)
  return shades
    ? shades.slice(0, 3).every((shade) => Number(shade) >= DARKEST_PAPER)
    : LIGHT_NAMES.test(colour)
}

/**
 * @param paths Of the only chapters that the selector is for.
 * @param group ":is" where they stand for a class, whose weight they have then.
 */
function narrow(selector: string, paths: string[] | undefined, group = ':where'): string {
  if (!paths) {
    return selector
  }
  const quote = (path: string) =>
    path.replace(/[^\w./-]/gu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `)
  const chapters = paths.map((path) => `[data-chunk-filename="${quote(path)}"]`).join(',')
  return `${SCOPE} ${group}(${chapters})${selector.slice(SCOPE.length).replace(` ${CHAPTER}`, '')}`
}

/** The references to the sheets that a sheet takes in. */
export function listImports(css: string): string[] {
  const imports = css
    .replace(/\/\*.*?\*\//gs, '')
    .matchAll(/@import\s*(?:url\(\s*)?["']?([^"');]+)([^;]*)/gi)
  return [...imports].flatMap(([, reference, media]) => (/print/i.test(media!) ? [] : reference!))
}

/** Neither a step of an animation nor inside another rule. */
function isOutermost(rule: Rule): boolean {
  for (let above = rule.parent; above && above.type !== 'root'; above = above.parent) {
    if (above.type === 'rule' || /keyframes$/i.test((above as AtRule).name)) {
      return false
    }
  }
  return true
}

const isPage = (selector: string): boolean =>
  !/[\s>]/.test(selector.replace(/\[[^\]]*\]|\([^)]*\)/g, ''))

function scopeSelector(selector: string): string {
  const [page, conditions] = selector.match(PAGE) ?? []
  if (page === undefined) {
    return `${SCOPE} ${selector.replace(/^[\s+~]+/, '')}`
  }
  const rest = selector.slice(page.length)
  // "html body p"
  if (/^[\s>]+body(?![\w-])/i.test(rest)) {
    const scoped = scopeSelector(rest.replace(/^[\s>]+/, ''))
    return SCOPE + conditions + scoped.slice(SCOPE.length)
  }
  return SCOPE + conditions + (/^\s*[>+~]/.test(rest) ? ` ${CHAPTER}` : '') + rest
}
