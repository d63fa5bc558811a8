import { createRange } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'

/** White space differs with the layout; word joiners stand only in the handles of highlights. */
const UNCOUNTED = /[\s\u2060]/

const strip = (text: string) => text.replace(new RegExp(UNCOUNTED, 'g'), '')

/** The first place where the text stands, also across paragraphs. */
export function findText(container: Node, text: string): Range | undefined {
  const wanted = strip(text)
  const nodes = getTextNodes(container)
  const start =
    wanted === ''
      ? -1
      : nodes
          .map((node) => strip(node.data))
          .join('')
          .indexOf(wanted)
  if (start < 0) {
    return undefined
  }
  const first = locate(nodes, start)
  const last = locate(nodes, start + wanted.length - 1)
  return createRange(first, { node: last.node, offset: last.offset + 1 })
}

/** Where the counted character with this number stands. */
function locate(nodes: Text[], number: number): { node: Text; offset: number } {
  let remaining = number
  for (const node of nodes) {
    for (let offset = 0; offset < node.length; offset++) {
      if (!UNCOUNTED.test(node.data[offset]!) && remaining-- === 0) {
        return { node, offset }
      }
    }
  }
  throw new Error('The text changed while it was searched')
}
