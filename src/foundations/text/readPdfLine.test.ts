/*
 * Reads lines of made-up pieces and compares the text, or the order of the pieces, with what a
 * reader would see. Pieces are listed as they were drawn, while their left ends tell where they
 * stand on the page, and the two often differ. The cases about direction bring a page text of
 * their own, since the same hello and שלום are read from the left on an English page and from the
 * right on a Hebrew one.
 */
import { expect, test } from 'vitest'
import type { LinePiece } from '#/foundations/text/linePieces'
import {
  addRtlBlanks,
  beginsRtlLine,
  continueRtlLine,
  orderPdfLines,
  readPdfLines,
} from '#/foundations/text/readPdfLine'

/**
 * Each box is 10 wide and 10 high. Pieces 10 apart just touch, and an accent stays beside its
 * letter; 6 apart they share 4, an overlap of 0.4, above the 0.15 that joinAccents asks for. A
 * piece counts as right to left if a Hebrew or Arabic character comes before any letter from a to
 * z: (ב) does, 12 and Example Ltd (UK) don't.
 */
const place = (text: string, left: number, bottom = 0): LinePiece => ({
  ...{ text, left, width: 10, bottom, height: 10 },
  isRightToLeft: /^[^a-z]*[\u0590-\u08ff\ufb1d-\ufefc]/i.test(text),
})

/** Side by side from the left. */
const draw = (...texts: string[]) => texts.map((text, index) => place(text, index * 10))

/** Each begins below the last sign of the one before it. */
const drawOver = (...texts: string[]) => texts.map((text, index) => place(text, index * 6))

/** As word processors draw signs that the font of the words lacks: text, left end and width. */
const drawSigns = (...pieces: [string, number, number][]) =>
  pieces.map(([text, left, width]) => ({ ...place(text, left), width, height: 12 }))

