import { beforeEach, expect, test, vi } from 'vitest'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'
import {
  getDomainFromUrl,
  isValidHttpUrl,
  leaveReadingView,
  normalizeUrl,
  urlJoin,
} from '#/foundations/text/urls'

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test.each([
  [['a/', '/b'], 'a/b'],
  [['https://a.example/', null, '', '//b//c'], 'https://a.example/b/c'],
  [['https:', '///a.example'], 'https://a.example'],
])('%j joins to %s', (parts, url) => {
  expect(urlJoin(parts)).toBe(url)
})

test('joining nothing fails', () => {
  expect(() => urlJoin(['', null])).toThrow('No non-empty URLs given')
})

test.each([
  ['https://www.a.example:8080/b', 'a.example:8080'],
  ['https://my.www.www.example/', 'my.www.example'],
  ['no address', ''],
])('the domain of %s is "%s"', (url, domain) => {
  expect(getDomainFromUrl(url)).toBe(domain)
})

test.each([
  ['https://a.example/b', true],
  ['a.example', true],
  ['a.example:8080/b', true],
  ['word', false],
  ['a..example', false],
  ['a.example.', false],
  ['mailto:somebody@a.example', false],
  ['192.168.1.7/b', true],
  ['10.1038/nature12373', false],
  ['1984', false],
  ['file:///a.example/b', false],
  ['', false],
])('%s can be opened as a page: %s', (url, isValid) => {
  expect(isValidHttpUrl(url)).toBe(isValid)
})

test('without normalising, the scheme must be there', () => {
  expect(isValidHttpUrl('a.example', false)).toBe(false)
})

test.each([
  ['http://www.a.example:8080/b?utm_source=x#top', 'https://a.example/b/'],
  ['https://me:secret@a.example/b/?b=2&a=1&b=1', 'https://a.example/b/?a=1&b=2&b=1'],
  ['https://a.example/?UTM_SOURCE=x', 'https://a.example/?UTM_SOURCE=x'],
  ['https://a.example/#/route:~:text=word', 'https://a.example/#/route'],
  ['https://a.example/#:~:text=a%2Fb', 'https://a.example/'],
  ['no address', 'no address'],
])('%s is %s', (url, normalized) => {
  expect(normalizeUrl(url)).toBe(normalized)
})

test.each([
  ['about:reader?url=https%3A%2F%2Fa.example%2Fb%3Fc%3D1', 'https://a.example/b?c=1'],
  ['a.example/b', 'a.example/b'],
])('%s stands for the page %s', (address, page) => {
  expect(leaveReadingView(address)).toBe(page)
})

test.each([
  ['https://www.xn--caf-dma.example:8080/a', 'café.example:8080'],
  ['https://a.example/b', 'a.example'],
  ['no address', ''],
])('of %s people see "%s"', (url, shown) => {
  expect(getDomainToShow(url)).toBe(shown)
})
