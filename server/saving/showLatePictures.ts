import { SENTENCE } from './measureText'
import { renameElement } from './renameElement'

/** Where scripts find the addresses that they put in as the reader comes near. */
const LATE_ADDRESSES = {
  src: ['data-native-src', 'data-src', 'data-lazy-src', 'data-lazy', 'data-original'],
  srcset: ['data-srcset', 'data-lazy-srcset'],
}
/** Sites name elements of their own. */
const OWN_PICTURE = /^(?!amp-)[a-z]+-(image|img)$/
/** Not a word such as "false", nor a pattern whose "{width}" a script fills in. */
const ADDRESS = /^(?=[^{}]*$).*[./]/s
/** Whatever the attribute is called. */
const PICTURE = /^[^\s{}]+\.(avif|gif|jpe?g|png|webp)([?/]\S*)?$/i
/** As in "/wiki/File:Ducks.jpg": what a wiki tells of the picture. */
const PAGE_OF_PICTURE = /^[^?]*:[^/?]+(\?|$)/
/** The first of several, as in '{"https://site.example/a.jpg":{"width":800}}'. */
const PICTURE_IN_DATA = /^[[{].*?"((?:https?:)?\/\/[^\s"]+)"/s
/** Of a picture whose address doesn't tell that it is one. */
const LATE_NAME = /^data-(defer|delay|lazy)/
const WHOLE_ADDRESS = /^(https?:\/)?\/[^\s{}]+$/i
/** Only what is certain: there are pictures of beacons and railway tracks. */
const COUNTER = /^(https?:)?\/\/[^/]+\/(beacon|collect|pixel|track)\?|[?&]idsite=/i
/** Blogs that can't tell the size of a drawing write 1. */
const DRAWING = /\.svg([?#]|$)/i
const PLACEHOLDER =
  /^(data:|$)|\/pagespeed_static\/|((?<![a-z\d])(blank|dummy|loader|loading|placeholder|spacer|spinner|transparency)|(?<=(^|\/)[\dx_-]*)transparent)[^/]*\.(gif|png|svg)(\?.*)?$|(?<=^|\/)(1x1|gr[ae]y|lazy|pixel|trans)\.(gif|png)$/i
/** A blurred preview, behind the address of the whole picture. */
const PREVIEW = /(?<=\.(avif|gif|jpe?g|png|webp))\/v1\/[a-z]+\/[^/]*blur_.*$/i
/** Galleries of one program for sites have it beside the picture. */
const PICTURE_OF_GALLERY = '[data-hook="gallery-item-image-img"]'
const PREVIEW_OF_GALLERY = '[data-hook="gallery-item-image-img-preload"]'
const BACKGROUND = /background(-image)?:\s*url\(\s*["']?([^"')]+)/i
/** Other backgrounds are mostly the site's. */
const DRAWN = '[role="img"][style], figure [style], [data-original]:not(a, a *)'
/** What differs between the addresses of one picture in several sizes. */
const SIZES =
  /^(https?:)?\/\/[^/]+|\.(avif|gif|jpe?g|png|webp)(\?.*)?$|(?<=\/)[a-z]+_[^/,]+(,[a-z]+_[^/,]+)+(?=\/)|(?<![a-z\d])((w|h|q|max|width|height|size|quality)[-_/=]\d{2,}|\d+x\d*|\d+px|blur(red)?|full|large|lqip|original|preview|small|thumb(nail)?s?|tiny)(?![a-z\d])/gi

/** Some pages show their pictures only by script, and until then something else or nothing. */
export function showLatePictures(document: ParentNode): void {
  const ownPictures = [...document.querySelectorAll('[src]')].filter((it) =>
    OWN_PICTURE.test(it.localName),
  )
  for (const picture of [...document.querySelectorAll('amp-img, amp-anim'), ...ownPictures]) {
    // In it stands the same for those without scripts.
    picture.replaceChildren()
    if (picture.getAttribute('layout') === 'responsive') {
      // They only tell its form.
      picture.removeAttribute('width')
      picture.removeAttribute('height')
    }
    renameElement(picture, 'img')
  }
  for (const drawing of document.querySelectorAll('object[type^="image/"]')) {
    // For browsers that don't draw.
    const picture = drawing.querySelector('img')
    if (picture) {
      drawing.replaceWith(picture)
    } else {
      drawing.replaceChildren()
      renameElement(drawing, 'img').setAttribute('src', drawing.getAttribute('data') ?? '')
    }
  }
  for (const box of document.querySelectorAll(`:is(${DRAWN}):not(img, source, svg)`)) {
    const address =
      box.getAttribute('data-original') ?? BACKGROUND.exec(box.getAttribute('style') ?? '')?.[2]
    const isPhoto =
      box.matches('[role="img"]') || (PICTURE.test(address ?? '') && !box.textContent!.trim())
    if (address && isPhoto && !box.querySelector('embed, img, video')) {
      writePicture(box, address, box.getAttribute('aria-label'))
    }
  }
  for (const link of [...document.querySelectorAll('a[href]')].filter(isPicture)) {
    writePicture(link, link.getAttribute('href')!, link.getAttribute('title'))
  }
  for (const preview of document.querySelectorAll(PREVIEW_OF_GALLERY)) {
    const picture = preview.closest('[data-hook="image-item"]')?.querySelector(PICTURE_OF_GALLERY)
    if (picture && PREVIEW.test(getAddress(preview))) {
      // The picture itself is cut to its place.
      ;(picture.closest('picture') ?? picture).remove()
    } else if (picture) {
      preview.remove()
    }
  }
  for (const picture of document.querySelectorAll('img, source')) {
    if (PREVIEW.test(getAddress(picture))) {
      picture.setAttribute('src', getAddress(picture).replace(PREVIEW, ''))
    }
    for (const [name, lateNames] of Object.entries(LATE_ADDRESSES)) {
      const address = lateNames
        .map((late) => picture.getAttribute(late) ?? '')
        .find((it) => ADDRESS.test(it))
      if (address) {
        picture.setAttribute(name, address)
      }
    }
    const others = [...picture.attributes]
      .map(({ name, value }) => ({ name, value: PICTURE_IN_DATA.exec(value)?.[1] ?? value }))
      .filter(
        ({ name, value }) =>
          (/^data-|-src$/.test(name) && PICTURE.test(value)) ||
          (LATE_NAME.test(name) && WHOLE_ADDRESS.test(value)),
      )
    // Another may be what the page offers to those who share it.
    const other = others.find(({ name }) => name.endsWith('-src')) ?? others[0]
    if (other && picture.matches('img') && PLACEHOLDER.test(getAddress(picture))) {
      picture.setAttribute('src', other.value)
    }
    // The apps know only one address of a picture.
    const sizes =
      picture.matches('img') &&
      (picture.getAttribute('srcset') ||
        picture.closest('picture')?.querySelector('source')?.getAttribute('srcset'))
    const [isLate, areSizesLate] = Object.values(LATE_ADDRESSES).map((lateNames) =>
      lateNames.some((late) => ADDRESS.test(picture.getAttribute(late) ?? '')),
    )
    if (sizes && ((areSizesLate && !isLate) || PLACEHOLDER.test(getAddress(picture)))) {
      picture.setAttribute('src', sizes.trim().split(/,\s+/).at(-1)!.split(/\s/)[0]!)
    }
  }
  for (const noscript of document.querySelectorAll('noscript')) {
    const picture = findOnlyPicture(noscript)
    if (!picture || isCounter(picture)) {
      noscript.remove()
      continue
    }
    const neighbours = [noscript.previousElementSibling, noscript.nextElementSibling]
    const twin =
      neighbours.flatMap(findPictures).find((it) => isSame(it, picture)) ??
      neighbours.map(findOnlyPicture).find((it) => it && PLACEHOLDER.test(getAddress(it)))
    if (twin) {
      ;(twin.closest('picture') ?? twin).replaceWith(picture)
      noscript.remove()
    } else {
      noscript.replaceWith(...noscript.childNodes)
    }
  }
  // One stands beside each picture of some sites, and would pass for words about it.
  for (const script of document.querySelectorAll('script[type="module"]')) {
    script.remove()
  }
  for (const picture of document.querySelectorAll('img')) {
    if (isFirstLook(picture)) {
      picture.remove()
    }
  }
}

/** As in "grey-placeholder.png"; but "blank-page.png" may show how one makes an empty page. */
const NAME_OF_PLACEHOLDER =
  /(^|\/|[^a-z\d])(1x1|blank|dummy|gr[ae]y|lazy|loader|loading|pixel|placeholder|spacer|spinner|trans(parent|parency)?)\.(gif|png|svg)(\?.*)?$/i

/** Of one other picture, which takes its place. A small drawing in the page itself is one where programs don't read it. */
function isFirstLook(picture: Element): boolean {
  const isPlaceholder = (it: Element) =>
    NAME_OF_PLACEHOLDER.test(getAddress(it)) ||
    (getAddress(it).startsWith('data:') && it.getAttribute('aria-hidden') === 'true')
  const { parentElement: parent } = picture
  // It may have a box of its own in that of the picture.
  const box = parent!.childElementCount === 1 ? parent!.parentElement : parent
  return (
    isPlaceholder(picture) &&
    findPictures(box).filter((it) => !isPlaceholder(it)).length === 1 &&
    (!box!.textContent.trim() || isAboveCredit(picture))
  )
}

/** The picture that follows has its maker's name in the same box. */
const isAboveCredit = ({ parentElement: box, nextElementSibling: next }: Element): boolean =>
  next?.matches('img, picture') === true &&
  box!.closest('figure') !== null &&
  !box!.querySelector('figcaption') &&
  box!.textContent.trim().length < SENTENCE

/** Without words it shows the picture that it leads to, unless it only enlarges the one beside it. */
const isPicture = (link: Element): boolean =>
  PICTURE.test(link.getAttribute('href')!) &&
  !PAGE_OF_PICTURE.test(link.getAttribute('href')!) &&
  !link.textContent.trim() &&
  !link.querySelector('img, svg, video, i') &&
  findPictures(link.parentElement).length === 0

function writePicture(place: Element, address: string, words: string | null): void {
  const picture = place.ownerDocument.createElement('img')
  picture.setAttribute('src', address)
  picture.setAttribute('alt', words ?? '')
  place.replaceWith(picture)
}

const findPictures = (element: Element | null): Element[] =>
  element?.matches('img') ? [element] : [...(element?.querySelectorAll('img') ?? [])]

/** Of an element that shows nothing else. */
function findOnlyPicture(element: Element | null): Element | undefined {
  const pictures = findPictures(element)
  return pictures.length === 1 && !element!.textContent.trim() ? pictures[0] : undefined
}

const getAddress = (picture: Element): string => picture.getAttribute('src') ?? ''

/** Also in another size. */
function isSame(...pictures: [Element, Element]): boolean {
  const [a, b] = pictures.map((picture) =>
    getAddress(picture)
      .replace(SIZES, '')
      .replace(/[^\p{L}\p{N}]+/gu, '-')
      .replace(/-$/, ''),
  ) as [string, string]
  // Of two numbers either may be that of the picture.
  const withoutNumber = (name: string) => name.replace(/-\d{2,4}$/, '')
  return a === b || withoutNumber(a) === b || a === withoutNumber(b)
}

/** Of a pixel, for those who count visitors. */
export const isCounter = (picture: Element): boolean =>
  (!DRAWING.test(getAddress(picture)) &&
    ['width', 'height'].some((name) => /^[01](px)?$/.test(picture.getAttribute(name) ?? ''))) ||
  /display:\s*none/.test(picture.getAttribute('style') ?? '') ||
  (!picture.hasAttribute('width') && COUNTER.test(getAddress(picture)))
