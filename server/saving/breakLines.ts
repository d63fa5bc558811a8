import { isInline } from './measureText'

/** Also by the classes that many sites have for it, but not only on wide screens, as in "md:whitespace-pre". */
const BREAKING = /white-space:\s*(pre|break)|(?<![\w:])white-?space-(pre|break)/

/** Some pages break the lines of a poem or of their hours where their markup does. */
export function breakLines(text: Element): void {
  const boxes = [
    ...text.querySelectorAll(':is([style*="white-space"], [class*="space-"]):not(pre, pre *)'),
  ].filter((it) => BREAKING.test(`${it.getAttribute('style')} ${it.className}`))
  for (const node of boxes.flatMap((it) => [...it.childNodes])) {
    const words = node.nodeType === 3 ? trimEnds(node) : ''
    if (words.includes('\n')) {
      const [before = '', after = ''] = node.textContent!.split(words)
      const lines = words.split('\n').flatMap((it) => [text.ownerDocument.createElement('br'), it])
      ;(node as Text).replaceWith(before, ...lines.slice(1), after)
    }
  }
}

/** Beside a link or the like, a line may end, too. */
function trimEnds({ textContent, previousSibling, nextSibling }: Node): string {
  const isInLine = (node: Node | null) => node?.nodeType === 1 && isInline(node) && !isBreak(node)
  const words = isInLine(previousSibling) ? textContent! : textContent!.trimStart()
  return isInLine(nextSibling) ? words : words.trimEnd()
}

export const isBreak = (node: Node | null): boolean => node?.nodeName === 'BR'
