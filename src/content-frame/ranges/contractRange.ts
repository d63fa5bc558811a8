import { isImageElement } from '#/content-frame/dom'
import { type Content, getContentsInRange, getPartInContent } from '#/content-frame/ranges/contents'
import { getRangeUnion } from '#/content-frame/ranges/ranges'

/**
 * From the first letter or picture of the range to its last; nothing when it has none. Browsers let
 * selections end in white space, in the next paragraph or in a handle, and no such place is stored.
 */
export function contractRange(range: Range): Range | undefined {
  const contents = getContentsInRange(range)
  const first = getFirstVisiblePart(range, contents)
  const last = getFirstVisiblePart(range, contents.reverse())
  return first && last && getRangeUnion(first, last)
}

function getFirstVisiblePart(range: Range, contents: Content[]): Range | undefined {
  for (const content of contents) {
    const part = getPartInContent(range, content)
    if (isImageElement(content)) {
      return part
    }
    const [from, text] = [part.startOffset, part.toString()]
    if (text.trim() !== '') {
      part.setStart(content, from + text.search(/\S/))
      part.setEnd(content, from + text.trimEnd().length)
      return part
    }
  }
  return undefined
}
