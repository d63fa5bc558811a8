import sanitizeHtml, { type Transformer } from 'sanitize-html'
import { chooseForPaper } from '#/reading-page/chooseForPaper'

/** What outside HTML may bring into the reading page. The rule sets of `sanitizer` are made of these. */

const { allowedTags: BASE_TAGS, allowedSchemes: BASE_SCHEMES } = sanitizeHtml.defaults

/** The sanitiser would otherwise warn at every call that books keep their `style` elements. */
export const allowVulnerableTags = true

/** Formulas as they are shown. Left out is what holds a picture, a link or markup of another kind. */
const FORMULA_TAGS = `math menclose merror mfrac mi mmultiscripts mn mo mover mpadded mphantom
  mprescripts mroot mrow ms mspace msqrt mstyle msub msubsup msup mtable mtd mtext mtr munder
  munderover none semantics`.split(/\s+/)

const FORMULA_ATTRIBUTES = `accent accentunder columnspan display displaystyle fence form largeop
  linethickness mathvariant movablelimits rowspan scriptlevel separator stretchy
  symmetric`.split(/\s+/)

/** Left out with all that they hold. An annotation says its formula a second time, for programs. */
export const nonTextTags = [
  'script',
  'style',
  'textarea',
  'option',
  'xmp',
  'annotation',
  'annotation-xml',
]

/** The server counts positions with the same list; a test holds the two against each other. */
export const getDefaultAllowedTags = (): string[] => [
  ...BASE_TAGS,
  'img',
  'image',
  'video',
  'source',
  'svg',
  'path',
  'picture',
  'center',
  'embed',
  'details',
  'summary',
  'del',
  'ins',
  ...FORMULA_TAGS,
]

const IMAGE_STYLE_ATTRIBUTES = ['style', 'width', 'height', 'class']

/** `hasImageStyles`: images keep the size that their document gives them. */
export function getDefaultAllowedAttributes(
  onEveryTag: string[],
  hasImageStyles: boolean,
): Record<string, string[]> {
  const imageStyles = hasImageStyles ? IMAGE_STYLE_ATTRIBUTES : []
  return {
    a: ['href', 'name', 'target', 'rel', 'data-qv-button'],
    img: ['src', 'alt', 'referrerpolicy', ...imageStyles],
    image: ['xlink:href', ...imageStyles],
    source: ['src', 'type', 'srcset', 'media'],
    video: ['controls', 'src'],
    embed: ['src'],
    // Their transforms take the event handlers away.
    svg: ['*'],
    path: ['*'],
    details: ['open'],
    ol: ['start', 'type', 'reversed'],
    li: ['value'],
    th: ['rowspan', 'colspan'],
    td: ['rowspan', 'colspan'],
    ...Object.fromEntries(FORMULA_TAGS.map((tag) => [tag, FORMULA_ATTRIBUTES])),
    mspace: ['width'],
    '*': onEveryTag,
  }
}

export const defaultAllowedClasses: Record<string, string[]> = {
  article: [
    'qv-embedded-tweet',
    'qv-embed',
    'qv-discussion-post',
    'qv-discussion-post-data',
    'qv-discussion-post-content',
  ],
  hr: ['twitter-thread-delimiter'],
  p: ['qv-outer-content', 'qv-ai', 'qv-hide'],
  span: ['qv-ai', 'qv-ai-explainer', 'qv-ai-highlighted'],
  li: ['qv-ai'],
  div: ['qv-digest-thread-wrapper', 'qv-embed-wrapper', 'qv-soundcloud-wrapper', 'qv-embed-title'],
  svg: [],
  path: [],
}

/** Takes the place of the general list for these tags. */
export const defaultAllowedSchemesByTag: Record<string, string[]> = {
  img: [...BASE_SCHEMES, 'data'],
}

