import { unescape as unescapeHtml } from 'lodash-es'

export interface PdfText {
  text: string
  /** How many letters are before each page, and in the whole text; none in one that the device got before texts said so. */
  pageStarts: number[]
}

/** While a text is heard, it is asked for every few seconds. */
let last: (PdfText & { html: string }) | undefined

/** The text that the server has made of a PDF, counted as the reading page does. */
export function readPdfText(html: string): PdfText {
  if (last?.html !== html) {
    const pageStarts: number[] = []
    let length = 0
    const paragraphs = html.split('\n').map((paragraph) => {
      const [, marks] = /^<\w+ data-qv-pages="([\d ]+)"/.exec(paragraph) ?? []
      for (const offset of marks?.split(' ') ?? []) {
        pageStarts.push(length + Number(offset))
      }
      const text = unescapeHtml(paragraph.replace(/<[^>]*>/g, ''))
      length += text.length + 1
      return text
    })
    last = { html, text: paragraphs.join('\n'), pageStarts }
  }
  return last
}
