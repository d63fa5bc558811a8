/** Of Unicode's own use, so in no text. */
const MARK = '\uFDD0'

/** Icons that follow one another with no more than so many letters between them, in the page's order. */
export function findRows(document: ParentNode, icons: Element[], mostBetween: number): Element[][] {
  const marks = icons.map((icon) => {
    const mark = icon.ownerDocument.createTextNode(MARK)
    icon.before(mark)
    return mark
  })
  const between = (document.querySelector('body') ?? document).textContent!.split(MARK)
  for (const mark of marks) {
    mark.remove()
  }
  const rows: Element[][] = []
  for (const [at, icon] of icons.entries()) {
    if (at > 0 && between[at]!.replace(/\s/g, '').length <= mostBetween) {
      rows.at(-1)!.push(icon)
    } else {
      rows.push([icon])
    }
  }
  return rows
}
