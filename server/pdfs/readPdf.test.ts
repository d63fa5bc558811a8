/*
 * Checks what `readPdf` makes of PDFs: their text as HTML, their language and their title. Each
 * test writes the drawing operators of a page, has `writePdf` build a file of them and compares
 * what is read with what a person would see on the page. Where the signs matter, the test brings
 * its own font, whose names or map say what a code means. The tests share no state, only a few
 * helpers for drawing, so they may run in any order.
 */
import { expect, test } from 'vitest'
import { drawWords, writeLines, writePdf } from '../../tests/pdf/writePdf'
import { readPdf } from './readPdf'

test('web addresses are links in the text of a PDF, but none that a line may have cut', async () => {
  // The line ends try out hyphens. "extra-" and "EXTRA-" lose theirs, but it stays before a
  // capital after small letters, after a digit, before "und", and in "Real-world", which the last
  // line has in one piece. The address that ends in "low-" may go on in the next line, so it is no
  // link.
  const lines = [
    'See <https://a.example/?b=1&c=2> or',
    'https://a.example/low-',
    'tide, extra-',
    'ordinary. Jean-',
    'Jacques. EXTRA-',
    'ORDINARY. disse-',
    '-me. Vor-',
    'und Nachteile. Real-',
    'world, a 3-',
    'month and a -',
    'real-world.',
  ]
  // The ampersand is escaped both in the attribute and in the text of the link.
  const address = 'https://a.example/?b=1&amp;c=2'
  expect((await readPdf(writePdf([{ content: writeLines(lines) }]))).html).toBe(
    `<p>See &lt;<a href="${address}">${address}</a>&gt; or https://a.example/low- tide, extraordinary. Jean-Jacques. EXTRAORDINARY. disse-me. Vor- und Nachteile. Real-world, a 3-month and a - real-world.</p>`,
  )
})

test.each(['hyphen', 'uni2010'])(
  'the sign "%s" parts a word only at the end of a line',
  async (sign) => {
    // Code 1 is "a", 2 the sign and 3 "b". `T*` begins a new line right after the sign, so the
    // sign goes and the halves join.
    const content = 'BT /W 18 Tf 24 TL 60 700 Td <0102> Tj T* <03> Tj ET'
    const fonts = `/W<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[1/a/${sign}/b]>>>>`
    expect((await readPdf(writePdf([{ content, fonts }]))).html).toBe('<p>ab</p>')
  },
)

// A closing bracket is part of the address if the address has opened it. In the second case the
// first ")" closes the one before "planet", and the next one closes that of the sentence.
test.each([
  ['See https://a.example/Mercury_(planet). It', 'https://a.example/Mercury_(planet)'],
  ['(see https://a.example/Mercury_(planet)) It', 'https://a.example/Mercury_(planet)'],
  ['(https://a.example/low). It', 'https://a.example/low'],
  ['[https://a.example/?a[0]] It', 'https://a.example/?a[0]'],
])('the address in "%s" ends with its own brackets', async (line, address) => {
  const { html } = await readPdf(writePdf([{ content: writeLines([line]) }]))
  expect(html).toContain(`<a href="${address}">${address}</a>`)
})

test('an address with an accent in place of "~" leads to its page', async () => {
  // `\\001` reaches the PDF as an octal escape for code 1, which the font names "tilde". The
  // reader sees that accent, but the link needs the "~" of the keyboard.
  const content = 'BT /T 18 Tf 60 700 Td (See https://a.example/\\001ida here) Tj ET'
  const fonts =
    '/T<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[1/tilde]>>>>'
  expect((await readPdf(writePdf([{ content, fonts }]))).html).toBe(
    '<p>See <a href="https://a.example/~ida">https://a.example/˜ida</a> here</p>',
  )
})

test('a capital and the accent that was drawn higher up are one letter', async () => {
  // The accent is drawn before its letter, 1.2 points to the right of the letter's start and 2.6
  // above its line. Taken as a sign of its own, it would stand between "An" and "Ecole".
  const content =
    'BT /T 10 Tf 1 0 0 1 60 700 Tm (An ) Tj 1 0 0 1 74.2 702.6 Tm (\\001) Tj 1 0 0 1 73 700 Tm (Ecole here) Tj ET'
  const fonts =
    '/T<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[1/acute]>>>>'
  expect((await readPdf(writePdf([{ content, fonts }]))).html).toBe('<p>An École here</p>')
})

test('a small line below a large one is a line of its own', async () => {
  // The step of 14 points is small beside letters of 40, so measured by the large size both would
  // seem to share a line.
  const content = 'BT /F 40 Tf 60 700 Td (Jane) Tj /F 10 Tf 0 -14 Td (Designer) Tj ET'
  expect((await readPdf(writePdf([{ content }]))).html).toBe('<h2>Jane</h2>\n<p>Designer</p>')
})

