/*
 * Writes a PDF by hand, as a string of its objects. `makePdf` lays the text out from top to
 * bottom, wrapping lines by a table of letter widths, and collects drawing commands for each page
 * and a place for each heading. Only when all pages exist does `assemble` number the objects and
 * add the cross-reference table, because the numbers depend on the count of pages. Heights are
 * measured from the lower edge of the page, so `top` falls as the page fills.
 */
import type { report } from './texts/books'

/**
 * In points of 1/72 inch, which makes an upright A4 page with margins of one inch and lines of at
 * most 451.
 */
const PAGE_WIDTH = 595
const PAGE_HEIGHT = 842
const MARGIN = 72
const TEXT_WIDTH = PAGE_WIDTH - 2 * MARGIN

/** Widths of the letters of Times from the space to "~", in thousandths of the font size. */
const widths = [
  250, 333, 408, 500, 500, 833, 778, 180, 333, 333, 500, 564, 250, 333, 250, 278, 500, 500, 500,
  500, 500, 500, 500, 500, 500, 500, 278, 278, 564, 564, 564, 444, 921, 722, 667, 667, 722, 611,
  556, 722, 722, 333, 389, 722, 611, 889, 722, 722, 556, 722, 667, 556, 611, 722, 722, 944, 722,
  722, 611, 333, 278, 333, 469, 500, 333, 444, 500, 444, 500, 444, 333, 500, 500, 278, 278, 500,
  278, 778, 500, 500, 500, 500, 333, 389, 278, 500, 500, 722, 500, 500, 444, 480, 200, 480, 541,
]

type Report = typeof report
/**
 * These names stand in the text commands and again in the `/Resources` of each page; the two have
 * to match.
 */
type Font = 'Body' | 'Bold' | 'Slanted'

/** A real PDF file: several pages, a drawing, and an outline of its sections. */
export function makePdf({ title, author, summary, sections }: Report): Buffer {
  // One stream of drawing commands for each page; text and bars are appended to the last.
  const pages: string[] = ['']
  const outline: { title: string; page: number; top: number }[] = []
  let top = PAGE_HEIGHT - MARGIN

  const write = (text: string, font: Font, size: number, after: number) => {
    for (const line of breakLines(text, size)) {
      // Starts a new page when little room is left: at size 12, once `top` is below 84. The check
      // runs for each line, so a paragraph can go on over the page break.
      if (top < MARGIN + size) {
        pages.push('')
        top = PAGE_HEIGHT - MARGIN
      }
      // The step comes before the drawing because `Td` sets the baseline: the first title line
      // stands at 770 - 29.7 = 740.3. Each line has its own `BT` and `ET`, so its position counts
      // from the corner of the page and not from the line before.
      top -= size * 1.35
      pages[pages.length - 1] +=
        `BT /${font} ${size} Tf ${MARGIN} ${top.toFixed(1)} Td (${escapeText(line)}) Tj ET\n`
    }
    top -= after
  }

  write(title, 'Bold', 22, 6)
  write(author, 'Body', 12, 18)
  write(summary, 'Slanted', 12, 14)
  for (const { heading, paragraphs } of sections) {
    // Keeps a heading from standing alone at the foot of a page. Below 162, `top` is set to 0,
    // which makes `write` open a new page for the heading's first line.
    if (top < MARGIN + 90) {
      top = 0
    }
    write(heading, 'Bold', 15, 5)
    // Noted after writing, when the heading's page is known. A heading of one line has moved `top`
    // down by 20.25 + 5, so adding 30 points just above it.
    outline.push({ title: heading, page: pages.length - 1, top: top + 30 })
    for (const paragraph of paragraphs) {
      write(paragraph, 'Body', 12, 9)
    }
    // The chart follows the section whose heading begins with "3.". It may open a page itself, so
    // its result has to replace `top`.
    if (heading.startsWith('3.')) {
      top = drawChart(pages, top)
    }
  }
  return assemble(title, author, pages, outline)
}

/**
 * Fills each line with as many words as fit and never splits a word, so one wider than the line
 * sticks out. Empty text still gives one empty line.
 */
function breakLines(text: string, size: number): string[] {
  const lines: string[] = []
  let line = ''
  for (const word of text.split(' ')) {
    const longer = line ? `${line} ${word}` : word
    if (widthOf(longer, size) > TEXT_WIDTH) {
      lines.push(line)
      line = word
    } else {
      line = longer
    }
  }
  return [...lines, line]
}

