import { renameElement } from './renameElement'

const TABLE = ':is([role="table"], [role="grid"], [role="treegrid"]):not(table)'
const HEAD = '[role="columnheader"], [role="rowheader"]'
const CELL = `[role="cell"], [role="gridcell"], ${HEAD}`

/** Some sites make their tables of boxes. Without the site's sheet, these would be a list of single words. */
export function makeTables(root: ParentNode): void {
  for (const box of [...root.querySelectorAll(TABLE)].reverse()) {
    const rows = [...box.querySelectorAll('[role="row"]:not(tr)')].map((row) => ({
      row,
      cells: [...row.querySelectorAll(CELL)],
    }))
    const isWhole = rows.every(
      ({ row, cells }) => countLetters(row) === cells.map(countLetters).reduce((a, b) => a + b, 0),
    )
    // Its pictures are larger below one another.
    const isGallery = box.querySelector('img') && !box.querySelector(HEAD)
    if (isWhole && !isGallery && rows.some(({ cells }) => cells.length > 1)) {
      const table = box.ownerDocument.createElement('table')
      // What else the box holds, such as the table's name, stays where it is.
      const first = [...box.children].find((it) => it.contains(rows[0]!.row))!
      first.before(table)
      for (const { row, cells } of rows) {
        table.append(row)
        renameElement(row, 'tr').replaceChildren(...cells.map(toCell))
      }
      renameElement(box, 'div')
    }
  }
}

const countLetters = (part: Element): number => part.textContent!.replace(/\s+/g, '').length

function toCell(box: Element): Element {
  const cell = renameElement(box, box.matches(HEAD) ? 'th' : 'td')
  for (const name of ['colspan', 'rowspan']) {
    const span = box.getAttribute(`aria-${name}`)
    if (span) {
      cell.setAttribute(name, span)
    }
  }
  return cell
}