test('a text stays one where a chart has more lines of small numbers', async () => {
  // Nine lines of "0.5" have 27 letters and the sentence has 53: counted by lines the size would
  // be 5, counted by letters it is 10.
  const numbers = '0 -9 Td (0.5) Tj '.repeat(9)
  const content = `BT /F 10 Tf 60 700 Td (The harbour was quiet, and the boats lay on the sand.) Tj /F 5 Tf ${numbers}ET`
  expect((await readPdf(writePdf([{ content }]))).html).toMatch(/^<p>The harbour was/)
})

test.each([
  [
    'notes',
    'The notes of the harbour master, who was',
    'asked about it, say so. His',
    'wife agrees.',
  ],
  ['tables', 'Harbour dues, class 4, for boats up to nine metres, 12.40', 'Class 5'],
])('a text is none of headings below which longer %s stand', async (_, ...small) => {
  // In `findBodySize`, the third line counts for size 12 with its 42 letters, as two longer than
  // 20 stand above it. The notes have "wife agrees." six times, 72 letters of size 8. As 42 is
  // more than half of 72, the larger size wins. The rows of the table begin with no small letter
  // and count for nothing there.
  const large = [
    'The harbour was quiet, and the boats',
    'lay on the sand until the tide',
    'came back in at nine, as it does each day.',
  ]
  const write = (lines: string[]) => lines.map((it) => `0 -14 Td (${it}) Tj `).join('')
  const content = `BT /F 18 Tf 60 780 Td (The Tide) Tj /F 12 Tf ${write(large)}/F 8 Tf ${write(Array(6).fill(small).flat())}ET`
  const { html } = await readPdf(writePdf([{ content }]))
  expect(html.match(/<h2>.*?<\/h2>/g)).toEqual(['<h2>The Tide</h2>'])
})

test.each([
  [
    'lines of a photographed page',
    [
      [15, 'The harbour was quiet, and the'],
      [12, 'boats lay on the sand as no one was near'],
      [15, 'until the tide came back in,'],
      [12, 'as it does on each day of the year.'],
    ],
  ],
  [
    'remarks between listings',
    [
      [12, 'Write this into the file and save it.'],
      [9, 'const tide = await readTide(harbour)'],
      [9, 'const boats = await readBoats(harbour)'],
      [9, 'console.log(tide.height, boats.length)'],
    ],
  ],
] as const)('%s are no headings', async (_, lines) => {
  // Each block comes four times, so the larger size returns throughout the page. By size alone,
  // those lines would look like headings beside the smaller ones.
  const text = Array(4)
    .fill(lines)
    .flat()
    .map(([size, line]) => `/F ${size} Tf 0 -18 Td (${line}) Tj `)
  const content = `BT /F 20 Tf 60 780 Td (The Tide) Tj ${text.join('')}ET`
  const { html } = await readPdf(writePdf([{ content }]))
  expect(html.match(/<h2>.*?<\/h2>/g)).toEqual(['<h2>The Tide</h2>'])
})

test('a list of prices is none of headings above its small print', async () => {
  const prices = Array.from({ length: 20 }, (_, index) => `Rope ${index} of hemp, 12 m   9.50`)
  // Here the small print is what goes on from line to line, but just "buys two." has two long
  // lines above it. Its 9 letters are less than a twentieth of all, so `findBodySize` keeps to the
  // size of most letters, 12.
  const print = ['All prices include the tax, and', 'the boat is free for whoever', 'buys two.']
  const write = (lines: string[]) => lines.map((it) => `0 -14 Td (${it}) Tj `).join('')
  const content = `BT /F 12 Tf 60 780 Td ${write(prices)}/F 8 Tf ${write(print)}ET`
  expect((await readPdf(writePdf([{ content }]))).html).not.toContain('<h')
})

test('lines that stand wide apart are one paragraph where the whole text is set so', async () => {
  const lines = [
    'The harbour had been extra-',
    'ordinarily quiet for three',
    'winters. Salt',
    'Rope',
  ]
  // The same gap now stands before each line, so it can't be what parts "Rope" from "Salt".
  const content = writeLines(lines).replace('24 TL', '41 TL')
  expect((await readPdf(writePdf([{ content }]))).html).toBe(
    '<p>The harbour had been extraordinarily quiet for three winters. Salt</p>\n<p>Rope</p>',
  )
})

