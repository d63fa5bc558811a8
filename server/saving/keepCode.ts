import { fieldToCode } from './fieldToCode'
import { renameElement } from './renameElement'

/** Old blogs have code in them, which a script colours. In a form it is a field for one. */
const LATE_CODE =
  'textarea[name="code"]:not(form *), script[type="syntaxhighlighter"], script[type="text/plain"][class*="language-"]'
/** Blogs hold the code once more, unseen, for whoever copies it. */
const COPIES = `:has(.crayon-line) > * > textarea:is(.crayon-plain, .urvanov-syntax-highlighter-plain),
  .code-block-pro-copy-button, .wp_syntax:has(pre) > .theCode`
/** Only a site's styles make code of these. */
const LINE = '.fragment .line:not(a), .crayon-line, .ql-code-block, td.blob-code, td.lines-code'
const BOX = '.fragment, .ql-code-block-container, table'
/** Of lines. A number has its own cell, box or piece of the line. */
const NUMBERS =
  'td:is([class*="gutter"], [class*="lineno"], .lntd, .wp_syntax .line_numbers):not(:last-child)'
const NUMBER_NAME = /gutter|line-?num|lineno|ln-num|^ln$/
/** Some plugins take away the sign for its end. */
const MARKED_LINE = '.highlight-line, [class$="code-line"]'
/** Right behind a number. A list has a blank or a point there. */
const START_OF_CODE = /^(\p{L}|[{[#@]|<\D)/u
/** What a program has coloured, as a piece of the code itself. */
const COLOURED = '.token, [class^="hljs-"], [style^="color:"], [style^="--shiki"]'
/** As editors write what is copied from them. */
const PASTED = /^(?=.*monospace).*white-space:\s*pre\s*(;|$)/is
/** Shows where somebody points at a word. */
const HINT = '.ttc, .twoslash-popup-container'
/** Coloured by a script, whose sheet gives it lines. */
const BARE_CODE = 'code[class*="language-"]:not(pre *)'
const REMOVED = '.diff.remove, .highlight.del'
const ADDED = '.diff.add, .highlight.ins'

/** Code keeps its lines, however the site has drawn them, and nothing else. */
export function keepCode(document: ParentNode): void {
  for (const copy of document.querySelectorAll(COPIES)) {
    copy.remove()
  }
  for (const field of document.querySelectorAll(LATE_CODE)) {
    fieldToCode(field)
  }
  for (const code of document.querySelectorAll(BARE_CODE)) {
    const words = code.textContent!.trim()
    if (words.includes('\n') && words === code.parentElement!.textContent!.trim()) {
      const box = code.ownerDocument.createElement('pre')
      code.replaceWith(box)
      box.append(code)
    }
  }
  for (const code of document.querySelectorAll('d-code[block]')) {
    renameElement(code, 'pre')
  }
  for (const hint of document.querySelectorAll(HINT)) {
    hint.remove()
  }
  for (const number of document.querySelectorAll(NUMBERS)) {
    if (isNumber(number)) {
      number.remove()
    }
  }
  for (const box of document.querySelectorAll('pre, .fragment')) {
    for (const beside of [box.previousElementSibling, box.nextElementSibling]) {
      if (beside && NUMBER_NAME.test(beside.className) && isNumber(beside)) {
        beside.remove()
      }
    }
    removeNumbers(box)
    removeUnnamedNumbers(box)
  }
  const boxes = [...document.querySelectorAll(LINE)]
    .filter((it) => !it.closest('pre'))
    .map((it) => it.closest(BOX) ?? it.parentElement!)
  for (const box of new Set(boxes)) {
    const code = box.ownerDocument.createElement('pre')
    code.append(...[...box.querySelectorAll(LINE)].map((line) => renameElement(line, 'div')))
    box.replaceWith(code)
  }
  for (const box of document.querySelectorAll('div[style*="white-space"]:not(pre *)')) {
    if (PASTED.test(box.getAttribute('style')!)) {
      renameElement(box, 'pre')
    }
  }
  for (const code of document.querySelectorAll('pre')) {
    markChanges(code)
    endLines(code)
  }
}

const isNumber = (part: Element): boolean => /^[\d\s]*$/.test(part.textContent!)

/** Where the lines themselves have such a name, all of the code does, and only styles number them. */
function removeNumbers(box: Element): void {
  const names = [...box.querySelectorAll('[class]')].flatMap((it) => [...it.classList])
  for (const name of new Set(names.filter((it) => NUMBER_NAME.test(it)))) {
    const parts = [...box.getElementsByClassName(name)]
    const isBesideCode =
      countSigns([...parts, ...box.querySelectorAll('button')]) < countSigns([box])
    if (isBesideCode && !parts.some((it) => /\p{L}/u.test(it.textContent!))) {
      for (const number of parts.filter(isNumber)) {
        number.remove()
      }
    }
  }
}

/** Many blogs have copied an example that numbers its lines so. */
function removeUnnamedNumbers(box: Element): void {
  const lines = [...(box.querySelector('code') ?? box).children]
  const numbers = lines.map((it) => it.firstElementChild)
  // Only further lines tell whether somebody counts, or rolls "1d6".
  if (lines.length === 1 && numbers[0]?.matches(COLOURED)) {
    return
  }
  if (
    numbers.every((it, at) => it?.textContent === `${at + 1}` && !it.previousSibling) &&
    numbers.some((it) => START_OF_CODE.test(it!.nextSibling?.textContent ?? ''))
  ) {
    for (const number of numbers) {
      number!.remove()
    }
  }
}

const countSigns = (parts: Element[]): number =>
  parts
    .map((it) => it.textContent)
    .join('')
    .replace(/\s/g, '').length

/** Mostly, styles alone tell old lines from new ones. */
function markChanges(code: Element): void {
  if (code.querySelector(`${REMOVED}, ${ADDED}`) && !code.querySelector('.diff-prefix')) {
    for (const line of code.querySelectorAll('.line, .ec-line')) {
      line.prepend(line.matches(REMOVED) ? '- ' : line.matches(ADDED) ? '+ ' : '  ')
    }
  }
}

/** Where each line, or each form of the same example, has a box, the innermost first. */
function endLines(code: Element): void {
  for (const end of code.querySelectorAll('br')) {
    end.replaceWith('\n')
  }
  for (const line of [...code.querySelectorAll('div, p, pre, td, tr, table, tbody')].reverse()) {
    if (line.localName !== 'td' && !line.textContent!.endsWith('\n')) {
      line.append('\n')
    }
    line.replaceWith(...line.childNodes)
  }
  for (const part of code.querySelectorAll('span.line + span.line, code + code')) {
    const before = part.previousSibling!
    if (before === part.previousElementSibling && !before.textContent!.endsWith('\n')) {
      part.before('\n')
    }
  }
  for (const line of code.querySelectorAll(MARKED_LINE)) {
    const next = line.nextSibling
    if (next && !/\n$/.test(line.textContent!) && !next.textContent!.startsWith('\n')) {
      line.after('\n')
    }
  }
}
