import sanitizeHtml, { type IOptions, type Transformer } from 'sanitize-html'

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

export const tags = [
  ...sanitizeHtml.defaults.allowedTags,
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

/** Without a size a drawing would fill the page. */
const sizeDrawing: Transformer = (tagName, attribs) => {
  const [, , width = '32', height = '32'] = attribs['viewbox']?.split(/[\s,]+/) ?? []
  const isSized = attribs['width'] || attribs['height']
  return { tagName, attribs: isSized ? attribs : { ...attribs, width, height } }
}

/** Which elements stay is the same in the apps, or positions in the text would not fit. */
const options: IOptions = {
  allowedTags: tags,
  nonTextTags,
  allowedAttributes: {
    a: ['href', 'name'],
    img: ['src', 'width', 'height'],
    image: ['xlink:href'],
    source: ['src', 'type', 'srcset', 'media'],
    video: ['controls', 'src'],
    svg: ['width', 'height', 'viewbox', 'fill', 'stroke', 'stroke-*'],
    path: ['d', 'fill', 'stroke', 'stroke-*'],
    ol: ['start', 'type', 'reversed'],
    li: ['value'],
    details: ['open'],
    th: ['rowspan', 'colspan'],
    td: ['rowspan', 'colspan'],
    ...Object.fromEntries(FORMULA_TAGS.map((tag) => [tag, FORMULA_ATTRIBUTES])),
    mspace: ['width'],
    '*': ['data-qv-*', 'id'],
  },
  // Charts are kept as such pictures. Anywhere else, what an address holds could run.
  allowedSchemesByTag: { img: [...sanitizeHtml.defaults.allowedSchemes, 'data'] },
  transformTags: {
    svg: sizeDrawing,
    // What is folded may be highlighted.
    details: (tagName, attribs) => ({ tagName, attribs: { ...attribs, open: 'open' } }),
  },
}

/** Foreign HTML, harmless on a page of this server. */
export function sanitiseContent(html: string): string {
  return sanitizeHtml(html, options)
}

/** A book's chapter as the apps put it on their page. */
export function sanitiseBookText(html: string): string {
  return sanitizeHtml(html, {
    ...options,
    allowedTags: [...tags, 'style'],
    allowVulnerableTags: true,
  })
}