test('a paragraph begins where its first line is moved in, and none amid the titles of a list of books', async () => {
  const write = (lines: string[]) =>
    lines.map((line) => {
      const text = line.trim()
      // Blanks at the start of a line stand for points: 16 of them move the line in by 16. The
      // second `Td` goes back by as much, since each `Td` counts from the start of the line
      // before.
      const indent = line.length - text.length
      return `${indent} -14 Td (${text}) Tj ${-indent} 0 Td`
    })
  const read = async (lines: string[]) =>
    (await readPdf(writePdf([{ content: `BT /F 12 Tf 60 780 Td ${write(lines).join(' ')} ET` }])))
      .html
  const moveIn = (line: string) => ' '.repeat(16) + line
  const told = [moveIn('The harbour was quiet for three'), 'winters, and nobody came by.']
  // Octal escapes for the quotation marks "»" and "«". Both remarks have a single line, so a
  // moved-in line must begin a paragraph even right after another.
  const said = ['\\273Who is it?\\253', 'Nobody knows.'].map(moveIn)
  const quiet = '<p>The harbour was quiet for three winters, and nobody came by.</p>'
  expect((await read([...told, ...told, ...told, ...said, ...told, ...told])).split('\n')).toEqual([
    quiet,
    quiet,
    quiet,
    '<p>»Who is it?«</p>',
    '<p>Nobody knows.</p>',
    quiet,
    quiet,
  ])
  // Here the second line of each title is moved in, the other way round from a paragraph. Taken
  // for a beginning, it would cut each book in two.
  const book = ['Lee, A. The harbour in winter and', moveIn('the boats of the north. Hull 1998.')]
  expect(await read([...book, ...book, ...book, ...book])).not.toContain('\n')
  // The moved-in line goes on with its item, although it begins with a capital after a full stop.
  const item = ['- Row to the other side.', moveIn('They will come.')]
  expect(await read([...item, ...item, ...item, ...item])).not.toContain('<p>They')
  // The sign for a list item begins a paragraph, and "and soup." goes on with the last item as it
  // has no such sign.
  expect(await read(['Bring with you', '\\267 salt', '\\267 bread of any kind', 'and soup.'])).toBe(
    '<p>Bring with you</p>\n<p>• salt</p>\n<p>• bread of any kind and soup.</p>',
  )
  // An entry of a table of contents ends with its page number, so "Tea" doesn't join the line of
  // "Salt".
  expect(await read(['Then:', '1. Row', '2. Wait', 'Salt ..... 3', 'Tea ..... 4'])).toBe(
    '<p>Then:</p>\n<p>1. Row</p>\n<p>2. Wait Salt ..... 3</p>\n<p>Tea ..... 4</p>',
  )
})

test('lines that end though the next word would have had room are lines of their own', async () => {
  const read = async (lines: string[]) => {
    const { html } = await readPdf(writePdf([{ content: writeLines(lines) }]))
    return html.replace(/<\/?p>/g, '').split('\n')
  }
  // The widest line shows how much room there is. Without it, the short lines below would look
  // full, and nothing would tell that they ended early.
  const wide = 'The tenant pays the rent on the first day of'
  const clauses = [wide, 'each month.', 'The tenant may keep:', '\\(a\\) one cat,', '\\(b\\) fish.']
  // "each month." follows a full line and so goes on with it, while the clauses end early and stay
  // apart. The brackets are escaped above because they delimit strings in a PDF.
  expect(await read(clauses)).toEqual([
    `${wide} each month.`,
    'The tenant may keep:',
    '(a) one cat,',
    '(b) fish.',
  ])
  const verses = [
    'The kettle sings upon the stove,',
    'The snow is on the sill,',
    'And all the boats',
    'Are white and still.',
  ]
  // The prose below the verses is wider than they are, and is still joined as prose.
  expect(await read([...verses, wide, 'each month.'])).toEqual([...verses, `${wide} each month.`])
  // Long and short verses take turns here, so a verse that nearly fills the width must end its
  // line as well.
  const longer = [
    'Thou art more lovely and more temperate',
    'Rough winds do shake the darling buds of May,',
    'And all the boats',
    'Sometime too hot the eye of heaven shines,',
    'Are white and still',
    'And often is his gold complexion',
  ]
  expect(await read(longer)).toEqual(longer)
  // The end of a paragraph may be wider than what stands beside a picture below it.
  const end = 'each month, but not in winter.'
  const besidePicture = [
    'It rained on all',
    'the boats of the',
    'Captain, and on',
    'the sea, until it',
  ]
  // The width returns below the picture in the midst of a sentence, so this line belongs to the
  // narrow ones above it.
  const below = 'stopped at nine, when we all went to the old'
  expect(await read([wide, end, ...besidePicture, below])).toHaveLength(2)
  // As a quotation that is moved in, with what leads to it and its source.
  const quoted = [
    'All of us had seen',
    'how the boats were',
    'lying there, and he',
    'saw them, too, (Lee 3)',
  ]
  expect(await read([wide, 'each month, as Olsen says,', ...quoted, wide, end])).toHaveLength(2)
  // The words after the numbers begin with small letters, as if a sentence went on. The numbers
  // that count up keep the steps apart.
  const steps = ['1. open the lid', '2. pour the oil', '3. close the lid', '4. wait a bit']
  expect(await read([wide, end, ...steps, wide])).toEqual([`${wide} ${end}`, ...steps, wide])
  // "5." doesn't follow "6.", so it is a date within the sentence and no new item. "7." does
  // follow and begins one.
  const said = [
    '6. The letter that was sent to him on the',
    '5. May was not read.',
    '7. He says so.',
  ]
  expect(await read(said)).toEqual([`${said[0]} ${said[1]}`, said[2]])
})

