/*
 * Tests both halves of the title layout: splitting lines that are already laid out, and breaking a
 * text into such lines by given widths. The same tag marks connect the two, since the splitter
 * finds and counts tags by them.
 */
import { describe, expect, test } from 'vitest'
import { breakIntoLines, splitTitle, TAG_END, TAG_START } from '#/lists/row/titleLayout'

const tag = (name: string) => `${TAG_START}${name}${TAG_END}`

describe('laid-out lines', () => {
  // A tag counts for the first line only if both its marks are there; one cut by the line's end
  // counts as 0, though the title still ends before it.
  test.each([
    ['nothing', [], '', '', 0],
    ['one line', ['A title'], 'A title', '', 0],
    ['tags beside it', [`A title ${tag('a')} ${tag('b')}`], 'A title ', '', 2],
    ['the second tag below', [`A title ${tag('a')}`, tag('b')], 'A title ', '', 1],
    [
      'a tag cut by the end of the line',
      [`A title ${TAG_START}two`, `words${TAG_END}`],
      'A title ',
      '',
      0,
    ],
    ['three lines', ['A title ', 'that goes ', 'on'], 'A title ', 'that goes on', 0],
    [
      'tags after the rest',
      ['A title ', `goes on ${tag('a')}`, tag('b')],
      'A title ',
      'goes on',
      0,
    ],
    [
      'a name that begins the second line of an Arabic title',
      ['الهاتف ', 'Phone 9 هنا'],
      'الهاتف ',
      '\u200fPhone 9 هنا',
      0,
    ],
  ] as const)('%s', (_name, lines, titleTopRow, otherTitleRows, topTagCount) => {
    // The cases are readonly through "as const", so the lines are copied into a plain array.
    expect(splitTitle([...lines])).toEqual({ titleTopRow, otherTitleRows, topTagCount })
  })
})

describe('where the app measures the words itself', () => {
  const breakTitle = (title: string, tagNames: string[] = []) =>
    breakIntoLines({
      title,
      tagNames,
      width: 10,
      // One unit per character makes widths countable: "ten " leaves 6 of 10, which "letter" just
      // fills, as its trailing blank isn't counted for the fit.
      measureTitle: (text) => text.length,
      measureTag: (name) => name.length + 2,
    })

  test.each([
    ['words stay whole', 'seven words of text', [], ['seven ', 'words of ', 'text ']],
    ['a word may end at the edge', 'ten letter', [], ['ten letter ']],
    ['a long word breaks anywhere', 'unbreakableword', [], ['unbreakabl', 'eword ']],
    ['tags follow the title', 'title', ['a', 'bb'], [`title ${tag('a')}`, tag('bb')]],
  ])('%s', (_name, title, tagNames, lines) => {
    expect(breakTitle(title, tagNames)).toEqual(lines)
  })
})