// biome-ignore format: a table
test.each<[string, string, LinePiece[]]>([
  ['words', 'כך נפתח הספר.', draw('.', 'הספר', ' ', 'נפתח', ' ', 'כך')],
  ['single letters', 'في مكتبة', draw('ﺔ', 'ﺒ', 'ﺘ', 'ﻜ', 'ﻣ', ' ', 'ﻲ', 'ﻓ')],
  ['two letters in one', 'ثلاثة', draw('ﺔ', 'ﺛ', 'ﻼ', 'ﺛ')],
  ['vowels', 'لَيسَ لي', [place('ﻲ', 0), place('ﻟ', 5), place(' َ', 20, 2), place(' ', 10), place('ﺲ', 14), place('ﻴ', 30), place('َ', 37), place(' ', 35), place('ﻟ', 35)]],
  ['Latin words and numbers', 'ב-12/05/2024 קנו 45% מחברת Example Ltd (UK) בעיר', draw('בעיר', ' ', 'Example Ltd (UK)', ' ', 'מחברת', ' ', '45%', ' ', 'קנו', ' ', '12/05/2024-', 'ב')],
  ['years in Arabic', 'عام 2020-2024', draw('2024-2020', ' ', 'عام')],
  ['years in Hebrew', 'שנת 2020-2024', draw('2020-2024', ' ', 'שנת')],
  ['brackets', 'ספר (חדש) «כאן»', draw('«', 'כאן', '»', ' ', '(', 'חדש', ')', ' ', 'ספר')],
  ['a quotation in English', 'He said “שלום עולם” (twice).', draw('He said “', 'עולם', ' ', 'שלום', '” (twice).')],
  ['words that were drawn from the right', 'כך נפתח הספר', [place('כך', 40), place(' ', 50), place('נפתח', 20), place(' ', 30), place('הספר', 0)]],
  ['letters that were drawn from the right, without blanks', 'כך כל', [place('כ', 40), place('ך', 30), place('כ', 15), place('ל', 5)]],
  ['a line that was drawn from the right, number by number', 'ל-12 (ב) הגיע', [place('ל-', 90), place('12', 80), place('(ב)', 65), place('הגיע', 50)]],
  ['runs of letters that were drawn from the right', 'כל ב-12', [place('12', 0), place(' ', 10), place('כ', 50), place('ל', 40), place('ב', 20), place('-', 10)]],
  ['two fields of a form', 'Ann Penhale', [place('Ann', 0), place('Penhale', 90)]],
  ['two headings, of which the right one was drawn first,', 'Method Ingredients', [place('Method', 90), place('Ingredients', 0)]],
  ['accents that were drawn over their letters', 'Möbius, Erdős, Español, l’école', drawOver('M¨', 'obius, Erd˝', 'os, Espa˜', 'nol, l’´', 'ecole')],
  ['accents in a row', 'Treść', drawOver('Tre´', 's´', 'c')],
  ['the same signs beside letters', 'd´accord, `echo`, ˜ida, `a`', draw('d´accord, `echo`, ˜ida, `', 'a`')],
  ['bold letters that were drawn several times', '研究 all', [place('研', 0), place('研', 0.3), place('研', 0.6), place('究', 10), place('究', 10.3), place(' a', 20), place('l', 24), place('l', 26)]],
  ['the number of a note', 'Gottsched 1 and 5 km2', [place('Gottsched', 0), { ...place('1', 10, 5), height: 6 }, place(' and 5 km', 16), { ...place('2', 30, 5), height: 6 }]],
  ['numbers behind numbers', 'in 1663¹, 10⁻³', [place('in 1663', 0), { ...place('1', 10, 5), height: 6 }, place(', 10', 16), { ...place('−3', 30, 5), height: 6 }]],
  ['signs that were drawn before all words', 'שהעלים לא יישרפו, והניחו לאדמה להתייבש מעט בין השקיה להשקיה (פעמיים בשבוע לפחות). מי', drawSigns(['.)', 70.7, 7.5], [' ', 78.2, 109.1], ['(', 187.3, 4.2], [' ', 191.6, 249.1], [',', 440.7, 3.2], ['מי', 56.8, 10.8], [' ', 67.6, 10.6], ['פעמיים בשבוע לפחות', 78.2, 109.1], [' ', 187.3, 7.4], ['שהעלים לא יישרפו והניחו לאדמה להתייבש מעט בין השקיה להשקיה', 194.7, 342.8])],
  ['signs that were drawn after all words', 'طبعاً (معظمهم من يافا)، ولم يبق منهم إلا', drawSigns(['طبعاً معظمهم من يافا ، ولم يبق منهم إلا', 172.1, 198], [')', 256.1, 4], [' ', 260, 80.4], ['(', 340.4, 4])],
  ['a sign within a word', 'ש"ח', drawSigns(['"', 67.7, 6], ['ח', 59.9, 7.8], [' ', 67.7, 6], ['ש', 73.7, 8.5])],
  ['one letter between two signs', 'ילדים הלכו, ו-', drawSigns(['- ,', 273.1, 13.7], ['ילדים הלכו ו', 277.2, 63.6])],
  ['signs of another font, drawn after the words', 'File ⇨ Print', [place('File', 0), { ...place(' ', 10), width: 20 }, place('Print', 30), place('⇨', 15)]],
  ['no such words', 'The ﬁrst  (floor)', draw('The ﬁrst ', ' ', '(floor)')],
])('%s read "%s"', (_, text, pieces) =>
  expect(readPdfLines([pieces], pieces.map(({ text }) => text).join(''))).toEqual([text]))

// biome-ignore format: a table
test.each<[string, string, string, ...LinePiece[][]]>([
  ['on a page in English', 'hello: שלום', 'Words for travellers', draw('hello: ', 'שלום')],
  ['on a page in Hebrew', 'שלום: hello', 'מילים לנוסעים', draw('hello', ' :', 'שלום')],
  ['of a sentence in English', 'It begins: בראשית ברא אלהים.', 'בראשית ברא', draw('It begins: ', 'אלהים', ' ', 'ברא', ' ', 'בראשית', '.')],
  ['of a sentence in Hebrew', 'The Old Man and the Sea הוא ספר.', 'Books', draw('.', 'ספר', ' ', 'הוא', ' ', 'The Old Man and the Sea')],
  ['of a paragraph', 'In it: שלום עולם, we said', 'Words', draw('In it: ', 'שלום'), [place('עולם', 0, -12), place(', we said', 10, -12)]],
  ['of a contract in two languages', 'Rent is due each month. השכירות It is paid in full. היום.', 'Contract', [place('Rent is due each month.', 0)], [place('השכירות', 100)], [place('It is paid in full.', 0, -12)], [place('.', 100, -12), place('היום', 110, -12)]],
])('a line %s is read from its side', (_, text, pageText, ...lines) =>
  expect(readPdfLines(lines, pageText).join(' ')).toBe(text))