test('a sentence goes on over the end of a page, whatever stands there, but a list ends with its page', async () => {
  // The pages break a sentence within a word, before a small letter and before a capital. The last
  // two have bare words without a full stop, which must not run on into each other.
  const pages = [
    ['The harbour was quiet, as the extra-'],
    ['ordinary frost had come before the'],
    ['boats that were to bring us the old'],
    ['Captain were back with us from Spain.'],
    ['Rope', 'Tar'],
    ['Lamps', 'Oil'],
  ].map((lines, page) => ({
    content: `BT /F 9 Tf 60 790 Td (THE LONG WATER) Tj 440 0 Td (${page + 7}) Tj ET ${writeLines(lines)}`,
  }))
  // The running head stays where it stands first, with the number 7, and is left out of the later
  // pages. There it would cut the sentence.
  expect((await readPdf(writePdf(pages))).html).toBe(
    '<p>THE LONG WATER 7</p>\n<p>The harbour was quiet, as the extraordinary frost had come before the boats that were to bring us the old Captain were back with us from Spain.</p>\n' +
      '<p>Rope Tar</p>\n<p>Lamps Oil</p>',
  )
})

test('what was typed into fields and onto the page is read with it', async () => {
  // `type` may bring further entries along, such as the options of a choice. The place of the
  // field also serves as its name.
  const field = (type: string, rect: string, value: string) =>
    `<</Subtype/Widget/FT/${type}/T(${rect})/Rect[${rect}]/V(${value})>>`
  const entries = `/Annots[${[
    field('Tx', '200 690 300 720', 'Penhale'),
    field('Ch/Opt[[(m)(May)]]', '200 666 300 690', 'm'),
    field('Btn', '200 642 300 666', 'Yes'),
    field('Tx/Ff 8192', '200 642 300 666', 'secret'),
    '<</Subtype/FreeText/Rect[300 660 400 690]/DA(/Helv 12 Tf)/Contents(See me.)>>',
  ].join('')}]`
  const content = writeLines(['Name', 'Month', 'Agreed.'])
  // The choice has the value "m" but is read as "May", which is what the page shows. Neither the
  // "Yes" of the button nor "secret" comes into the text. The remark typed onto the page is a
  // paragraph of its own.
  expect((await readPdf(writePdf([{ content, entries }]))).html).toBe(
    '<p>Name Penhale Month May Agreed.</p>\n<p>See me.</p>',
  )
})

// biome-ignore format: a table
test.each([
  ['Low.12 High.', '(Low.) Tj /F 9 Tf 6 Ts (12) Tj /F 18 Tf 0 Ts ( High.) Tj'],
  ['Tonnes of CO2, too', '(Tonnes of CO) Tj /F 15 Tf -5 Ts (2) Tj /F 18 Tf 0 Ts (, too) Tj'],
  ['Balthazar 3, and', '(Balthazar) Tj /F 9 Tf 6 Ts (3) Tj /F 18 Tf 0 Ts (, and) Tj'],
  ['12 km2 of', '(12 km) Tj /F 9 Tf 6 Ts (2) Tj /F 18 Tf 0 Ts ( of) Tj'],
  ['1 In the calm. 2 It was', '/F 9 Tf 6 Ts (1) Tj /F 18 Tf 0 Ts (In the calm. ) Tj /F 9 Tf 6 Ts (2) Tj /F 18 Tf 0 Ts (It was) Tj'],
  ['dated by 14C here', '(dated by ) Tj /F 9 Tf 6 Ts (14) Tj /F 18 Tf 0 Ts (C here) Tj'],
])('raised and lowered signs stay in their line: "%s"', async (text, drawn) => {
  // `Ts` lifts or lowers signs without a new line. No blank is drawn beside them, yet "Balthazar
  // 3" and the numbers of verses need one, while "km2", "CO2" and "14C" must have none.
  const content = `BT /F 18 Tf 60 700 Td ${drawn} ET`
  expect((await readPdf(writePdf([{ content }]))).html).toBe(`<p>${text}</p>`)
})

