import { markSource } from './drawFormulas'

/** Only a site's script knows them for formulas. */
const SOURCES = `.ztext-math[data-tex], d-math, embed-katex, embed-katex > eq, #task-statement var:not(pre *)`
/** So centred formulas end on one site. */
const END_OF_LINE = /\\\\\s*$/
/** Of problems and posts on one site for programmers, whose formulas have marks of their own. */
const MARKED = '.problem-statement, .ttypography'
const MARKS = /(\${6}|\${3})([^$]+)\1/g

/** Some sites write formulas in ways of their own. */
export function markNamedSources(content: ParentNode): void {
  for (const formula of content.querySelectorAll(`:is(${SOURCES}):not(:has(*))`)) {
    const source = formula.getAttribute('data-tex') ?? formula.textContent!
    const isBlock = formula.matches('[block], [display-mode]') || END_OF_LINE.test(source)
    const marked = formula.ownerDocument.createElement('span')
    marked.className = 'math'
    marked.textContent = markSource(source.replace(END_OF_LINE, ''), isBlock)
    formula.replaceWith(marked)
  }
  for (const box of content.querySelectorAll(MARKED)) {
    // The light parser starts a new text at each "&lt;".
    box.normalize()
    for (const part of [box, ...box.querySelectorAll(':not(pre, pre *, code)')]) {
      for (const node of part.childNodes) {
        if (node.nodeType === 3 && node.textContent!.includes('$$$')) {
          node.textContent = node.textContent!.replace(MARKS, (_, marks: string, source: string) =>
            markSource(source, marks.length > 3),
          )
        }
      }
    }
  }
}