// biome-ignore format: a table
test.each<[string, string, LinePiece[]]>([
  ['a number', 'שנת| |1998| |יפו', draw('יפו', ' ', '1998', ' ', 'שנת')],
  ['Latin words beside a number', 'בעלי| |The| |Inn |12| |ברחוב', draw('ברחוב', ' ', 'The', ' ', 'Inn ', '12', ' ', 'בעלי')],
  ['a price', 'רק| |$|12.|50| |כן', draw('כן', ' ', '$', '12.', '50', ' ', 'רק')],
  ['words in English', 'He said |שלום| |עולם| twice, he did.', draw('He said ', 'עולם', ' ', 'שלום', ' twice, he did.')],
  ['words that were drawn from the right', 'כך| |12| |ספר', [place('כך', 40), place('12', 27), place('ספר', 14)]],
  ['cells of a table', 'משפחה| |12| |Ja|ffa', [place('משפחה', 190), place('12', 90), place('Ja', 0), place('ffa', 10)]],
  ['signs of another font', 'אם לא|,| |קנו|.', drawSigns(['.', 96.8, 3.2], [' ', 100, 19.8], [',', 119.8, 3.2], ['אם לא קנו', 100, 53.7])],
  ['no such words', 'two|one', [place('two', 40), place('one', 0)]],
])('a selection goes along a line with %s as it is read: %s', (_, order, pieces) => {
  // The line is its own page here, so where no mark at an end decides, its share of Hebrew and
  // Arabic letters counts twice, and half is enough. The Inn has 9 of 15, and 0.6 + 0.6 - 1 is
  // 0.2; the table has 5 of 10, which gives 0 and is still read from the right.
  const pageText = pieces.map(({ text }) => text).join('')
  // Blanks go in first, as orderPdfLines only moves the pieces it gets. Between כך at 40 and 12,
  // which ends at 37, the gap of 3 becomes a piece.
  const [line] = orderPdfLines([addRtlBlanks(pieces)], pageText)
  // The bars show where pieces end, so a wrong cut fails, too. The comma from 119.8 to 123 cuts אם
  // לא קנו: the first two words keep 30.7 from 123 on, the last gets 17.4 from 100 on, and the 2.4
  // between it and the comma becomes the blank.
  expect(line!.map(({ text }) => text).join('|')).toBe(order)
})

test('a vowel or a slanted word ends no line of Arabic', () => {
  const line = [place('ُ', 4, 1)]
  // The step is a tenth of the height, and only one above 0.5 ends the line. Where the call
  // returns true, it has also added the piece.
  expect(continueRtlLine(line, place('ﻪ', 0))).toBe(true)
  line.push(place('ﻟ', 10))
  // This letter and the last one stand equally high and neither is a blank or a mark, so a blank
  // is added before it, which parts the two words below.
  expect(continueRtlLine(line, place('ﺎ', 30))).toBe(true)
  line.push(place('ﻣ', 40))
  // An empty page text counts as half, so the letters of the line decide. The vowel, drawn before
  // its letter, is read behind it, and the joined forms become plain letters.
  expect(readPdfLines([line], '')).toEqual(['ما لهُ'])
  // A step of 2 heights is refused before anything is added, so the next check sees the same line.
  expect(continueRtlLine(line, place('ﺎ', 0, -20))).toBe(false)
  expect(beginsRtlLine(line, place('ُ', 4, -19))).toBe(true)
  expect(continueRtlLine(draw('One'), place('two', 10))).toBe(false)
})