test('a long run without a blank holds up nobody', async () => {
  // The run has 19 × 1500 = 28,500 letters. `0.05 Tz` narrows them to a twentieth of a percent of
  // their width, so that they fit on the line.
  const run = 'https://a.example/b'.repeat(1500)
  const content = `BT /F 18 Tf 0.05 Tz 24 TL 60 700 Td (${run}) Tj T* (It) Tj ET`
  const { html } = await readPdf(writePdf([{ content }]))
  // Compared here and not by `toBe`, so that a failure doesn't print both long texts.
  expect(html === `<p>${run} It</p>`).toBe(true)
})

test.each([
  ['כך נפתח הספר', ['רפסה', 'חתפנ', 'ךכ']],
  ['في مكتبة', ['ﺔﺒﺘﻜﻣ', 'ﻲﻓ']],
])('"%s" reads as on the page, where it is drawn from the left', async (text, words) => {
  // The letters come as they stand from left to right, so both the words and the letters in them
  // must be turned round. The Arabic ones are drawn in the forms for their places in a word, and
  // are read as plain letters.
  const { html } = await readPdf(writePdf([drawWords(words)]))
  expect(html).toBe(`<p>${text}</p>`)
})

test('a heading with spaced letters has whole words, and drawn blanks stay', async () => {
  // `4 Tc` puts 4 points after each sign, which must not become blanks. The second line has no
  // such spacing, so the blanks between its single letters are real.
  const content = 'BT /F 18 Tf 24 TL 4 Tc 60 700 Td (TIDE OVER 2) Tj T* 0 Tc (A B C D) Tj ET'
  expect((await readPdf(writePdf([{ content }]))).html).toBe('<p>TIDE OVER 2 A B C D</p>')
})

test('the unseen Hebrew over a scan is read from the right', async () => {
  const { content, fonts } = drawWords(['ספר 12'])
  // The matrix mirrors the text, so it runs to the left from 260. The letters are already in
  // reading order, and turning them once more would spoil them.
  const mirrored = content.replace('60 700 Td', '-1 0 0 1 260 700 Tm')
  expect((await readPdf(writePdf([{ content: mirrored, fonts }]))).html).toBe('<p>ספר 12</p>')
})

test.each([
  ['ที่น', '/Span<</ActualText<FEFF0E170E350E48>>>BDC (ab) Tj EMC (n) Tj'],
  ['a-b', '(a) Tj /Span<</ActualText(-)>>BDC (h) Tj EMC (b) Tj'],
  ['AB', '/Span<</ActualText(ab)>>BDC (AB) Tj EMC'],
  // Soft hyphens: a browser draws a blank, and goes on above it; another program parts a word.
  ['abba', '(ab) Tj /Span<</ActualText<FEFF00AD>>>BDC (w) Tj EMC 20 0 Td (ba) Tj'],
  ['abba', '(ab) Tj (h) Tj 0 -20 Td (ba) Tj'],
  ['aத்b', '(at) Tj 15 0 Td (b) Tj'],
  [
    'هِ له',
    '/Span<</ActualText<FEFF0647>>>BDC (e) Tj EMC /Span<</ActualText<FEFF0644>>>BDC (l) Tj EMC ( ) Tj ' +
      '/Span<</ActualText<FEFF06470650>>>BDC (ie) Tj EMC',
  ],
  ['له لا', '(w el) Tj'],
  ['له لا', '-1 0 0 1 260 700 Tm (le w) Tj'],
])('"%s" is read, whatever signs a PDF draws it with', async (text, drawing) => {
  // Some codes stand for two letters: "w" is a pair whose order must hold even where the signs
  // around it are turned. The number before `beginbfchar` has to match these 11 entries.
  const letters =
    '<61>(a) <62>(b) <6e><0e19> <68><00ad> <41>(A) <42>(B) <74><0ba40bcd> <65><0647> <69><0650> <6c><0644> <77><06440627>'
  const bytes = Buffer.from(`11 beginbfchar ${letters} endbfchar`)
  const content = `BT /U 18 Tf 60 700 Td ${drawing} ET`
  const fonts = '/U<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode 5 0 R>>'
  // The map travels as the bytes of a picture, which the font refers to as object 5.
  const { html } = await readPdf(writePdf([{ content, fonts, picture: { entries: '', bytes } }]))
  expect(html).toBe(`<p>${text}</p>`)
})

