/*
 * Checks that notes at the foot of a page neither cut the sentence above them nor lose their own
 * ends on the next page. Three pages are drawn with text of size 12 and notes of size 9, read by
 * `readPdf`, and compared by paragraphs and page starts.
 */
import { expect, test } from 'vitest'
import { writePdf } from '../../tests/pdf/writePdf'
import { readPdf } from './readPdf'

/** A page with its text at the top, and its notes at the foot. */
function writePage(text: string[], notes: string[], step: number): { content: string } {
  const write = (lines: string[], size: number, step: number) =>
    `/F ${size} Tf ${lines.map((line) => `0 -${step} Td (${line}) Tj`).join(' ')}`
  // The first note stands 6 + 11 = 17 points below the text, which is the step of the third case:
  // there the gap tells nothing, and the size must.
  return { content: `BT 60 780 Td ${write(text, 12, step)} 0 -6 Td ${write(notes, 9, 11)} ET` }
}

test.each([
  ['wide apart', 28],
  ['close', 14],
  ['as far apart as the notes from them', 17],
])(
  'a sentence goes on over the notes at the foot of its page, where lines stand %s',
  async (_, step) => {
    // Note 2 ends its page without a full stop, so "council of the town." belongs to it although
    // it has no number.
    const pages = [
      writePage(
        [
          'The harbour was quiet for three winters, and',
          'nobody came by.1 All the boats lay on the',
        ],
        [
          '1 See the diary.',
          '2 The lamps were lit in the first of the winters, as',
          'the keeper says in his letters to the',
        ],
        step,
      ),
      writePage(
        [
          'sand until the tide came back, as it does here.',
          'The keeper had left the tower for the other one,',
        ],
        ['council of the town.', '3 See the diary of the keeper.'],
        step,
      ),
      writePage(['which had no lamps and no stairs, but a bed.'], [], step),
    ]
    const { html, pageStarts } = await readPdf(writePdf(pages))
    const paragraphs = html.replace(/<\/?p>/g, '').split('\n')
    expect(paragraphs).toEqual([
      'The harbour was quiet for three winters, and nobody came by.1 All the boats lay on the ' +
        'sand until the tide came back, as it does here. The keeper had left the tower for the other one, ' +
        'which had no lamps and no stairs, but a bed.',
      '1 See the diary.',
      '2 The lamps were lit in the first of the winters, as the keeper says in his letters to the council of the town.',
      '3 See the diary of the keeper.',
    ])
    const places = ['sand until', 'which had'].map((words) => paragraphs[0]!.indexOf(words))
    // The notes come after the whole text, so the starts are places in the first paragraph.
    expect(pageStarts).toEqual([0, ...places, paragraphs.join('\n').length])
  },
)
