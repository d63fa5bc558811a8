import sanitizeHtml from 'sanitize-html'

/** The addresses of the images in a piece of HTML, in their order. Works without a DOM. */
export function getImageUrls(html: string | undefined): string[] {
  const urls: string[] = []
  sanitizeHtml(html ?? '', {
    allowedTags: ['img'],
    transformTags: {
      img: (tagName, attribs) => {
        if (attribs['src']) {
          urls.push(attribs['src'])
        }
        return { tagName, attribs }
      },
    },
  })
  return urls
}