/**
 * The table starts at the space, code 32: "A" is 65, so entry 33 gives 722, or 8.664 at size 12.
 * Characters outside the table count as 500. Bold and slanted text is measured with the same
 * widths, so its line ends are approximate.
 */
function widthOf(text: string, size: number): number {
  return [...text].reduce(
    (sum, letter) => sum + ((widths[letter.charCodeAt(0) - 32] ?? 500) * size) / 1000,
    0,
  )
}

/** Bars for the four rooms; gives the place below them. */
function drawChart(pages: string[], top: number): number {
  const rooms = [
    { name: 'A', level: 38, colour: '0.36 0.53 0.68' },
    { name: 'B', level: 41, colour: '0.78 0.31 0.18' },
    { name: 'C', level: 40, colour: '0.91 0.64 0.36' },
    { name: 'D', level: 31, colour: '0.12 0.21 0.32' },
  ]
  // Leaves 130 for the bars, of which the highest takes 41 * 2.5 = 102.5. If the foot would fall
  // below the margin, the whole chart moves to a new page.
  let base = top - 130
  if (base < MARGIN) {
    pages.push('')
    base = PAGE_HEIGHT - MARGIN - 130
  }
  rooms.forEach(({ name, level, colour }, index) => {
    const left = MARGIN + index * 90
    // `rg` sets the colour of the bar, and `0 g` goes back to black so that the label and later
    // text are not coloured.
    pages[pages.length - 1] +=
      `${colour} rg ${left} ${base} 60 ${level * 2.5} re f 0 g\n` +
      `BT /Body 10 Tf ${left} ${base - 14} Td (Room ${name}: ${level} dB) Tj ET\n`
  })
  return base - 34
}

function assemble(
  title: string,
  author: string,
  pages: string[],
  outline: { title: string; page: number; top: number }[],
): Buffer {
  // Objects 1 to 6 are the catalog, the page list, three fonts and the outline. Each page then
  // takes two numbers, itself and its content: three pages get 7, 9 and 11, and the outline
  // entries start at 13.
  const firstPage = 7
  const firstEntry = firstPage + pages.length * 2
  const pageNumber = (page: number) => firstPage + page * 2
  const font = (name: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`
  // An object's number is its place in this array plus one, so the order must agree with the
  // numbers above and with fixed references such as `6 0 R`. The document information comes last,
  // where the trailer looks for it.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R /Outlines 6 0 R /PageMode /UseOutlines >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${pageNumber(page)} 0 R`).join(' ')}] >>`,
    font('Times-Roman'),
    font('Times-Bold'),
    font('Times-Italic'),
    `<< /Type /Outlines /Count ${outline.length} /First ${firstEntry} 0 R /Last ${firstEntry + outline.length - 1} 0 R >>`,
    ...pages.flatMap((content, page) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE_WIDTH} ${PAGE_HEIGHT}] /Contents ${pageNumber(page) + 1} 0 R /Resources << /Font << /Body 3 0 R /Bold 4 0 R /Slanted 5 0 R >> >> >>`,
      `<< /Length ${Buffer.byteLength(content, 'latin1')} >>\nstream\n${content}endstream`,
    ]),
    ...outline.map(
      (entry, index) =>
        `<< /Title (${escapeText(entry.title)}) /Parent 6 0 R /Dest [${pageNumber(entry.page)} 0 R /XYZ 0 ${entry.top.toFixed(0)} 0]` +
        `${index > 0 ? ` /Prev ${firstEntry + index - 1} 0 R` : ''}${index < outline.length - 1 ? ` /Next ${firstEntry + index + 1} 0 R` : ''} >>`,
    ),
    `<< /Title (${escapeText(title)}) /Author (${escapeText(author)}) >>`,
  ]

  let file = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // The cross-reference table needs offsets in bytes. The length of the string serves because
    // Latin-1 writes one byte per character.
    const place = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return place
  })
  const table = file.length
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  // Each entry has to be exactly 20 bytes long, and the blank before the line break is one of
  // them.
  file += places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('')
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R /Info ${objects.length} 0 R >>\nstartxref\n${table}\n%%EOF\n`
  return Buffer.from(file, 'latin1')
}

/** The fonts know the letters of Latin-1 only. */
function escapeText(text: string): string {
  // Curly quotes are turned into plain ones before the third step, which would make them "?".
  // Brackets and backslashes are escaped last, in one pass: "f(x)" becomes "f\(x\)".
  return text
    .replace(/[’‘]/g, "'")
    .replace(/[“”]/g, '"')
    .replace(/[^ -~\u00a0-\u00ff]/g, '?')
    .replace(/[\\()]/g, '\\$&')
}
