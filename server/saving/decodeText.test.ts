import { expect, test } from 'vitest'
import { decodeText } from './decodeText'

test.each([
  ['iso-8859-1', '\x93caf\xe9\x94'],
  ['utf-8', '\x93caf\xe9 \x94'],
  ['utf-16', '\xe2\x80\x9ccaf\xc3\xa9\xe2\x80\x9d'],
  ['nonsense', '\x93caf\xe9 \x94'],
])('a text that says it is in %s keeps its accents and quotation marks', (name, bytes) => {
  expect(decodeText(Buffer.from(`<meta charset="${name}">${bytes}`, 'latin1'))).toMatch(/“café ?”$/)
})

test.each([
  ['in windows-1252', 'Apr\xe8s le th\xe9\x85 \xab\xa0\xc9\xa0\xbb', 'Après le thé… «\xa0É\xa0»'],
  ['in UTF-8 with a broken letter', 'Apr\xc3\xa8s le th\xc3\xa9\xe2\x80', 'Après le thé�'],
])('a text that names no encoding is read as one %s', (_, bytes, text) => {
  expect(decodeText(Buffer.from(bytes, 'latin1'))).toBe(text)
})
