import { expect, test } from 'vitest'
import { writeTables } from '#/foundations/text/writeTables'

const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`

test.each([
  [
    'empty cells',
    'Who\n\n**Jan**\n\nFeb\n\nAnn\n\n3\n\nBob\n\n4',
    `<thead><tr><th>Who</th><th><b>Jan</b></th><th>Feb</th></tr></thead>${row('Ann', '', '3')}${row('Bob', '4', '')}`,
    'Who | **Jan** | Feb\nAnn |  | 3\nBob | 4 |',
  ],
  [
    'text around two tables',
    'A\n\nA\n\n1\n\nThen\n\nB\n\n2\n\nend',
    `<p>A</p><table>${row('A', '1')}</table><p>Then</p><table>${row('B', '2')}</table><p>end</p>`,
    'A\n\nA | 1\n\nThen\n\nB | 2\n\nend',
  ],
  [
    'cells over several columns and rows',
    'Ann\n1\n2\n3\n4\nBob\n5',
    `<tr><td rowspan="2">Ann</td><td colspan="2">1</td><td>2</td></tr>${row('3', '', '4')}${row('Bob', '5')}`,
    'Ann | 1 |  | 2\n| 3 |  | 4\nBob | 5 |  |',
  ],
  [
    'a first row that was selected in part',
    'Feb\nAnn\n4\n5',
    `${row('Feb')}${row('Ann', '4', '5')}`,
    '|  | Feb\nAnn | 4 | 5',
  ],
  [
    'links, lines and formulas in cells',
    '[Ann](https://a.example/b_(c))\n\nof  \nHull\n\n10⁶',
    row('<a href="/b">Ann</a>', 'of<br>Hull', '10<sup>6</sup>'),
    '[Ann](https://a.example/b_(c)) | of Hull | 10⁶',
  ],
  [
    'pictures as cells',
    'Ann\n\n![yes](/y.png)\n\nBob\n\n![yes](/y.png)',
    row('Ann', '', '<img src="/y.png">') + row('Bob', '<img src="/y.png">', ''),
    'Ann |  | ![yes](/y.png)\nBob | ![yes](/y.png) |',
  ],
  ['one column', 'a\n\nb', row('a') + row('b'), 'a\n\nb'],
  ['words of another text', 'a\n\nc', row('a', 'b'), 'a\n\nc'],
])('a table with %s is written in rows', (_, text, html, written) => {
  expect(writeTables(text, html)).toBe(written)
})
