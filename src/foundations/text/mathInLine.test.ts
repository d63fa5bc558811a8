/*
 * Checks how writeMathInLine writes raised and lowered signs, fractions, roots and tables into a
 * line of text. Each row has the text without them, its HTML and the expected line. Several rows
 * hold numbers that look alike, or Markdown links and emphasis between the signs, which must
 * survive the change.
 */
import { expect, test } from 'vitest'
import { writeMathInLine } from '#/foundations/text/mathInLine'

/**
 * The line break is a text node between the two numbers. Only elements are taken as numerator and
 * denominator, so it doesn't get in the way. Behind a 1, a blank is put between the digits: "1
 * 3/4", not "13/4".
 */
const FRACTION = '<math><mfrac><mn>3</mn>\n<mn>4</mn></mfrac></math>'
/**
 * Neither a plain number nor letters alone, so it needs brackets below a root or in a fraction:
 * "(a+1)/2".
 */
const TERM = '<mrow><mi>a</mi><mo>+</mo><mn>1</mn></mrow>'

// In "106 or 106" just the second 6 is raised, as the signs before it have to match too.
test.each([
  ['3 × 106 cells', '3 × 10<sup>6</sup> cells', '3 × 10⁶ cells'],
  [
    '1012, 10-10, 14C, 1112 and 1112',
    '10<sup>12</sup>, 10<sup>-10</sup>, <sup>14</sup>C, <math><mfrac><mn>11</mn><mn>12</mn></mfrac></math> and 1112',
    '10¹², 10⁻¹⁰, ¹⁴C, 11/12 and 1112',
  ],
  ['106 or 106', '106 or 10<sup>6</sup>', '106 or 10⁶'],
  [
    'CO2, xB, 2n+1, 2n/2',
    'CO<sub>2</sub>, x<sub>B</sub>, 2<sup><i>n</i>+1</sup>, 2<sup>n/2</sup>',
    'CO₂, x_B, 2ⁿ⁺¹, 2^(n/2)',
  ],
  [
    'Pert, est, eλtN, Mme, nième',
    'Pe<sup>rt</sup>, e<sup>st</sup>, e<sup>λt</sup>N, M<sup>me</sup>, n<sup>ième</sup>',
    'Peʳᵗ, eˢᵗ, e^(λt)N, Mme, nième',
  ],
  ['13\n4 of a gram', `1${FRACTION} of a gram`, '1 3/4 of a gram'],
  ['a+12', `<math><mfrac>${TERM}<mn>2</mn></mfrac></math>`, '(a+1)/2'],
  [
    'x12+a+1',
    `<math><msubsup><mi>x</mi><mn>1</mn><mn>2</mn></msubsup><mo>+</mo><msqrt>${TERM}</msqrt></math>`,
    'x₁²+√(a+1)',
  ],
  [
    'if x=12y=3x2 and',
    `if <math><mtable>${['<mi>x</mi><mo>=</mo><mn>12</mn>', '<mi>y</mi><mo>=</mo><mn>3</mn><msup><mi>x</mi><mn>2</mn></msup>'].map((row) => `<mtr><mtd>${row}</mtd></mtr>`).join('\n')}</mtable></math> and`,
    'if x=12; y=3x² and',
  ],
  [
    '[1234]',
    '<math><mo>[</mo><mtable><mtr><mtd><mn>1</mn></mtd><mtd><mn>2</mn></mtd></mtr><mtr><mtd><mn>3</mn></mtd><mtd><mn>4</mn></mtd></mtr></mtable><mo>]</mo></math>',
    '[1 2; 3 4]',
  ],
  [
    'the 19th, M2, N3–5, Ink®',
    'the 19<sup>th</sup>, M<sup><a href="#n">2</a></sup>, N<sup>3–5</sup>, Ink<sup>®</sup>',
    'the 19th, M², N³–⁵, Ink®',
  ],
  // A link of Markdown.
  ['1811[1](a.html#n) and', '1811<sup><a href="a.html#n">1</a></sup> and', '1811[¹](a.html#n) and'],
  ['Hey![1](#n) 102', 'Hey!<sup><a href="#n">1</a></sup> 10<sup>2</sup>', 'Hey![¹](#n) 10²'],
  [
    '1811[1](#a),[12](#b) and([3](#c))',
    '1811<sup><a href="#a">1</a>,<a href="#b">12</a></sup> and<sup>(<a href="#c">3</a>)</sup>',
    '1811[¹](#a),[¹²](#b) and⁽[³](#c)⁾',
  ],
  [
    '1.  102\n2.  102',
    '<ol><li>10<sup>2</sup></li><li>10<sup>2</sup></li></ol>',
    '1.  10²\n2.  10²',
  ],
  // Markdown, which lacks what is struck through.
  [
    '•   **10**6 [or](http://a.test/6)\n\n•   ![6](6.png) 10*n* 2*n*+1 21+*n*',
    '<ul><li><b>10</b><sup>6</sup> <del>5</del><a href="/6">or</a></li><li><img src="6.png" alt="6"> 10<sup><i>n</i></sup> 2<sup><i>n</i>+1</sup> 2<sup>1+<i>n</i></sup></li></ul>',
    '•   **10**⁶ [or](http://a.test/6)\n\n•   ![6](6.png) 10*ⁿ* 2ⁿ⁺¹ 2¹⁺ⁿ',
  ],
])('%j, marked up as %j, is shown as %j', (text, html, shown) => {
  expect(writeMathInLine(text, html)).toBe(shown)
  // A second pass must change nothing.
  expect(writeMathInLine(shown, html)).toBe(shown)
})
