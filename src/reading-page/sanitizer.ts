import sanitizeHtml, { type IOptions, type Transformer } from 'sanitize-html'
import { Category } from '#/foundations/documents/documentEnums'
import { fitStyles, fitWidths, keepProportions } from '#/reading-page/originalEmailWidths'
import {
  allowVulnerableTags,
  defaultAllowedClasses,
  defaultAllowedSchemesByTag,
  getDefaultAllowedAttributes,
  getDefaultAllowedTags,
  getDefaultTransformTags,
  nonTextTags,
} from '#/reading-page/sanitizerRules'

/**
 * The wall between outside HTML and the reading page. What comes out of here is put into the page as
 * it is, beside the app's own scripts.
 */
export function qvSanitizeHtml(
  html: string,
  category: Category,
  isOriginalEmailView = false,
  showEnhancedYouTubeTranscript = false,
): string {
  if (isOriginalEmailView) {
    return qvSanitizeForOriginalEmails(html)
  }
  if (category === Category.EPUB) {
    return qvSanitizeForEPUBs(html)
  }
  const transcript = showEnhancedYouTubeTranscript && getEnhancedYouTubeTranscript(html)
  return qvSanitizeDefault(transcript || html, category)
}

const sharedRules: IOptions = {
  allowVulnerableTags,
  nonTextTags,
  // Styles are allowed whole or not at all.
  parseStyleAttributes: false,
}

export function qvSanitizeDefault(html: string, category: Category): string {
  const hasImageStyles = category === Category.Email
  return sanitizeHtml(splitMail(html).text, {
    ...sharedRules,
    allowedTags: getDefaultAllowedTags(),
    allowedAttributes: getDefaultAllowedAttributes(['data-qv-*', 'id'], hasImageStyles),
    allowedClasses: defaultAllowedClasses,
    allowedSchemesByTag: defaultAllowedSchemesByTag,
    transformTags: getDefaultTransformTags(hasImageStyles),
  })
}

const BOOK_SCHEMES = ['http', 'https']
/** Only as a picture or film: an embedded page in a data address would run its scripts here. */
const BOOK_MEDIA_SCHEMES = [...BOOK_SCHEMES, 'data']

export function qvSanitizeForEPUBs(html: string): string {
  // The book's rules are written for the id of its text; in the page that is a class.
  const source = html.replaceAll('#document-text-content', '.document-content')
  const sanitized = sanitizeHtml(source, {
    ...sharedRules,
    allowedTags: [...getDefaultAllowedTags(), 'style'],
    allowedAttributes: getDefaultAllowedAttributes(['data-qv-*', 'id', 'class', 'dir'], false),
    allowedSchemes: BOOK_SCHEMES,
    allowedSchemesByTag: {
      ...defaultAllowedSchemesByTag,
      image: BOOK_MEDIA_SCHEMES,
      source: BOOK_MEDIA_SCHEMES,
      video: BOOK_MEDIA_SCHEMES,
    },
    transformTags: getDefaultTransformTags(false),
  })
  return escapeStyleElements(sanitized)
}

/** Inside a drawing a browser reads the text of a `style` element as markup. */
function escapeStyleElements(html: string): string {
  return html.replace(
    /(<style\b[^>]*>)(.*?)(<\/style>)/gs,
    (_match, start: string, css: string, end: string) => start + css.replaceAll('<', '\\3c ') + end,
  )
}

export function qvSanitizeForOriginalEmails(html: string): string {
  const limit = getWindowWidth() - 20
  const fitTag: Transformer = (tagName, attribs) => ({
    tagName,
    attribs: fitWidths(attribs, limit),
  })
  return sanitizeHtml(splitMail(html).original || html, {
    ...sharedRules,
    nonTextTags: [...nonTextTags, 'title'],
    allowedTags: getDefaultAllowedTags(),
    allowedAttributes: getDefaultAllowedAttributes(ORIGINAL_EMAIL_ATTRIBUTES, false),
    allowedClasses: { '*': ['*'] },
    allowedSchemesByTag: defaultAllowedSchemesByTag,
    transformTags: {
      ...getDefaultTransformTags(false),
      ...Object.fromEntries(
        ['a', 'div', 'table', 'tr', 'td', 'tbody', 'hr'].map((tag) => [tag, fitTag]),
      ),
      img: (tagName, attribs) =>
        fitTag(tagName, {
          ...keepProportions(attribs),
          referrerpolicy: 'no-referrer',
          class: 'allow-image-styles',
        }),
      body: (tagName, attribs) => {
        const style = getBodyColours(attribs)
        // Without colours it is left out, as any tag that isn't allowed.
        return { tagName: style ? 'div' : tagName, attribs: { class: 'qv-mail-body', style } }
      },
      center: (tagName, attribs) => ({
        tagName,
        attribs: fitStyles(attribs, ['min-width'], limit),
      }),
    },
  })
}

/** The letters may be white, and the dark ground nowhere else. */
const getBodyColours = ({ bgcolor, text, style = '' }: Record<string, string>): string =>
  [
    bgcolor && `background-color: ${bgcolor}`,
    text && `color: ${text}`,
    ...style
      .split(';')
      .map((it) => it.trim())
      .filter((it) => /^(background|background-color|color)\s*:/i.test(it)),
  ]
    .filter(Boolean)
    .join('; ')

const ORIGINAL_EMAIL_ATTRIBUTES = [
  'id',
  'style',
  'align',
  'alt',
  'background',
  'bgcolor',
  'border',
  'colspan',
  'cellpadding',
  'cellspacing',
  'color',
  'dir',
  'face',
  'height',
  'rowspan',
  'valign',
  'width',
]

/** Outside a page there is no window that a mail would have to fit. */
const getWindowWidth = () => globalThis.innerWidth ?? Number.POSITIVE_INFINITY

const ORIGINAL_EMAIL_START_TAGS = [
  '<script type="text/plain" class="qv-email-original">',
  '<script class="qv-email-original" type="text/plain">',
  '<script class="qv-email-original">',
]

/** The server keeps a mail's own HTML, with all scripts of that, in a script element of the document that it made of it. */
function splitMail(html: string): { text: string; original?: string } {
  const startTag = ORIGINAL_EMAIL_START_TAGS.find((tag) => html.includes(tag))
  const start = startTag ? html.indexOf(startTag) : html.length
  const end = html.lastIndexOf('</script>')
  return end < start
    ? { text: html }
    : {
        text: html.slice(0, start) + html.slice(end + '</script>'.length),
        original: html.slice(start + startTag!.length, end).trim(),
      }
}

/** A transcript that the server has improved waits as text in a script element. */
export function getEnhancedYouTubeTranscript(html: string): string | undefined {
  let transcript: string | undefined
  sanitizeHtml(html, {
    allowVulnerableTags,
    allowedTags: ['script'],
    allowedAttributes: { script: ['class'] },
    exclusiveFilter: ({ tag, attribs, text }) => {
      const classes = attribs['class']?.split(/\s+/) ?? []
      if (tag === 'script' && classes.includes('qv-enhanced-youtube-transcript')) {
        transcript ??= text
      }
      return false
    },
  })
  return transcript
}
