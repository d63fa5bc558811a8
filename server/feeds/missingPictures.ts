import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import { isIcon } from '../saving/isIcon'
import { tidyLine } from '../saving/tidyLine'
import type { Picture } from './describeFeed'

const PICTURE_FILE = /\.(?:jpe?g|png|gif|webp|avif)$/i
/** Large hosts send the author's portrait along with every post. */
const PORTRAIT = /gravatar\.com\/avatar/
/** As in "storm-1024x600". */
export const SIZE = /(?<![a-z\d])(\d+)x\d+(?![a-z\d])/i

/** Neither a chart nor an icon. */
export const isPhoto = (picture: Element): boolean =>
  !picture.getAttribute('src')?.startsWith('data:image/svg') && !isIcon(picture)

/** What the first photo of a text shows, where somebody has said so. */
export const describePhoto = (html: string): string =>
  tidyLine(
    [...parseFragment(html).querySelectorAll('img')].find(isPhoto)?.getAttribute('alt') ?? '',
  )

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
