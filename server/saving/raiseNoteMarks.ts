/** Right behind a word or a number, and in no box of its own. */
const BEFORE = /[^\s([/-]$/

/** Some sites raise them only by a sheet. Without it, a note on 1961 would make 19612 of it. */
export function raiseNoteMarks(root: ParentNode): void {
  for (const link of root.querySelectorAll(
    'a[href*="#"]:not(sup a, sub a, nav a, li > a:only-child)',
  )) {
    const before = link.previousSibling
    const isMark = /^\s*\d{1,3}\s*$/.test(link.textContent!) && !link.querySelector('sup, sub')
    if (isMark && before?.nodeType === 3 && BEFORE.test(before.textContent!)) {
      const mark = link.ownerDocument.createElement('sup')
      link.replaceWith(mark)
      mark.append(link)
    }
  }
}
