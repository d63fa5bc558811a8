import { expect, test } from 'vitest'
import { locateText } from './locateText'

const page = '<h2>Intro</h2>\n<p>Hello <b>big</b> world &amp; more</p>'

test.each([
  [page, 'world', '2/2:1,2/2:6'],
  [page, 'lo big w', '0/2:3,2/2:2'],
  [page, 'big', '0/1/2:0,0/1/2:3'],
  [page, '& more', '2/2:7,2/2:13'],
  ['<p>Hello big world</p>', 'Hello', '0/0:0,0/0:5'],
  // The apps leave out scripts and unknown elements, and keep what was inside the latter.
  ['<script>Hello</script><font>Hello</font>', 'Hello', '0:0,0:5'],
])('%s: "%s" is at %s', (html, text, location) => {
  expect(locateText(html, text)?.location).toBe(location)
})
