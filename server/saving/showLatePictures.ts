/** Where scripts find the addresses that they put in as the reader comes near. */
const LATE_ADDRESSES = {
  src: ['data-src', 'data-lazy-src', 'data-original'],
  srcset: ['data-srcset', 'data-lazy-srcset'],
}
/** Not a word such as "false", nor a pattern whose "{width}" a script fills in. */
const ADDRESS = /^(?=[^{}]*$).*[./]/s
const COUNTER =
  /^(?!.*\.(jpe?g|png|webp|avif|svg)\b).*\b(pixel|beacon|track(er|ing)?|analytics|collect|idsite)\b/i
const PLACEHOLDER = /^(data:|$)/

/** Some pages show their pictures only by script, and until then something else or nothing. */
export function showLatePictures(document: Document): void {
  const latePictures = new Set<Element | undefined>()
  for (const picture of document.querySelectorAll('img, source')) {
    const firstAddress = picture.getAttribute('src') ?? ''
    for (const [name, lateNames] of Object.entries(LATE_ADDRESSES)) {
      // Readability would take them for addresses, too.
      for (const late of lateNames) {
        if (!ADDRESS.test(picture.getAttribute(late) ?? '')) {
          picture.removeAttribute(late)
        }
      }
      const address = lateNames.map((late) => picture.getAttribute(late)).find(Boolean)
      if (address) {
        picture.setAttribute(name, address)
      }
    }
    // The apps know only one address of a picture.
    const sizes = picture.matches('img') && picture.getAttribute('srcset')
    if (sizes && PLACEHOLDER.test(picture.getAttribute('src') ?? '')) {
      picture.setAttribute('src', sizes.trim().split(/,\s+/).at(-1)!.split(/\s/)[0]!)
    }
    if (PLACEHOLDER.test(firstAddress) || picture.getAttribute('src') !== firstAddress) {
      latePictures.add(picture)
    }
  }
  const findLate = (element: Element | null) => {
    const picture = findOnlyPicture(element)
    return latePictures.has(picture) ? picture : undefined
  }
  for (const noscript of document.querySelectorAll('noscript')) {
    const { previousElementSibling: before, nextElementSibling: after } = noscript
    const picture = findOnlyPicture(noscript)
    const late = findLate(after)
    // In another box it may be the next picture.
    const isSame = late === after || late?.getAttribute('src') === picture?.getAttribute('src')
    if (!picture || isCounter(picture)) {
      noscript.remove()
    } else if (late && isSame && !findLate(before)) {
      after!.remove()
      noscript.replaceWith(...noscript.childNodes)
    } else if (!before?.matches('img, :has(img)')) {
      // Readability knows those that follow a picture, which stands for them.
      noscript.replaceWith(...noscript.childNodes)
    }
  }
}

/** Of an element that shows nothing else. */
function findOnlyPicture(element: Element | null): Element | undefined {
  const pictures = element?.matches('img') ? [element] : (element?.querySelectorAll('img') ?? [])
  return pictures.length === 1 && !element!.textContent.trim() ? pictures[0] : undefined
}

/** Of a pixel, for those who count visitors. */
const isCounter = (picture: Element): boolean =>
  ['width', 'height'].some((name) => /^[01](px)?$/.test(picture.getAttribute(name) ?? '')) ||
  /display:\s*none/.test(picture.getAttribute('style') ?? '') ||
  (!picture.hasAttribute('width') && COUNTER.test(picture.getAttribute('src') ?? ''))
