import { highlightMarkup, makeResizeHandleHtml } from '#/content-frame/highlights/markup'
import { contentFocusIndicatorFocusedTargetClass } from '#/foundations/build/appConstants'
import { getServerBaseUrl } from '#/foundations/network/serverBaseUrl'

/** Quoted values may hold a ">". */
const OPENING_TAG = /<[a-z](?:"[^"]*"|[^">])*>/gi

const PAGE_ATTRIBUTES =
  / (?:data-double-click-token|data-highlight-id|data-qv-digits|data-qv-drawing|data-qv-figures|data-qv-grid|data-qv-id|data-qv-lost|data-qv-pages|data-qv-picture|data-qv-small|data-qv-tall|data-qv-wide|data-resize-status|id)="[^"]+"/g
const CLASS_ATTRIBUTE = /\sclass="[^"]*"/
const EMPTY_CLASS_ATTRIBUTE = /\sclass="\s*"/g
const HIGHLIGHT_TAG = new RegExp(`</?${highlightMarkup.textHighlightTagName}[^>]*>`, 'g')

/** Also those that say a picture is active, under the mouse or has a note, and a line is spoken. */
const removeHighlightClasses = (attribute: string) =>
  attribute.replace(
    / ?qv-(?:image-)?highlight--[\w-]+|qv-image-highlight| ?youtube-current-teleprompter/g,
    '',
  )

/**
 * Reduces HTML that was cut out of the page to the document's own markup. Both what is stored and
 * what it is later compared with have gone through here.
 */
export function cleanUpHtmlForHighlighting(html: string): string {
  let isFocusClassRemoved = false
  const cleaned = removeSingleWrapperElementFromHtml(html.trim())
    // Only inside tags: the highlighted text may itself be about HTML.
    .replace(OPENING_TAG, (tag) => {
      let result = tag.replace(CLASS_ATTRIBUTE, removeHighlightClasses).replace(PAGE_ATTRIBUTES, '')
      if (!isFocusClassRemoved && result.includes(contentFocusIndicatorFocusedTargetClass)) {
        isFocusClassRemoved = true
        result = result.replace(contentFocusIndicatorFocusedTargetClass, '')
      }
      return result.replace(EMPTY_CLASS_ATTRIBUTE, '')
    })
    .replace(/<p><\/p>$/m, '')
    .replace(HIGHLIGHT_TAG, '')
  return replaceImgSrcWithDataQvEk(removeCustomHighlightElementDescendants(cleaned)).trim()
}

/** Unchanged when more than one element, or text beside one, stands at the top. */
export function removeSingleWrapperElementFromHtml(html: string): string {
  const trimmed = html.trim()
  const name = /^<([\w-]+)[^>]*>/.exec(trimmed)?.[1]
  const closingTag = /<\/([\w-]+)[^>]*>$/.exec(trimmed)
  if (!name || closingTag?.[1] !== name) {
    return html
  }
  const content = trimmed.slice(trimmed.indexOf('>') + 1, closingTag.index)
  return new RegExp(`</?${name}`).test(content) ? html : content.trim()
}

const escapeForPattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

const RESIZE_HANDLE = new RegExp(
  escapeForPattern(makeResizeHandleHtml('start'))
    .replaceAll('start', '(?:start|end)')
    .replaceAll('&#8288;', '[^<]*?'),
  'g',
)
const ICON_WRAPPER = new RegExp(
  `<span[^>]*\\sclass="${highlightMarkup.highlightIconWrapperClassName}"[^>]*>.*?</span>`,
  'g',
)

export const removeCustomHighlightElementDescendants = (html: string): string =>
  html.replace(RESIZE_HANDLE, '').replace(ICON_WRAPPER, '').trim()

let pictureServer: string | undefined

/** The reading page has no address of its own, and must be told the app's server. */
export function setPictureServer(baseUrl: string | undefined): void {
  pictureServer = baseUrl
}

/** A document's own pictures stay reachable on the server after the page is gone. */
export function replaceImgSrcWithDataQvEk(html: string): string {
  return html.replace(/<(img|image)(?:"[^"]*"|[^">])*>/g, (tag, name) => {
    const key = /\sdata-qv-ek="([^"]+)"/.exec(tag)?.[1]
    const filename = /\sdata-qv-filename="([^"]+)"/.exec(tag)?.[1]
    // The document chose both, and must not choose another address with them.
    if (!key || !filename || ![key, filename].every(isPlainPath)) {
      return tag
    }
    const url = `${pictureServer ?? getServerBaseUrl()}/ombrel/pcei/${key}/${filename}`
    const source = name === 'img' ? /\s(src)="[^"]*"/g : /\s((?:xlink:)?href)="[^"]*"/g
    return tag.replace(source, (_whole, attribute) => ` ${attribute}="${url}"`)
  })
}

const isPlainPath = (path: string) =>
  !/[?#\\]/.test(path) && !path.split('/').some((part) => /^(\.|%2e){1,2}$/i.test(part))
