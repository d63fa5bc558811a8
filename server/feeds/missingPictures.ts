import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import type { Picture } from './describeFeed'

const PICTURE_FILE = /\.(?:jpe?g|png|gif|webp|avif)$/i
/** Large hosts send the author's portrait along with every post. */
const PORTRAIT = /gravatar\.com\/avatar/

/** Of the pictures that come beside a text, those that it doesn't show by itself, each in its largest size. */
export function listMissingPictures(html: string, pictures: Picture[]): Picture[] {
  const found = new Map<string, Picture>()
  for (const picture of pictures.filter(({ url }) => url && !PORTRAIT.test(url))) {
    const [file = '', ...rest] = picture.url.split('?')
    const key = PICTURE_FILE.test(file) ? file : [file, ...rest].join('?')
    const other = found.get(key)
    if (!other || (picture.width ?? 0) > (other.width ?? 0)) {
      found.set(key, { ...picture, alt: picture.alt ?? other?.alt })
    }
  }
  if (found.size === 0) {
    return []
  }
  const images = [...parseFragment(html).querySelectorAll('img')]
  const shown = new Set(images.map((image) => fileNameOf(image.getAttribute('src') ?? '')))
  return [...found.values()].filter(({ url }) => !shown.has(fileNameOf(url)))
}

/** Without the size that many sites add to it. The address may stand in that of a service for other sizes. */
const fileNameOf = (address: string): string =>
  address
    .split(/%2f|[/?#=&]/i)
    .findLast((part) => PICTURE_FILE.test(part))
    ?.replace(/(?:[-_]\d+x\d+|-scaled)?\.\w+$/, '') ?? address

export const writePicture = ({ url, alt = '' }: Picture): string =>
  `<p><img src="${escapeHtml(url)}" alt="${escapeHtml(alt)}"></p>`