// biome-ignore format: a table
test.each([
  ['Symbol', 'b1 61 a3 b7 e6 f4', '± α ≤ • ⎛ ⎮'],
  ['ABCDEF+Wingdings-Regular', 'a7 d8 e0 fc 25', '▪ ➢ → ✓ •'],
  ['ABCDEF+OpenSymbol', 'b1 a7 e0 6c', '± ▪ → λ'],
  ['Icons', '95', '\uf095'],
])('signs that a PDF only names by their places in the font %s are read: %s', async (font, places, text) => {
  // A code 20, a blank, goes between the places, so that each sign is read on its own.
  const content = `BT /S 18 Tf 60 700 Td <${places.replaceAll(' ', '20')}> Tj ET`
  const fonts = `/S<</Type/Font/Subtype/TrueType/BaseFont/${font}/ToUnicode 5 0 R>>`
  // The range maps each code to a private place: b1 becomes f0b1, which has no meaning of its own.
  // The name of the font has to tell what the sign is, and for "Icons" it can't, so the place
  // itself stays.
  const bytes = Buffer.from('1 beginbfrange <21><ff><f021> endbfrange')
  const { html } = await readPdf(writePdf([{ content, fonts, picture: { entries: '', bytes } }]))
  expect(html).toBe(`<p>${text}</p>`)
})

test('old-style figures, small capitals and the epsilon of formulas are read', async () => {
  const content = 'BT /O 18 Tf 60 700 Td (1 ab \x0f) Tj ET'
  // The names count up from the number before them: 97 is "Asmall" and 98 "Bsmall". Small capitals
  // are read as small letters.
  const names = '15/epsilon1 49/oneoldstyle 97/Asmall/Bsmall'
  const fonts = `/O<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[${names}]>>>>`
  expect((await readPdf(writePdf([{ content, fonts }]))).html).toBe('<p>1 ab ϵ</p>')
})

// biome-ignore format: a table
test.each([
  ['“office” 2–3 großer żółw', '\x10o\x1ece\x11 2\x153 gro\xffer \xbb\xf3\xaaw'],
  ['“office” 2–3 first', '\\\\o\x0ece" 2{3 \x0crst'],
  ['x \x15', 'x \x15'],
])('"%s" is read from a font that LaTeX has made of dots', async (text, codes) => {
  const content = `BT /D 18 Tf 60 700 Td (${codes}) Tj ET`
  // Each glyph is named by its code, as "a16" for `\x10`, so the names tell nothing. "office" has
  // `\x1e` in one row and `\x0e` in the other, so which coding it is must come from the codes
  // used.
  const names = [...codes].map((it) => `${it.charCodeAt(0)}/a${it.charCodeAt(0)}`).join(' ')
  const fonts =
    '/D<</Type/Font/Subtype/Type3/FontMatrix[.01 0 0 .01 0 0]/FontBBox[0 0 50 50]/CharProcs<<>>' +
    `/FirstChar 0/LastChar 255/Widths[${'50 '.repeat(256)}]/Encoding<</Differences[${names}]>>>>`
  expect((await readPdf(writePdf([{ content, fonts }]))).html).toBe(`<p>${text}</p>`)
})

/**
 * The font has no file in the PDF. What its codes mean must come from the named map and the
 * Japanese collection.
 */
const japaneseFont = (map: string) =>
  `/J<</Type/Font/Subtype/Type0/BaseFont/Ryumin-Light/Encoding/${map}/DescendantFonts[<<` +
  '/Type/Font/Subtype/CIDFontType0/BaseFont/Ryumin-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>' +
  '/FontDescriptor<</Type/FontDescriptor/FontName/Ryumin-Light/Flags 4>>>>]>>'

test.each([
  ['90ms-RKSJ-H', '93fa967b8cea'],
  ['UniJIS-UCS2-H', '65e5672c8a9e'],
])('Japanese that is written by the map %s is read', async (map, codes) => {
  // Both rows write the same word, each in the codes of its own map.
  const fonts = japaneseFont(map)
  const content = `BT /J 18 Tf 60 700 Td <${codes}> Tj ET`
  const { html } = await readPdf(writePdf([{ content, fonts }]))
  expect(html).toBe('<p>日本語</p>')
})

test('signs that stand below each other are read from top to bottom, with the words turned between them', async () => {
  const column = '<65e5> Tj 0 -18 Td <672c> Tj'
  // The column goes down from 700 over 682. The matrix turns "iPad" so that it runs down from 680,
  // and the last sign follows at 625. Then `-36 75 Td` leads to the top of the next column, which
  // stands to the left.
  const content = `BT /J 18 Tf 60 700 Td ${column} ET
    q 0 -1 1 0 62 680 cm BT /F 18 Tf (iPad) Tj ET Q
    BT /J 18 Tf 60 625 Td <8a9e> Tj -36 75 Td ${column} ET`
  const { html } = await readPdf(writePdf([{ content, fonts: japaneseFont('UniJIS-UCS2-H') }]))
  expect(html).toBe('<p>日本  iPad語日本</p>')
})

