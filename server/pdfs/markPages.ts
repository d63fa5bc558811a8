/**
 * The text of a PDF that says where its pages begin, so that the apps find a page in the text and the other way round.
 * The paragraphs bear the marks as attributes, since places in a text count its letters and elements: in one with
 * "0 310", the next two pages begin at its start and after 310 letters.
 *
 * @param pageStarts How many letters are before each page, and in the whole text.
 */
export function markPages(html: string, pageStarts: number[]): string {
  let page = 0
  let start = 0
  const markParagraph = (paragraph: string): string => {
    const marks: number[] = []
    const next = start + countLetters(paragraph) + 1
    for (; page < pageStarts.length && pageStarts[page]! < next; page++) {
      marks.push(pageStarts[page]! - start)
    }
    start = next
    return marks.length > 0
      ? paragraph.replace(/^<\w+/, `$& data-qv-pages="${marks.join(' ')}"`)
      : paragraph
  }
  return html.split('\n').map(markParagraph).join('\n')
}

const countLetters = (html: string): number =>
  html.replace(/<[^>]*>/g, '').replace(/&#?\w+;/g, '_').length
