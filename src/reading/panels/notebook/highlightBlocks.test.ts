/*
 * Pins down how stored highlights become what the notebook shows and what gets copied. The first
 * table checks the list of text and picture blocks, the second the single text with its line
 * breaks. Many rows pair a content in which words or lines have run together with the HTML that
 * still tells them apart, so a change in how tags are read shows up here first.
 */
import { expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { getHighlightBlocks, getReadableText } from '#/reading/panels/notebook/highlightBlocks'

/**
 * The address in the tag has to equal imageUrl below, as the expected blocks are compared with it.
 */
const IMAGE = '<img src="https://a.example/1.png">'
const imageUrl = 'https://a.example/1.png'

// Each row has a name, a highlight and its blocks in order. In the row on cells, the HTML splits
// into pie, Large, one and Pear. Without spaces these equal the content 'pieLargeonePear', so the
// HTML's lines are trusted, and the cells are then written as 'pie | Large one' with Pear on the
// next line. In the row stored as it is, html equals content, so its img tag stays text and makes
// no picture.
test.each([
  ['text', { content: ' Two words ', html: '<p>Two <b>words</b></p>' }, [{ text: 'Two words' }]],
  [
    'a sentence that the source breaks',
    { content: 'Two\n    words', html: 'Two\n    <b>words</b>', markdown: 'Two **words**' },
    [{ text: 'Two words' }],
  ],
  [
    'lines of code',
    { content: 'if a:\n  b()', html: 'if a:\n  b()', markdown: 'if a:\n  b()' },
    [{ text: 'if a:\n  b()' }],
  ],
  [
    'cells and lines with no space between',
    { content: 'pieLargeonePear', html: '<tr><td>pie</td><td><b>La</b>rge<br>one</td></tr>Pear' },
    [{ text: 'pie | Large one\nPear' }],
  ],
  [
    'a picture between paragraphs',
    { content: '…', html: `<div><p>One &amp; <em>two</em>.</p>${IMAGE}<p>Three.</p></div>` },
    [{ text: 'One & two.' }, { imageUrl }, { text: 'Three.' }],
  ],
  [
    'a formula and readings above characters',
    {
      content: 'これは漢字かんじ:L=vt',
      html: 'これは<ruby>漢字<rp></rp><rt>かんじ</rt></ruby>:<math><mi>L</mi><mo>=</mo><mrow><mi>v</mi><mi>t</mi></mrow></math>',
    },
    [{ text: 'これは漢字(かんじ):L=vt' }],
  ],
  [
    'raised numbers and readings beside a picture',
    {
      content: '106 or 106角かど',
      html: `<p>106 or</p>${IMAGE}<p>10<sup>6</sup></p><p><ruby>角<rt>かど</rt></ruby></p>`,
    },
    [{ text: '106 or' }, { imageUrl }, { text: '10⁶' }, { text: '角(かど)' }],
  ],
  [
    'old prices, one of them beside a picture',
    {
      content: '$20$15$30 $25',
      html: `<p><s>$20</s></p>${IMAGE}<p>$15</p><p><del>$30</del> $25</p>`,
    },
    [{ imageUrl }, { text: '$15' }, { text: '$25' }],
  ],
  [
    'an old price that goes on over two lines, beside a picture',
    {
      content: 'Was $60then $50 now $40Until Sunday',
      html: `${IMAGE}<p><del>Was $60,<br>then $50</del> now $40</p><p><s>Soup</s></p><p><s>Tea</s></p><p>Until Sunday</p>`,
    },
    [{ imageUrl }, { text: 'now $40' }, { text: 'Until Sunday' }],
  ],
  [
    'a table with an old price',
    {
      content: 'Rope$20$15Tar$3',
      html: '<table><tr><td>Rope</td><td><s>$20</s></td><td>$15</td></tr><tr><td>Tar</td><td></td><td>$3</td></tr></table>',
    },
    [{ text: 'Rope |  | $15\nTar |  | $3' }],
  ],
  [
    'nothing but struck words',
    { content: 'Rope Tar', html: '<s>Rope</s> <s>Tar</s>' },
    [{ text: 'Rope Tar' }],
  ],
  [
    'raised numbers',
    { content: '3 × 106 cells', html: '3 × 10<sup>6</sup> cells', markdown: '3 × 106 cells' },
    [{ text: '3 × 10⁶ cells' }],
  ],
  [
    'paragraphs with no space between, and a picture in a sentence',
    { content: 'One.Theta () is.', html: `<p>One.</p><p>Theta (${IMAGE}) is.</p>` },
    [{ text: 'One.' }, { text: 'Theta () is.' }, { imageUrl }],
  ],
  [
    'a captioned picture',
    { html: `<figure>${IMAGE}<figcaption>The <i>sea</i></figcaption></figure>` },
    [{ imageUrl }, { text: 'The sea' }],
  ],
  [
    'a transcript',
    {
      html: '<p><span data-qv-start="1">First words</span><span data-qv-start="2">then more</span></p>',
    },
    [{ text: 'First words then more' }],
  ],
  [
    'a part of a PDF page',
    {
      content: 'text',
      markdown: `text ${IMAGE}`,
      source_specific_data: { pdf_highlight: { ombrel_file_id: 'f' } },
    },
    [{ imageUrl }],
  ],
  [
    'a PDF that writes of HTML, stored as it is',
    { content: `write ${IMAGE} if a<b && c>d`, html: `write ${IMAGE} if a<b && c>d` },
    [{ text: `write ${IMAGE} if a<b && c>d` }],
  ],
  ['nothing', {}, []],
])('a highlight of %s', (_, highlight, blocks) => {
  // The category is the same for all rows, also for those on PDFs: the picture of a page part is
  // recognised by its ombrel_file_id.
  expect(getHighlightBlocks(highlight, Category.Article)).toEqual(blocks)
})

test.each([
  ['One.Theta () is.', `<p>One.</p><p>Theta (${IMAGE}) is.</p>`, 'One.\nTheta () is.'],
  [
    'From\n  L\n  =\n  v.\n\nTwo\nlines.\n  if a:\n    b',
    '<p>From\n  <math><mi>L</mi>\n  <mo>=</mo>\n  <mi>v</mi></math>.</p>\n\n<p>Two\nlines.</p>\n<pre>  if a:\n    b</pre>',
    'From L = v.\nTwo lines.\n  if a:\n    b',
  ],
  [
    'Ann\n  \n  3\nBob\n  4\n  ',
    '<tr><td>Ann</td>\n  <td></td>\n  <td>3</td></tr>\n<tr><td>Bob</td>\n  <td>4</td>\n  <td></td></tr>',
    'Ann |  | 3\nBob | 4 |',
  ],
  ['One, two, three', 'One, <br>two, <br />three', 'One,\ntwo,\nthree'],
  [
    'One\n\u00a0\u00a0two\n\nThree\n\u00a0\u00a0four',
    '<p>One<br>\n&nbsp;&nbsp;two</p>\n\n<p>Three<br>\n  \n&nbsp;&nbsp;four</p>',
    'One\n\u00a0\u00a0two\n\nThree\n\u00a0\u00a0four',
  ],
  ['One two\u2003three', 'One<br>two<br><br>&emsp;three<br>', 'One\ntwo\n\n\u2003three'],
  [
    'April is\n\t\tthe month\n\t\t\tof lilacs',
    '<div>April is</div>\n\t\t<div>the month\n\t\t\tof lilacs</div>',
    'April is\nthe month of lilacs',
  ],
  ['if a:\n    b\n\tc', '<div>if a:</div>\n<div>    b</div>\n<div>\tc</div>', 'if a:\n    b\n\tc'],
  ['if a:    b        c', 'if a:<br>    b<br>        c<br>', 'if a:\n    b\n        c'],
])('%j is copied with the lines of the page', (content, html, copied) => {
  // This Markdown contains line breaks, which rules out the fallback that joins the content's
  // lines with spaces. The expected breaks therefore have to come from the HTML.
  expect(getReadableText({ content, html, markdown: 'of\n\nparagraphs' })).toBe(copied)
})
