/*
 * Runs texts, some of them Markdown, with their HTML through leaveOutStruck and checks what is
 * left.
 */
import { expect, test } from 'vitest'
import { leaveOutStruck } from '#/foundations/text/leaveOutStruck'

test.each([
  [
    'leaves at seven nine and costs forty sixty crowns',
    'leaves at <s>seven</s> nine and costs <strike>forty</strike> sixty crowns',
    'leaves at nine and costs sixty crowns',
  ],
  ['for thirtyten days', 'for <del>thirty</del><ins>ten</ins> days', 'for ten days'],
  ['for thirty ten days', 'for<del> thirty </del>ten days', 'for ten days'],
  ['20 20', '<s>20</s> 20', '20'],
  ['Rope\nTar\nSails', '<li>Rope</li><li><s>Tar</s></li><li>Sails</li>', 'Rope\nSails'],
  ['- a\n+ b', '<pre><del>- a</del>\n<ins>+ b</ins></pre>', '- a\n+ b'],
  ['13 or 123', '1<s>2</s>3 or 123', '13 or 123'],
  [
    '**Now** [9](http://a.test/7) 8',
    '<b>Now</b> <s>7</s> <a href="http://a.test/7">9</a> <del>8</del>',
    '**Now** [9](http://a.test/7) ',
  ],
])('%j, marked up as %j, is left as %j', (text, html, left) => {
  expect(leaveOutStruck(text, html)).toBe(left)
  // What has been through once must stay as it is. For "20 20" the first pass takes a 20; the lone
  // 20 left isn't followed by another, so it counts as the standing one.
  expect(leaveOutStruck(left, html)).toBe(left)
})