export function getDefaultTransformTags(hasImageStyles: boolean): Record<string, Transformer> {
  return {
    embed: (tagName, attribs) => ({ tagName, attribs: calmVideo(attribs) }),
    svg: (tagName, attribs) => ({ tagName, attribs: sizeSvg(withoutEventHandlers(attribs)) }),
    path: (tagName, attribs) => ({ tagName, attribs: withoutEventHandlers(attribs) }),
    // The page takes every tap for itself, so a closed one would never open.
    details: (tagName, attribs) => ({ tagName, attribs: { ...attribs, open: 'open' } }),
    source: (tagName, { media, ...attribs }) => ({
      tagName,
      attribs: { ...attribs, ...(media && { media: chooseForPaper(media) }) },
    }),
    img: (tagName, attribs) => ({
      tagName,
      attribs: {
        ...(hasImageStyles ? limitImage(attribs) : markIcon(attribs)),
        referrerpolicy: 'no-referrer',
      },
    }),
    a: (tagName, { target: _target, ...attribs }) => ({
      tagName,
      attribs: {
        ...attribs,
        ...(!attribs['href']?.startsWith('#') && { target: '_blank' }),
        rel: 'noreferrer',
      },
    }),
  }
}

type Attributes = Record<string, string>

function withoutEventHandlers(attribs: Attributes): Attributes {
  return Object.fromEntries(Object.entries(attribs).filter(([name]) => !/^on/i.test(name)))
}

const VIDEO_HOSTS = ['youtube.com', 'm.youtube.com', 'youtu.be']

/** Videos wait until the reader starts them, and open in full when the device likes to. */
function calmVideo(attribs: Attributes): Attributes {
  const src = attribs['src']
  if (!src || !VIDEO_HOSTS.some((host) => src.includes(host))) {
    return attribs
  }
  try {
    const url = new URL(src)
    url.searchParams.delete('autoplay')
    url.searchParams.delete('playsinline')
    return { ...attribs, src: url.href }
  } catch {
    // Not a full address: there is no query to change.
    return attribs
  }
}

/** Without a size of its own a drawing would fill the page. */
function sizeSvg(attribs: Attributes): Attributes {
  if ([attribs['width'], attribs['height']].every((it) => /^[\d.]+(px|r?em|ex)?$/.test(it ?? ''))) {
    return attribs
  }
  const viewBox = attribs['viewbox']
  if (!viewBox) {
    return { ...attribs, width: '32', height: '32' }
  }
  const [, , width, height] = viewBox.replaceAll(',', '').split(' ')
  return width && height ? { ...attribs, width, height } : attribs
}

const WIDEST_ICON = 40
/** Some sites name only the form of a picture, and others 0, both as wide as their text. */
const FORM = /^(16x9|9x16|4x3|3x4|3x2|2x3|4x5|5x4|2x1|21x9)$/
/** Blogs can't measure a drawing, and say that it is one dot. Another picture of that size counts who reads. */
const UNMEASURED = /^1x1 .*\.svg([?#]|$)/i

/** Without its size, a sign or a formula in a line of text would be as large as its file. The page sets its height. */
function markIcon(attribs: Attributes): Attributes {
  const { width = '', height = '', src = '' } = attribs
  const sizes = [width, height].filter((it) => /^\d+(\.\d+)?(px)?$/.test(it))
  const isIcon =
    sizes.length > 0 &&
    sizes.map(Number.parseFloat).every((it) => it > 0 && it < WIDEST_ICON) &&
    !FORM.test(`${width}x${height}`) &&
    !UNMEASURED.test(`${width}x${height} ${src}`)
  return isIcon ? { ...attribs, 'data-qv-icon': height } : attribs
}

/** A newsletter's image keeps its size as a limit only, so that it still fits the screen. */
function limitImage({ height, width, style = '', ...others }: Attributes): Attributes {
  const declarations = [style]
  if (height && !height.includes('%')) {
    declarations.push(`max-height: ${height}px;`)
  }
  const limited = declarations
    .filter(Boolean)
    .join('; ')
    .replace(/^height:/, 'max-height:')
    .replace(' height:', ' max-height:')
    .replace(';height:', ';max-height:')
    .replace('width: 100%', '')
    .replace('height: 100%', '')
    // Most letters bring the width that they have on a computer.
    .replace(/(max-width\s*:\s*)([^;!]+)/gi, '$1min($2, 100%)')
  return {
    ...others,
    class: 'allow-image-styles',
    ...(limited && { style: limited }),
    ...(width && !width.includes('%') && { width }),
  }
}
