/*
 * Checks which lines set in Courier readPdf turns into a pre element, and that their text keeps
 * its columns. writeMixed draws the sample lines as PDF operators, writePdf makes a file of them,
 * and read returns the HTML to compare. The last test also hands the page starts to markPages.
 */
import { expect, test } from 'vitest'
import { writePdf } from '../../tests/pdf/writePdf'
import { markPages } from './markPages'
import { readPdf } from './readPdf'

const COURIER = '/C<</Type/Font/Subtype/Type1/BaseFont/Courier>>'

/** Lines of text, and of code after ">", whose blanks are drawn only within it. */
function writeMixed(lines: string[], gap = 0): string {
  // Courier's letters are 0.6 of their size wide, so 6 points at size 10: four blanks after ">"
  // move the line in by 24, and the last Td takes that back for the next line. The gap is added
  // only where text and code meet, so 12 makes a step of 26 there.
  const drawn = lines.map((line, index) => {
    const isCode = line.startsWith('>')
    const text = line.replace(/^> */, '')
    const indent = isCode ? (line.length - text.length - 1) * 6 : 0
    const step = 14 + (index > 0 && isCode !== lines[index - 1]!.startsWith('>') ? gap : 0)
    return `${indent} -${step} Td /${isCode ? 'C' : 'F'} 10 Tf (${text}) Tj ${-indent} 0 Td`
  })
  return `BT 60 780 Td ${drawn.join(' ')} ET`
}

const read = async (lines: string[], gap?: number) =>
  (await readPdf(writePdf([{ content: writeMixed(lines, gap), fonts: COURIER }]))).html

const TEXT = [
  'The harbour was quiet for three winters, and nobody',
  'came by. Then somebody wrote this:',
]
const PARAGRAPH = `<p>${TEXT.join(' ')}</p>`
const CODE = ['>for boat of boats:', '>    if boat.leaks:', '>        mend boat', '>sail()']
/**
 * Only the ">" is cut off, so the indentation is part of what is expected.
 */
const LISTING = `<pre>${CODE.map((line) => line.slice(1)).join('\n')}</pre>`

test.each([
  ['with room above it', 12],
  ['as close as other lines', 0],
])('each line of code is one in the text, with its indentation: %s', async (_, gap) => {
  expect(await read([...TEXT, ...CODE, ...TEXT], gap)).toBe(
    [PARAGRAPH, LISTING, PARAGRAPH].join('\n'),
  )
})

test('code that a browser draws word by word keeps its columns, and LaTeX’s has no blanks beside signs', async () => {
  // In the first sample "tide" ends 24 points in and "4.12" begins at 60. The 36 points between
  // them are six blanks.
  const readLine = async (drawn: string) => {
    const content = `${writeMixed(TEXT)} BT /C 10 Tf 60 700 Td ${drawn} ET`
    const { html } = await readPdf(writePdf([{ content, fonts: COURIER }]))
    return /<pre>(.*)<\/pre>/s.exec(html)?.[1]
  }
  expect(await readLine('(tide) Tj 60 0 Td (4.12) Tj 30 0 Td (m) Tj')).toBe('tide      4.12 m')
  // Negative numbers in a TJ array move on by thousandths of the size: -80 is 0.8 points and -140
  // is 1.4, too little for a blank. The 7.6 points before "=" do make one.
  const [boat, log] = ['boat', 'log'].map((word) => [...word].map((it) => `(${it})`).join(' -80 '))
  const spaced = `[${boat}] TJ 34 0 Td (=) Tj 14 0 Td [${log} -140 (\\() -140 ${boat} -140 (\\))] TJ`
  expect(await readLine(`${spaced} -48 -14 Td (=) Tj`)).toBe('boat = log(boat)\n=')
})

// Each case meets another limit in findListings. In the letter everything is typed, which is over
// MOST_TYPED; in the last case every word is an address.
test.each([
  ['a letter', [...TEXT, ...TEXT].map((line) => `>${line}`)],
  [
    'a paragraph',
    [...TEXT, '>The harbour was quiet, as we all said to each other here.', '>Nobody came by.'],
  ],
  [
    'a long address in a sentence',
    [TEXT[0]!, '>data.harbour.example/records/', '>tides/2021/winter.csv', 'for all to read.'],
  ],
  [
    'a command that fills a line of its sentence',
    [
      'To start it in the old harbour, type a line like',
      '>sail --boat=9 --lamps=all --tide',
      'and wait until the tide has come in, which it does.',
    ],
  ],
  ['an address', [...TEXT, '>jane@harbour.example tom@harbour.example']],
])('what is only typed is no code: %s', async (_, lines) => {
  expect(await read(lines)).not.toContain('<pre')
})

test('code goes on over the end of a page, which is found within it', async () => {
  const pages = [[...TEXT, ...CODE.slice(0, 2)], CODE.slice(2)].map((lines) => ({
    content: writeMixed(lines, 12),
    fonts: COURIER,
  }))
  const { html, pageStarts } = await readPdf(writePdf(pages))
  const marked = markPages(html, pageStarts)
  expect(marked).toContain(`<p data-qv-pages="0">`)
  // Both lines have 18 characters and a line break, so the second page begins 38 characters into
  // the listing.
  const ahead = `${CODE[0]!.slice(1)}\n${CODE[1]!.slice(1)}\n`.length
  expect(marked).toContain(`<pre data-qv-pages="${ahead} `)
})
