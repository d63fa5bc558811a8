/*
 * Checks the text drawn from HTML, by a table of inputs with their expected results and by a limit
 * on processor time for hostile markup.
 */
import { expect, test } from 'vitest'
import { extractTextContent, fromIndexedText } from '#/search/extractTextContent'

// A linked number after a word is dropped as a note, but "5 km<sup>2</sup>" keeps its digit and
// gives "5 km2".
test.each([
  ['<p>One</p><p>t<b>w</b>o</p>', 'One two'],
  ['a<script>if (1 < 2) b()</script>c<STYLE>d</STYLE><!-- e > f -->g', 'acg'],
  ['Q&amp;A at&nbsp;&quot;5&#39; &lt;mark&gt;', 'Q&A at "5\' <mark>'],
  ['caf&eacute;&#8217;s hy&shy;phen &amp;lt; 1 < 2', 'café’s hyphen &lt; 1 < 2'],
  ['<ruby>灯台<rp>(</rp><rt>とうだい</rt><rp>)</rp></ruby>の下', '灯台の下'],
  ['the o&#xFB03;ce of ﬁnance', 'the office of finance'],
  ['\u2f47本 \u2f24学', '日本 大学'],
  ['cut off <script>x', 'cut off x'],
  ['<b>Gottsched</b><a href="#n">1</a> and <a href="#n">2</a>', 'Gottsched and 2'],
  [
    'in 1987<sup id="b"><a href="#n">[3]</a></sup><sup><a href="#m">4</a></sup>, too',
    'in 1987, too',
  ],
  ['so<a href="#n"><sup>12</sup></a> the <a>mill</a><sup>5</sup> stood', 'so the mill stood'],
  ['第<a href="#c">3</a>章 שלום<a href="#n">1</a>', '第3章 שלום'],
  [
    '<p><sup><a href="#r">1</a></sup>Hargreaves, <sup>5</sup>Blessed, <sup>a</sup>Hull, <sup>14</sup>C',
    '1 Hargreaves, 5 Blessed, a Hull, 14C',
  ],
  ['5 km<sup>2</sup>, CO<sub>2</sub>, 10<sup>9</sup>, 19<sup>th</sup>', '5 km2, CO2, 109, 19th'],
])('%s', async (html, text) => {
  // Extraction returns the indexed form, so it is turned back before it is compared with readable
  // text.
  expect(fromIndexedText(await extractTextContent(html))).toBe(text)
})

// Searching to the end from each unclosed opening would take quadratic time over these 238,000
// characters.
test('a page full of openings without an end does not hold the app up', async () => {
  // Counts microseconds of processor time, so waiting for other processes does not use up the two
  // seconds.
  const before = process.cpuUsage()
  await extractTextContent('<script <!-- <'.repeat(17_000))
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000)
})
