/*
 * Runs in the browser and gives the position tests their hold on the page: one root element,
 * helpers that fill, search, highlight and describe it, and the modules under test, all put on
 * window. The helpers share that root, so setContent comes first and replaces what an earlier test
 * left.
 */
import * as cleanUp from '#/content-frame/highlights/cleanUpHtml'
import { makeResizeHandleHtml } from '#/content-frame/highlights/markup'
import * as canonical from '#/content-frame/positions/canonicalPositions'
import * as plain from '#/content-frame/positions/serializedPositions'
import { contractRange } from '#/content-frame/ranges/contractRange'
import { findText } from '#/content-frame/ranges/findText'
import * as ranges from '#/content-frame/ranges/ranges'
import * as textNodes from '#/content-frame/ranges/textNodes'

const root = document.createElement('div')
document.body.append(root)

function setContent(html: string): void {
  root.className = ''
  root.innerHTML = html
}

function find(text: string): Text {
  // Takes the first text that contains the words. Once a highlight has cut a text, it has to be
  // asked for by one of its pieces.
  const node = textNodes.getTextNodes(root).find(({ data }) => data.includes(text))
  if (!node) throw new Error(`There is no "${text}"`)
  return node
}

/** Draws a highlight as the page does, with its handles and icons. */
function highlight(text: string): void {
  const elements = textNodes.wrapTextInRange(findText(root, text)!, () => {
    const element = document.createElement('qv-highlight')
    element.className = 'qv-highlight'
    return element
  })
  // A highlight over several texts has several elements: the first gets the start handle, the last
  // the icon and the end handle. Within a single text both are the same element.
  elements[0]!.insertAdjacentHTML('afterbegin', makeResizeHandleHtml('start'))
  elements
    .at(-1)!
    .insertAdjacentHTML(
      'beforeend',
      `<span class="qv-highlight-icon-wrapper" aria-hidden="true"><svg></svg></span>${makeResizeHandleHtml('end')}`,
    )
}

function removeHighlights(): void {
  // Handles and icons are found by their place inside a highlight, so they must go before it is
  // unwrapped, or they would stay behind in the text.
  for (const child of root.querySelectorAll('qv-highlight > span')) child.remove()
  for (const element of root.querySelectorAll('qv-highlight')) textNodes.unwrapElement(element)
}

/** "wor^ld": the characters on either side of the place. */
function show({ node, offset }: ranges.DomPosition): string {
  // The root gets a name of its own, since a chapter's container is a div as well.
  return node instanceof Text
    ? `${node.data.slice(0, offset)}^${node.data.slice(offset)}`
    : `<${node === root ? 'root' : node.nodeName.toLowerCase()}>${offset}`
}

const helpers = {
  ...{ root, setContent, find, highlight, removeHighlights, show, findText },
  ...{ cleanUp, canonical, plain, ranges, textNodes, contractRange },
}
/**
 * Gives the tests, which meet these helpers only inside the page, their types.
 */
export type PositionsPage = typeof helpers
Object.assign(window, { helpers })
