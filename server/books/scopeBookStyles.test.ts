import { expect, test } from 'vitest'
import { scopeBookStyles } from './scopeBookStyles'

test.each([
  ['p, .a > b{x:y}', '.epub-original-styles p, .epub-original-styles .a > b{x:y}'],
  ['body{x:y}', '.epub-original-styles{x:y}'],
  ['html > body p{x:y}', '.epub-original-styles p{x:y}'],
  ['#document-text-content h1{x:y}', '.epub-original-styles h1{x:y}'],
  ['.body{x:y}', '.epub-original-styles .body{x:y}'],
  ['@media print{p{x:y}}', '@media print{.epub-original-styles p{x:y}}'],
  ['@keyframes a{from{x:y}}', '@keyframes a{from{x:y}}'],
  ['p{x:y', ''],
])('%s becomes %s', (css, scoped) => {
  expect(scopeBookStyles(css)).toBe(scoped)
})
