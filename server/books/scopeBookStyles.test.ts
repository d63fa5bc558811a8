/*
 * Checks the scoping of book styles by comparing whole sheets as text, so spacing and the order of
 * rules count as well. The cases go from selectors and declarations with default settings to
 * letter sizes, fixed layouts, paper colours and broken syntax. They share no state, and each
 * passes its own sheet through the one exported function.
 */
import { expect, test } from 'vitest'
import { scopeBookStyles } from './scopeBookStyles'

// The three cases with "i" mark the limits of what counts as a note in the margin: "left:92%" with
// "top:auto" does, since "auto" is no place, while "top:0" or a side of "0%" keeps the rule as it
// is.
test.each([
  ['p, .a > b{x:y}', '.epub-original-styles p, .epub-original-styles .a > b{x:y}'],
  [
    'body{color:red;background:#FFF;width:1200px;position:absolute}',
    '.epub-original-styles{color:red}',
  ],
  ['html,p{margin:0}', '.epub-original-styles{}\n.epub-original-styles p{margin:0}'],
  ['body > div{x:y}', '.epub-original-styles .qv-chunk-container > div{x:y}'],
  ['div{-epub-writing-mode:vertical-rl;x:y}', '.epub-original-styles div{x:y}'],
  ['@import "http://a.example/b.css";', ''],
  ['html > body p{x:y}', '.epub-original-styles p{x:y}'],
  ['#document-text-content h1{x:y}', '.epub-original-styles h1{x:y}'],
  ['.body{x:y}', '.epub-original-styles .body{x:y}'],
  ['@media print{p{x:y}}', '@media print{.epub-original-styles p{x:y}}'],
  ['<!--p{x:y}-->', '.epub-original-styles p{x:y}'],
  ['p{:has(&){x:y}& b{x:y}}', '.epub-original-styles p{& b{x:y}}'],
  ['body:not(a b)~p{x:y}', '.epub-original-styles:not(a b) .qv-chunk-container~p{x:y}'],
  ['div{min-width:450px}', '.epub-original-styles div{min-width:min(450px, 100%)}'],
  [
    'i{position:absolute;top:auto;left:92%}',
    '.epub-original-styles i{margin:0 0.3em;top:auto;left:92%}',
  ],
  [
    'i{position:absolute;top:0;left:5%}',
    '.epub-original-styles i{position:absolute;top:0;left:5%}',
  ],
  ['i{position:absolute;right:0%}', '.epub-original-styles i{position:absolute;right:0%}'],
  ['@keyframes a{from{x:y}}', '@keyframes a{from{x:y}}'],
])('%s becomes %s', (css, scoped) => {
  expect(scopeBookStyles(css)).toBe(scoped)
})

// 11 points are 44 / 3 pixels, about 14.67, so 18px becomes 18 / 14.67 = 1.227 and "medium", 16px,
// becomes 1.091. The replacement shortens the calc() around each factor to "em" to keep the table
// readable.
test.each([
  ['p{font-size:11pt;line-height:18px}', 'p{font-size:1em;line-height:1.227em}'],
  ['p{font:italic 22pt/2 "A";text-indent:9px}', 'p{font:italic 2em/2 "A";text-indent:9px}'],
  ['p{font-size:medium;line-height:1.2}', 'p{font-size:1.091em;line-height:1.2}'],
  ['p{font-size:.8em;font-family:small}', 'p{font-size:.8em;font-family:small}'],
])("%s is %s of the reader's letters in a book of 11 points", (css, scaled) => {
  expect(
    scopeBookStyles(css, { usualSize: 44 / 3 }).replace(
      /calc\(var\(--reading-editable-font-size\) \* ([\d.]+)px\)/g,
      '$1em',
    ),
  ).toBe(`.epub-original-styles ${scaled}`)
})

// A line height without a unit is relative to the letters already, so it stays while the lengths
// in pixels go.
test('pages drawn at twenty times their size flow in the letters of the reader', () => {
  const css =
    'p{font-size:0}span{font-size:480px;line-height:1.2;letter-spacing:-10px;font-style:italic}'
  expect(scopeBookStyles(css, { hasFixedLayout: true, usualSize: 480 })).toBe(
    '.epub-original-styles p{}.epub-original-styles span{line-height:1.2;font-style:italic}',
  )
})

// Each of the three shades must reach 0xc0 for paper to count as light. A picture is no colour and
// therefore stays.
test.each([
  ['#fff8e7', false],
  ['rgb(255, 253, 249)', false],
  ['ivory', false],
  ['#124', true],
  ['rgb(40,0,90)', true],
  ['url(paper.png)', true],
])('a page of %s keeps it: %s', (paper, isKept) => {
  expect(scopeBookStyles(`body{background:${paper}}`).includes(paper)).toBe(isKept)
})

test.each([
  ['p{x:y', 'p{x:y}'],
  ['p{x:y} } b{x:y}', 'p{x:y} b{x:y}'],
  ['p{x:y; b{x:y}', 'p{x:y;} b{x:y}'],
  ['p{x y} b{x:y}', 'b{x:y}'],
  ['p{x:rgb(0} b{x:y}', 'b{x:y}'],
  ['p{x:"y} b{x:y}', 'b{x:y}'],
  ['p{x:y} /* b{x:y}', 'p{x:y}'],
  ['@media print{p{x y}b{x:y}', '@media print{b{x:y}}'],
])('the slip in %s costs one rule at most', (css, sound) => {
  // The sound sheet is scoped too, so the table needs no prefixes; trimming drops the space that a
  // lost rule leaves behind.
  expect(scopeBookStyles(css).trim()).toBe(scopeBookStyles(sound))
})
