import type { BookArchive } from './BookArchive'
import { type MatchedRule, readLook, readRules } from './matchRules'
import { pictureSize } from './pictureSize'
import type { Chapter } from './tidyChapter'

export const SIZES = /^(width|height)$/
const PIXELS = /^\d+$/
const LENGTH = /^\d*\.?\d+(r?em|ex|px|pt|mm|cm|in)$/i

/**
 * Apps keep the place of a picture by its width alone. Formulas and rare letters are as high as the line that they
 * stand in, and that is often all that a book says of them.
 */
export function sizePictures(
  { pictures, sheets, ownStyles }: Chapter,
  rulesBySheet: Map<string, MatchedRule[]>,
  archive: BookArchive,
): void {
  const rules = [
    ...sheets.flatMap((path) => rulesBySheet.get(path) ?? []),
    ...readRules(ownStyles, SIZES),
  ]
  for (const { element, path } of pictures) {
    const { width, height, style = '' } = element.attribs
    const look = readLook(element, [...rules, ...readRules(`img{${style}}`, SIZES)])
    const size = pictureSize(archive.bytesOf(path))
    const scale = (length: string) =>
      size && `calc(${length} * ${Number((size.width / size.height).toFixed(3))})`
    const isOpen = !look['width'] || look['width'] === 'auto'
    const found =
      (isOpen && LENGTH.test(look['height'] ?? '') && scale(look['height']!)) ||
      (!look['width'] && PIXELS.test(width ?? '') && `${Number(width)}px`) ||
      (!look['width'] && !width && PIXELS.test(height ?? '') && scale(`${Number(height)}px`))
    if (found) {
      element.attribs['style'] = `${style};width:${found}`
    }
  }
}
