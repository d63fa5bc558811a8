import sanitizeHtml, { type IOptions } from 'sanitize-html'

const tags = [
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
]

/** Which elements stay is the same in the apps, or positions in the text would not fit. */
const options: IOptions = {
  allowedTags: tags,
  allowedAttributes: {
    a: ['href', 'name'],
    img: ['src'],
    image: ['xlink:href'],
    source: ['src', 'type', 'srcset', 'media'],
    video: ['controls', 'src'],
    svg: ['width', 'height', 'viewbox', 'fill'],
    path: ['d', 'fill', 'stroke'],
    ol: ['start'],
    th: ['rowspan', 'colspan'],
    td: ['rowspan', 'colspan'],
    '*': ['data-qv-*', 'id'],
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
