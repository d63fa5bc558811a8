/*
 * Checks how Markdown becomes the lines and styled runs of a picture, on a fake canvas whose
 * widths can be counted by hand. The blocks are put back together as one string for each line, so
 * that a table row shows breaks and styles at once. The later cases first compare the Markdown
 * with the plain text, which tells asterisks that belong to the text from those that are marks.
 */
import { expect, test } from 'vitest'
import { writePassage } from '#/foundations/text/writePassage'
import { scanAllHighlightTextBlocks } from '#/glintcards/canvas/textBlocks'
import { keepOwnAsterisks } from '#/glintcards/ownAsterisks'

/** Every character is 10 wide, and 20 fit on a line. */
const canvas = {
  // Counts code points, so 🌱 is one character but a flag is two: behind "a " nine flags fit, as 2
  // + 18 = 20.
  getContext: () => ({ measureText: (text: string) => ({ width: [...text].length * 10 }) }),
} as unknown as HTMLCanvasElement

/** Lines of runs: <bold>, (italic). */
function layOut(markdown: string): string[] {
  const lines: string[] = []
  // The room is 248 - 48 + 10 = 210, and a line must stay below it. "aaaa bbbb cccc " has 15
  // characters, so the 6 of "ddddd," would make exactly 210, and the word wraps together with its
  // comma.
  for (const { text, lineNumber, style } of scanAllHighlightTextBlocks(canvas, markdown, 248, '')) {
    const slanted = style.italic ? `(${text})` : text
    lines[lineNumber] = (lines[lineNumber] ?? '') + (style.bold ? `<${slanted}>` : slanted)
  }
  // Array.from visits holes too, so a line number without a block becomes an empty string. Only
  // the break is cut, not its brackets: a blank line inside bold shows as "<>".
  return Array.from(lines, (line = '') => line.replace('\r\n', ''))
}

test.each([
  ['one **two** *three*', ['one <two> (three)']],
  ['***both*** 2 * 3', ['both 2 * 3']],
  ['**a *b* c** d', ['<a ><(b)>< c> d']],
  ['*a **b** c* d', ['(a )<(b)>( c) d']],
  ['**a *b** c* d', ['<a ><(b)>( c) d']],
  ['aaaa bbbb cccc **ddddd**, *eee*', ['aaaa bbbb cccc ', '<ddddd>, (eee)']],
  ['🌱 **a\r\n\r\nb** c', ['🌱 <a>', '<>', '<b> c']],
  ['[a](https://b.example/c_(d)) [e](/f)', ['a [e](/f)']],
  ['[116 123](tel:+44116123) a [](https://b.example)b', ['116 123 a b']],
  ["[a](https://b.example/c's_$d*e) (or [f](https://b.example/ü))", ['a (or f)']],
  ['a.[[1]](https://b.example/c#1) [[PDF] d](https://b.example)', ['a.[1] [PDF] d']],
  ['[a] [1]](https://b.example) ![b [c]](/d.png)', ['[a] 1] b [c]']],
  ['![](https://a.example/b.png)\ntext', ['text']],
  ["![](https://a.example/b'c.png)\ntext", ['text']],
  ['a lot ![](https://a.example/b.png) and ![](data:,b).', ['a lot and.']],
  ['a\n\n![](/b.png)\n\n![](/c.png "C") d ![](/e.png)\nf\n\n![](/g.png)', ['a', '', 'd', 'f']],
  ['a ![🙂](/b.png "C") b![c](https://d.example)', ['a 🙂 b!c']],
  ['[![](/b.png)](https://a.example) a [![b](/b.png)](https://a.example)', ['a b']],
  ['![](/b.png)', []],
  ['a\n\n![Eleven boats](/b.png)\n\nb', ['a', '', 'b']],
  ['山'.repeat(25), ['山'.repeat(20), '山'.repeat(5)]],
  ['เทศบาลกำลังซ่อมสะพานไม้และติดตั้งไฟ', ['เทศบาลกำลังซ่อมสะพาน', 'ไม้และติดตั้งไฟ']],
  ['aaaaaaaaaaaa bbbbb,ccccc', ['aaaaaaaaaaaa ', 'bbbbb,ccccc']],
  [`a ${'🇪🇸'.repeat(12)}`, [`a ${'🇪🇸'.repeat(9)}`, '🇪🇸'.repeat(3)]],
  ['', []],
])('%j is laid out as %j', (markdown, lines) => {
  expect(layOut(markdown)).toEqual(lines)
})

// Without the plain text, "*name, *" in the first row would count as italic. Line ends leave no
// trace in the third column, hence "so:a > bc".
test.each([
  ['char *name, *v', 'char *name, *v', 'char *name, *v'],
  ['pay *price*, tax* on it', 'pay price, tax* on it', 'pay (price), tax* on it'],
  ['**twice**', '**twice**', '**twice**'],
  ['so:\n\n> a > b\n> \n> > c', 'so: a > b c', 'so:a > bc'],
  ['>>> run(1)', '>>> run(1)', '>>> run(1)'],
  ['[a*](https://b.example/a) *c**', 'a* c*', 'a* (c)*'],
  ['run `a *b` or ‘`’', 'run a *b or ‘`’', 'run a *b or ‘`’'],
  ['`run[i](*x); *p = *q;`', 'run[i](*x); *p = *q;', 'run[i](*x); *p = *q;'],
  [
    '![2 m](/b.png "2") so![2](https://b.example) *m*, 2*3*4',
    'so!2 m, 2*3*4',
    '2 m so!2 (m), 2*3*4',
  ],
])('of %j, whose plain text is %j, the picture shows %j', (markdown, plainText, shown) => {
  expect(layOut(keepOwnAsterisks(markdown, plainText)).join('')).toBe(shown)
})

// Of the five asterisks in this Markdown, three are in the plain text and must be drawn; the other
// two slant "2*3". The plain text also has a struck "20" that the Markdown lacks.
test('what is struck through hides no asterisk of the text behind it', () => {
  const html = 'Sale <del>2<b>0</b></del> 15 &euro; for a <em>2*3</em>*4 m shed*'
  const text = keepOwnAsterisks(
    'Sale 15 € for a *2*3**4 m shed*',
    writePassage('Sale 20 15 € for a 2*3*4 m shed*', html),
  )
  expect(layOut(text).join('')).toBe('Sale 15 € for a (2*3)*4 m shed*')
})
