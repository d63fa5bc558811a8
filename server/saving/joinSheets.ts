import { tidyLine } from './tidyLine'

/**
 * A text that is laid out for a printer, with a form feed after each sheet. What stands above and below the text of
 * each goes, but for the title, and a paragraph that goes over to the next is whole.
 */
export function joinSheets(text: string): string {
  const sheets = text.split('\f').map((it) => it.replace(/^\s*\n/, '').trimEnd())
  const heads = sheets.map((it) => tidyLine(it.split('\n')[0]!))
  const numbers = sheets.map(readNumber)
  // Others put such a sign between their chapters.
  const isNumbered = (at: number) =>
    numbers[at]! + 1 === numbers[at + 1] || numbers[at]! - 1 === numbers[at - 1]
  return sheets
    .map((sheet, at) => {
      const isHead = at > 0 && isNumbered(at) && heads.filter((it) => it === heads[at]).length > 1
      const body = isHead ? sheet.replace(/^.*\n(\s*\n)?/, '') : sheet
      return isNumbered(at) ? body.replace(/\n.*$/, '').trimEnd() : body
    })
    .reduce((whole, sheet, at) => {
      const isWithin = isNumbered(at) && /[\p{L}\d,;]$/u.test(whole)
      const lastLine = whole.slice(whole.lastIndexOf('\n') + 1)
      const isAligned = lastLine.search(/\S/) === sheet.search(/\S/)
      return `${whole}${isWithin && isAligned ? '\n' : '\n\n'}${sheet}`
    })
}

/** It stands apart from the text, or alone. Also verses and sums may count up from sheet to sheet. */
function readNumber(sheet: string): number {
  const [last = '', above = ''] = sheet.split('\n').slice(-2).reverse()
  const isApart = !above.trim() || /^\W*\d+\W*$/.test(last)
  return isApart ? Number(/(?<!\d)(\d+)\W*$/.exec(last)?.[1]) : Number.NaN
}
