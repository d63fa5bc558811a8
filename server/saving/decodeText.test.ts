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
