/** Right behind a word or a number. What names a figure or a verse isn't raised, as in "§7", "Fig.7" and "Gen 1:3". */
const BEFORE = /[^\s([/§図表第–-]$/
const NAME = /(\d:|(?<!\p{L})(abb|art|ch|eq|fig|n[or]|pp?|ref|sec|tab|vol)s?\.)$/iu
/** As in "[1, 7". A remark in brackets may have a note. */
const OPEN_BRACKET = /[([][^)\]\p{L}]*$/u
/** Between two marks of one row, as in "1,2" and "3–6". */
const JOINT = /^\s*[,;–-]\s*$/

/** Some sites raise them only by a sheet. Without it, a note on 1961 would make 19612 of it. */
export function raiseNoteMarks(root: ParentNode): void {
  for (const link of root.querySelectorAll(
    'a[href*="#"]:not(sup a, sub a, nav a, li > a:only-child)',
  )) {
    const isMark = /^\s*\d{1,3}\s*$/.test(link.textContent!) && !link.querySelector('sup, sub')
    if (isMark && link.previousSibling?.nodeType === 3 && isRaised(link)) {
      const mark = link.ownerDocument.createElement('sup')
      link.replaceWith(mark)
      mark.append(link)
    }
  }
}

function isRaised({ previousSibling: before }: Element): boolean {
  const other = before?.previousSibling as Element | null | undefined
  if (JOINT.test(before!.textContent!) && other?.matches?.('a, sup')) {
    return other.localName === 'sup'
  }
  let line = ''
  for (let node: Node | null = before; node; node = node.previousSibling) {
    line = node.textContent! + line
  }
  return BEFORE.test(line) && !NAME.test(line) && !OPEN_BRACKET.test(line)
}
