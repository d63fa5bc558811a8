import type { AtRule, Rule } from 'postcss'
import { parseSheet } from './parseSheet'

/** The apps give this class to a book's text while the reader wants the book's own look. */
const SCOPE = '.epub-original-styles'
/** What the apps put the body of each chapter into. */
const CHAPTER = '.qv-chunk-container'

/** How letters look, as opposed to where they stand and how much room they have. */
const LOOK =
  /^(-\w+-)?(--|font|color|background|line-|text-|letter-|word-|hyphen|widows|orphans|direction|quotes|counter-|list-|overflow-wrap)/i

/** White paper would stand as a box on the reader's own. */
const WHITE_PAPER = /^background(-color)?:(white|#fff|#ffffff)$/i

/** The selector of the page itself, with its classes and attributes. */
const PAGE = /^(?::root|html|body|#document-text-content)(?![\w-])((?:\[[^\]]*\]|[^\s>+~])*)/i

/**
 * Keeps a book's styles to its text: apps put them into a page that holds more than the book, and
 * lay that page out themselves.
 */
export function scopeBookStyles(css: string, { hasFixedLayout = false } = {}): string {
  const sheet = parseSheet(css)
  sheet.walkAtRules(/^(import|charset)/i, (rule) => void rule.remove())
  sheet.walkDecls((declaration) => {
    const { prop, value } = declaration
    if (/writing-mode$/i.test(prop) || (/^position$/i.test(prop) && /fixed/i.test(value))) {
      declaration.remove()
    }
  })
  const rules: Rule[] = []
  sheet.walkRules((rule) => void (isOutermost(rule) && rules.push(rule)))
  for (const rule of rules) {
    const selectors = rule.selectors.map(scopeSelector)
    const ofText = hasFixedLayout ? [] : selectors.filter((selector) => !isPage(selector))
    const ofPage = selectors.filter((selector) => !ofText.includes(selector))
    if (ofPage.length > 0) {
      const look = rule.cloneBefore({ selectors: ofPage })
      look.walkDecls((declaration) => {
        const { prop, value } = declaration
        if (!LOOK.test(prop) || WHITE_PAPER.test(`${prop}:${value}`)) {
          declaration.remove()
        }
      })
    }
    if (ofText.length > 0) {
      rule.selectors = ofText
    } else {
      rule.remove()
    }
  }
  return sheet.toString()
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
