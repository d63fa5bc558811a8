import { parseFragment } from '../content/contentDom'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'

const NAMES = /^data-(.*-)?(caption|credit)$/

/** Some houses write what a photo shows, and who took it, only into the page's sheet. */
export function showLateCaptions(document: ParentNode): void {
  for (const place of document.querySelectorAll('figure :empty:not(embed, img, source)')) {
    const lines = [...place.attributes]
      .filter(({ name }) => NAMES.test(name))
      .map(({ value }) => parseFragment(value).textContent!.trim())
    if (lines.some(Boolean) && getLength(place.closest('figure')!) === 0) {
      renameElement(place, 'figcaption').textContent = lines.filter(Boolean).join(' ')
    }
  }
}
