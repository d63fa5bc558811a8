import { expect, test } from 'vitest'
import { identifyPage } from '#/foundations/text/identifyPage'

const river = 'https://a.example/river'
const video = 'https://www.youtube.com/watch?v=abcdefghi_1'

test.each([
  [river, `${river}?utm_source=newsletter&utm_medium=email`],
  [river, `${river}?CMP=share_btn_url&unlocked_article_code=1.x`],
  [river, `${river}#end`],
  [river, `${river}#:~:text=either%2For`],
  [`${river}/(planet)`, `${river}/%28planet%29`],
  [`${river}/ель`, `${river}/%d0%b5%d0%bb%d1%8c`],
  [`${river}?a=1`, `${river}?_ga=2&a=1&pk_campaign=x`],
  [`${river}?q=a%20b&flag`, `${river}?q=a%20b&fbclid=x&flag`],
  [video, 'https://youtu.be/abcdefghi_1?si=x'],
  [video, 'https://m.youtube.com/watch?app=desktop&v=abcdefghi_1&t=30s'],
])('%s is the page of %s', (address, other) => {
  expect(identifyPage(other)).toBe(identifyPage(address))
})

test.each([
  [river, `${river}?page=2`],
  [river, `${river}/`],
  [river, `${river}#/delta`],
  [river, `${river}#!delta`],
  [`${river}#{%22id%22:[%22001%22]}`, `${river}#{%22id%22:[%22002%22]}`],
  // Posts of a feed that gives them all one link.
  [`${river}#post-0123456789abcdef`, `${river}#post-0123456789abcde0`],
  [video, `${video}&qv_yt_language=de`],
  [video, 'https://www.youtube.com/watch?v=abcdefghi_2'],
])('%s is another page than %s', (address, other) => {
  expect(identifyPage(other)).not.toBe(identifyPage(address))
})
