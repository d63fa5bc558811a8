/*
 * Turns JSON that elements carry in an attribute into plain HTML, which takes the place of the
 * element. For parts with `data-attrs`, a class picks the writer, which reads texts by their path;
 * slideshows are written slide by slide. Writers escape the texts they insert, and give an empty
 * string where there is nothing to show, so that the element then stays as it was.
 */
import { get } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'

/** Gives a text of the settings, or nothing. */
type Read = (path: string) => string

const WRITERS: Record<string, (read: Read, settings: unknown) => string> = {
  'mention-wrap': (read) => escapeHtml(read('name')),
  'image-gallery-embed': (read, settings) => {
    // The keys serve as steps of a path, as in "gallery.images.0.src". Pictures without an address
    // drop out, and with none left the caption goes too.
    const pictures = Object.keys(get(settings, 'gallery.images', []))
      .map((at) => read(`gallery.images.${at}.src`))
      .filter(Boolean)
      .map((address) => `<img src="${escapeHtml(address)}">`)
    const caption = escapeHtml(read('gallery.caption'))
    return pictures.length > 0
      ? `<figure>${pictures.join('')}<figcaption>${caption}</figcaption></figure>`
      : ''
  },
  'twitter-embed': (read) => quote(read('full_text'), read('url'), read('name')),
  comment: (read) => quote(read('comment.body'), read('url'), read('comment.name')),
  'digest-post-embed': (read) => quote(read('caption'), read('canonical_url'), read('title')),
}

const SLIDES = '.jetpack-slideshow[data-gallery]:not(:has(img))'

/**
 * Newsletters leave it to their site's script to show whom they name, galleries, and what they quote. So do blogs
 * with slides.
 */
export function showLateParts(content: ParentNode): void {
  for (const part of content.querySelectorAll('[data-attrs]:empty')) {
    const write = Object.entries(WRITERS).find(([name]) => part.classList.contains(name))?.[1]
    const settings = write && parseSettings(part.getAttribute('data-attrs')!)
    const html = write?.((path) => {
      const value: unknown = get(settings, path)
      // Numbers, objects and missing values become empty texts, so writers needn't check types.
      return typeof value === 'string' ? value.trim() : ''
    }, settings)
    if (html) {
      part.outerHTML = html
    }
  }
  for (const show of content.querySelectorAll(SLIDES)) {
    const slides = parseSettings(show.getAttribute('data-gallery')!)
    const html = Array.isArray(slides) ? slides.map(writeSlide).join('') : ''
    if (html) {
      // Looked up before the replacement, since `show` has no siblings once it is out of the page.
      const { previousElementSibling: notice } = show
      if (notice?.matches('.jetpack-slideshow-noscript')) {
        notice.remove()
      }
      show.outerHTML = html
    }
  }
}

function writeSlide(slide: unknown): string {
  const [address, words, caption] = ['src', 'alt', 'caption'].map((it) =>
    String(get(slide, it) ?? ''),
  )
  const picture = `<img src="${escapeHtml(address!)}" alt="${escapeHtml(words!)}">`
  // Signs in it are written as in a page.
  const line =
    caption && `<figcaption>${escapeHtml(parseFragment(caption).textContent!)}</figcaption>`
  return address ? `<figure>${picture}${line}</figure>` : ''
}

function quote(words: string, address: string, name: string): string {
  const source = `<a href="${escapeHtml(address)}">${escapeHtml(name)}</a>`
  // Escaping comes first, or it would spoil the breaks: "a\n\nb" gives "a<br>b".
  const text = words && `<p>${escapeHtml(words).replace(/\n+/g, '<br>')}</p>`
  return words || name ? `<blockquote>${text}<p>— ${source}</p></blockquote>` : ''
}

function parseSettings(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    // `get` finds nothing in it, so broken JSON leads to empty HTML and the element stays.
    return undefined
  }
}
