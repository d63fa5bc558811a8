import { isIcon } from '../saving/isIcon'

/** A blurred preview may only have its own size, and not that of the picture which takes its place. */
const SIZED = ':is(img[style], .is-resized img[width]):not([src*="blur_"])'
/** Some pages write 0 or 1 until the picture is there. */
const OWN_SIZE = /(?<=^|;)\s*(width|height)\s*:\s*(\d\d+(?:\.\d+)?px|\d*\.?\d+r?em)/gi
const LETTERS = 16
/** Others are there to look into, and may have all the room that a phone has. */
const WIDEST_SMALL = 150

/**
 * Apps show no styles of a page. Without them a sign, the picture of a step or a portrait would be as large as its file.
 * A mere attribute may only tell the form of a picture.
 */
export function keepSizes(content: ParentNode): void {
  for (const picture of content.querySelectorAll(SIZED)) {
    const own = readOwnSizes(picture.getAttribute('style') ?? '')
    if (own.size > 0) {
      const [width = 0, height = 0] = ['width', 'height'].map((it) =>
        Number(picture.getAttribute(it)),
      )
      // Blogs that can't measure a drawing write 1.
      const form = width > 1 && height > 1 ? height / width : Number.NaN
      setSize(picture, 'width', own.get('width') ?? own.get('height')! / form)
      setSize(picture, 'height', own.get('height') ?? own.get('width')! * form)
    }
    const width = Number(picture.getAttribute('width'))
    const isOwn = own.size > 0 || picture.closest('.is-resized') !== null
    if (isOwn && width > 1 && width <= WIDEST_SMALL && !isIcon(picture)) {
      picture.setAttribute('data-qv-width', `${width}`)
    }
  }
}

const readOwnSizes = (style: string): Map<string, number> =>
  new Map(
    [...style.matchAll(OWN_SIZE)].map(([, name, size]) => [
      name!.toLowerCase(),
      Number.parseFloat(size!) * (/em$/i.test(size!) ? LETTERS : 1),
    ]),
  )

function setSize(picture: Element, name: string, size: number): void {
  if (size) {
    picture.setAttribute(name, `${Math.round(size)}`)
  } else {
    picture.removeAttribute(name)
  }
}