test('a PDF has the language that it names, else that of its words', async () => {
  const pages = [{ content: writeLines(['Das ist der Text, und er ist nicht lang.']) }]
  expect((await readPdf(writePdf(pages))).language).toBe('de')
  // The words are still German here, so this shows that the named language goes first.
  expect((await readPdf(writePdf(pages, { catalog: '/Lang(fr-FR)' }))).language).toBe('fr-FR')
})

// biome-ignore format: a table
test.each([
  ['The Grain Riots', 'The Grain Riots'],
  ['How PowerPoint Works', 'How PowerPoint Works'],
  ['PowerPoint Presentation', ''],
  ['PowerPoint-Pr\xe4sentation', ''],
  ['Pr\xe9sentation PowerPoint', ''],
  ['Apresenta\xe7\xe3o do PowerPoint', ''],
  ['Microsoft Word - Vorlage3.doc', ''],
  ['Document1', ''],
  ['b.html', ''],
  ['Diapositiva 1', ''],
  ['Slajd 1', ''],
  ['Untitled-1', ''],
  ['Documento sin t\xedtulo', ''],
  ['doi:10.1016/j.jmb.2005.07.062', ''],
  ['pone.0007345 1..9', ''],
  ['gkn123 1..12', ''],
  ['Sans titre', ''],
  ['Scanned Document', ''],
  ['Slide Rules 1', 'Slide Rules 1'],
  ['Untitled Goose', 'Untitled Goose'],
  ['Scanned Documents of the War', 'Scanned Documents of the War'],
])('a PDF that its program calls "%s" is titled "%s"', async (written, title) => {
  const pages = [{ content: writeLines(['Low.']) }]
  // A name that a program gives by itself is no title. The last rows keep the rule narrow: "Slide
  // Rules 1" and "Untitled Goose" begin like such names, but are titles.
  expect((await readPdf(writePdf(pages, { trailer: `/Info<</Title(${written})>>` }))).title).toBe(title)
})

// biome-ignore format: a table
test.each([
  ['FRIDAY: BRAHMS AND RAVEL', '2.5 Tc (FRIDAY: BRAHMS AND RAVEL) Tj'],
  ['SUMMER', '6 Tc (SUMMER) Tj'],
  ['and spaced letters', '(and ) Tj 5 Tc (spaced) Tj 0 Tc ( letters) Tj'],
  ['on the soft-', '[(on the soft) -140 (-)] TJ'],
  ['Let A B C be of a kind', '[(Let) -333 (A) -333 (B) -333 (C) -333 (be) -333 (of) -333 (a) -333 (kind)] TJ'],
  ['of a', '[(of) -333 (a)] TJ'],
  ['1,0 1,3 1,7 2,0', '[(1,0) -333 (1,3) -333 (1,7) -333 (2,0)] TJ'],
  ['if x is w or x is 0', '[(if) -333 (x) -333 (is) -333 (w) -333 (or) -333 (x) -333 (is) -333 (0)] TJ'],
  ['x + y = z', '[(x) -222 (+) -222 (y) -278 (=) -278 (z)] TJ'],
])('"%s" has blanks between its words, not its letters', async (text, drawn) => {
  // Numbers in `TJ` are thousandths of the size: -333 at size 18 is a gap of 6 points, and -140
  // one of 2.5. "SUMMER" has 6 points between its letters, as much as stands between words
  // elsewhere, so no fixed width can decide.
  const content = `BT /F 18 Tf 60 700 Td ${drawn} ET`
  expect((await readPdf(writePdf([{ content }]))).html).toBe(`<p>${text}</p>`)
})

test('over a scan that leans, lines are read to their ends and words stay apart', async () => {
  // From the first word of a line to its third, 360 points on, the page sinks by 360 × 0.026 = 9.4
  // points. The next line is just 13 lower, so heights alone would mix the two.
  const slope = 0.026
  const drawWord = (word: string, index: number) => {
    const [left, line] = [60 + (index % 3) * 180, Math.floor(index / 3)]
    const place = `1 -${slope} ${slope} 1 ${left} ${700 - line * 13 - left * slope} Tm`
    // Size and width change from word to word, as in the unseen text over a scan, so neither may
    // part a line.
    return `/F ${10 - line} Tf ${[100, 80, 90][(index + line) % 3]} Tz ${place} (${word}) Tj`
  }
  const words = ['My brother', 'Tom, who', 'is', 'methodical,', 'has lists', 'of all.']
  const content = `BT ${words.map(drawWord).join(' ')} ET`
  expect((await readPdf(writePdf([{ content }]))).html).toBe(`<p>${words.join(' ')}</p>`)
})

