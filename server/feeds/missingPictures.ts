import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import type { Picture } from './describeFeed'

const PICTURE_FILE = /\.(?:jpe?g|png|gif|webp|avif)$/i
/** Large hosts send the author's portrait along with every post. */
const PORTRAIT = /gravatar\.com\/avatar/
const SIZE = /(?<![a-z\d])(\d+)x\d+(?![a-z\d])/i

const SMALL_SIZE = /^\s*[1-3]?\d(px)?\s*$/

/** Not one that stands for a word, as the emojis that a site has made itself. */
export const isPhoto = (picture: Element): boolean =>
  !['width', 'height'].some((name) => SMALL_SIZE.test(picture.getAttribute(name) ?? ''))

/**
 * Those that come beside a text without any, each in its largest size. What a text shows itself may have another name
 * there.
 */
export function listMissingPictures(html: string, pictures: Picture[]): Picture[] {
  if (pictures.length === 0 || [...parseFragment(html).querySelectorAll('img')].some(isPhoto)) {
    return []
  }
  const found = new Map<string, Picture>()
  for (const picture of pictures.filter(({ url }) => url && !PORTRAIT.test(url))) {
    const [file = '', ...rest] = picture.url.split('?')
    const key = (PICTURE_FILE.test(file) ? file : [file, ...rest].join('?')).replace(SIZE, '')
    const other = found.get(key)
    if (!other || widthOf(picture) > widthOf(other)) {
      found.set(key, { ...picture, alt: picture.alt ?? other?.alt })
    }
  }
  return [...found.values()]
}

const widthOf = ({ url, width }: Picture): number => width ?? Number(SIZE.exec(url)?.[1] ?? 0)

export const writePicture = ({ url, alt = '' }: Picture): string =>
  `<p><img src="${escapeHtml(url)}" alt="${escapeHtml(alt)}"></p>`
