/*
 * Warms parseUrl up with 50,000 plain addresses before it checks accented hosts, since a refusal
 * may show only in often-run code.
 */
import { expect, test } from 'vitest'
import { parseUrl } from './parseUrl'

test('hosts with accents are read after many others, too', () => {
  for (let count = 0; count < 50_000; count++) {
    parseUrl(`/page/${count % 100}`, 'https://a.example/')
  }
  expect(parseUrl('https://bücher.example/neu')?.host).toBe('xn--bcher-kva.example')
  expect(parseUrl('/neu', 'https://bücher.example/')?.pathname).toBe('/neu')
  expect(parseUrl('no address')).toBeUndefined()
})