// biome-ignore format: a table
test.each([
  ['Jackals came', '(J)', '(ackals came)'],
  ['A fox sat', '(A)', '(fox sat)'],
])('the initial in "%s" is read with its word', async (text, initial, others) => {
  // The initial is drawn first, at 600. The line it belongs to stands at 629, while the second
  // one, at 605, is nearer to its foot. It must be read after the heading, which is at 700, and
  // before the first line.
  const content =
    `BT /F 60 Tf 60 600 Td ${initial} Tj /F 24 Tf 0 100 Td (The Night) Tj ` +
    `/F 18 Tf 45 -71 Td ${others} Tj 0 -24 Td (by night, as a fox does.) Tj ET`
  expect((await readPdf(writePdf([{ content }]))).html).toBe(
    `<h2>The Night</h2>\n<p>${text} by night, as a fox does.</p>`,
  )
})

/** Pieces of text in the order in which they are drawn: size, left, bottom, text. */
const draw = (pieces: [number, number, number, string][]) =>
  `BT ${pieces.map(([size, left, bottom, text]) => `/F ${size} Tf 1 0 0 1 ${left} ${bottom} Tm (${text}) Tj`).join(' ')} ET`

/**
 * Just the paragraph tags are taken off, so that headings can still be told from text.
 */
const readPrintedPage = async (pieces: [number, number, number, string][], trailer: string) => {
  const { html } = await readPdf(writePdf([{ content: draw(pieces) }], { trailer }))
  return html.replace(/<\/?p>/g, '').split('\n')
}

/**
 * What a browser writes into a PDF that it prints. The inner brackets are escaped, as they stand
 * within a string.
 */
const PRINTED = '/Info<</Creator(Mozilla/5.0 \\(X11\\))/Producer(Skia/PDF m156)>>'

// biome-ignore format: a table
test.each<[string, string[], [number, number, number, string][]]>([
  ['a heading and a listing between paragraphs', ['It rained.', '<h2>Tides</h2>', 'The tide came.', 'let a = 1', 'It went.'], [
    [10, 60, 700, 'It rained.'], [10, 60, 620, 'The tide came.'], [10, 60, 540, 'It went.'],
    [10, 60, 580, 'let a = 1'], [16, 60, 660, 'Tides'],
  ]],
  ['notes and links in a sentence', ['The sea was calm,[1] says the keeper of the port, and it stayed so for days.'], [
    [10, 60, 700, 'The sea was calm,'], [10, 155, 700, 'says'], [10, 229, 700, 'of the port, and it'], [10, 60, 686, 'stayed so for days.'],
    [7, 144, 704, '[1]'], [10, 178, 700, 'the keeper'],
  ]],
  ['what floats beside the text', ['It rained.', 'A boat, 1902', 'The tide came.'], [
    [10, 90, 660, 'A boat, 1902'], [10, 60, 700, 'It rained.'], [10, 60, 620, 'The tide came.'],
  ]],
  ['columns, each to its end', ['The left one goes on.', '<h2>Tides</h2>', 'It ends.', 'The right one follows.', 'It ends, too.'], [
    [10, 60, 700, 'The left one goes on.'], [10, 60, 620, 'It ends.'], [10, 300, 700, 'The right one follows.'], [10, 300, 620, 'It ends, too.'],
    [16, 60, 660, 'Tides'],
  ]],
])('a printed web page reads as it stands there, whatever its browser drew last: %s', async (_, text, pieces) => {
  // The pieces are listed in the order in which they are drawn, so headings, listings and links
  // come after the text around them.
  expect(await readPrintedPage(pieces, PRINTED)).toEqual(text)
  expect(await readPrintedPage(pieces, '/Info<</Creator(wkhtmltopdf 0.12.6)>>')).toEqual(text)
  // Without a program that is known to draw so, the same pieces must not come out in this order.
  // It is the name that decides, not the places alone.
  expect(await readPrintedPage(pieces, '')).not.toEqual(text)
})

test('a word that a browser has slanted stands apart from its neighbours', async () => {
  // The third number of the matrix, .2, slants the letters without turning the line. No blank is
  // drawn after "host", so it must come from the gap before "has".
  const content =
    'BT /F 10 Tf 1 0 0 1 60 700 Tm (The ) Tj 1 0 .2 1 80 700 Tm (host) Tj 1 0 0 1 101 700 Tm (has no name.) Tj ' +
    '/F 16 Tf 1 0 0 1 60 730 Tm (Ports) Tj ET'
  expect((await readPdf(writePdf([{ content }], { trailer: PRINTED }))).html).toBe(
    '<h2>Ports</h2>\n<p>The host has no name.</p>',
  )
})
