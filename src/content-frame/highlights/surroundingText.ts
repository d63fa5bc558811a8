import { getClosestHTMLElement } from '#/content-frame/dom'
import { getHighlightElementsForId } from '#/content-frame/highlights/highlightElements'
import { highlightCustomChildSelector } from '#/content-frame/highlights/markup'
import { renderHighlight } from '#/content-frame/highlights/pageHighlights'
import { getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { focusableTags } from '#/content-frame/scrolling/centredElement'
import { convertHtmlToText } from '#/content-frame/selection/convertHtmlToText'

const MOST_BLOCKS = 4
const MOST_CHARACTERS = 1500
/** A word is not cut when the text ends at most this much earlier. */
const FEWEST_CHARACTERS = 1200

/** Letters and posts often know no paragraphs. */
const BLOCKS = new Set([...focusableTags, 'DD', 'DIV', 'DT', 'PRE', 'TD', 'TH'])

/** The paragraphs that the highlight stands in. */
export async function getSurroundingTextForHighlight(id: string): Promise<string | undefined> {
  const { container, documentUrl } = getOpenDocumentOrThrow()
  try {
    await renderHighlight(id)
  } catch {
    // Its text is not in the document, and so nothing is around it.
    return undefined
  }
  const blocks = new Set(
    getHighlightElementsForId(id).map(
      (element) =>
        getClosestHTMLElement(element, ({ tagName }) => BLOCKS.has(tagName), container) ??
        container,
    ),
  )
  const texts = [...blocks]
    // A link may count as a block inside its paragraph.
    .filter((block) => ![...blocks].some((other) => other !== block && other.contains(block)))
    .map((block) => convertHtmlToText(getDocumentHtml(block), documentUrl ?? ''))
    .filter((text) => text !== '')
  return texts.length > 0 ? shorten(texts.slice(0, MOST_BLOCKS).join('\n\n')) : undefined
}

/** Without the handles and icons of highlights. */
function getDocumentHtml(block: Element): string {
  const copy = block.cloneNode(true) as Element
  for (const child of copy.querySelectorAll(highlightCustomChildSelector)) {
    child.remove()
  }
  return copy.innerHTML
}

function shorten(text: string): string {
  if (text.length <= MOST_CHARACTERS) {
    return text
  }
  const start = text.slice(0, MOST_CHARACTERS)
  const lastSpace = start.lastIndexOf(' ')
  return `${lastSpace > FEWEST_CHARACTERS ? start.slice(0, lastSpace) : start}…`
}
