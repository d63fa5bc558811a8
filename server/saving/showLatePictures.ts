/** Where scripts find the addresses that they put in as the reader comes near. */
const LATE_ADDRESSES = {
  src: ['data-src', 'data-lazy-src', 'data-original'],
  srcset: ['data-srcset', 'data-lazy-srcset'],
}

/** Some pages show their pictures only by script, and until then something else or nothing. */
export function showLatePictures(document: Document): void {
  for (const picture of document.querySelectorAll('img, source')) {
    for (const [name, lateNames] of Object.entries(LATE_ADDRESSES)) {
      const address = lateNames.map((late) => picture.getAttribute(late)).find(Boolean)
      if (address) {
        picture.setAttribute(name, address)
      }
    }
    // The apps know only one address of a picture.
    const sizes = picture.matches('img') && picture.getAttribute('srcset')
    if (sizes && /^(data:|$)/.test(picture.getAttribute('src') ?? '')) {
      picture.setAttribute('src', sizes.trim().split(/,\s+/).at(-1)!.split(/\s/)[0]!)
    }
  }
  // Readability knows those that follow a picture, which stands for them.
  for (const noscript of document.querySelectorAll('noscript')) {
    const before = noscript.previousElementSibling
    const pictures = noscript.querySelectorAll('img')
    const isPicture = pictures.length === 1 && !noscript.textContent.trim()
    if (isPicture && !isCounter(pictures[0]!) && !before?.matches('img, :has(img)')) {
      noscript.replaceWith(...noscript.childNodes)
    }
  }
}

/** Of a pixel, for those who count visitors. */
const isCounter = (picture: Element): boolean =>
  ['width', 'height'].some((name) => /^[01]$/.test(picture.getAttribute(name) ?? '')) ||
  /display:\s*none/.test(picture.getAttribute('style') ?? '')
