import postcss, { type AtRule, CssSyntaxError } from 'postcss'
import { log } from '../log'

/** The apps give this class to a book's text while the reader wants the book's own look. */
const SCOPE = '.epub-original-styles'

/** Keeps a book's styles to its text: apps put them into a page that holds more than the book. */
export function scopeBookStyles(css: string): string {
  try {
    const sheet = postcss.parse(css)
    sheet.walkRules((rule) => {
      const isKeyFrame = /keyframes$/i.test((rule.parent as AtRule).name ?? '')
      if (!isKeyFrame) {
        rule.selectors = rule.selectors.map(scopeSelector)
      }
    })
    return sheet.toString()
  } catch (error) {
    if (error instanceof CssSyntaxError) {
      log.warn(`A book's styles are left out: ${error.reason}`)
      return ''
    }
    throw error
  }
}

function scopeSelector(selector: string): string {
  const withoutPage = selector.replace(/^(:root|html|body|#document-text-content)(?![\w-])/i, '')
  if (withoutPage === selector) {
    return `${SCOPE} ${selector}`
  }
  // "html body p"
  return /^\s*[> ]\s*body\b/i.test(withoutPage)
    ? scopeSelector(withoutPage.replace(/^[\s>]+/, ''))
    : SCOPE + withoutPage
}
