/*
 * Checks which video id is read from an address, and that null comes back when there is none. Ids
 * after watch, embed or the short host need eleven characters; those after shorts or live may have
 * another length.
 */
import { expect, test } from 'vitest'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'

test.each([
  ['https://youtu.be/abcdefghijk?t=3', 'abcdefghijk'],
  ['https://www.youtube.com/watch?v=abcdefghijk&list=x', 'abcdefghijk'],
  ['https://www.youtube.com/watch?list=x&v=abcdefghijk', 'abcdefghijk'],
  ['https://www.youtube.com/embed/abcdefghijk', 'abcdefghijk'],
  ['https://www.youtube.com/watch?v=tooshort', null],
  ['https://www.youtube.com/shorts/any-length?x=1', 'any-length'],
  ['https://www.youtube.com/live/any-length', 'any-length'],
  ['https://www.youtube.com/@somebody', null],
  ['https://example.com/watch?v=abcdefghijk', null],
])('%s leads to the video %s', (url, id) => {
  expect(getYoutubeIdFromUrl(url)).toBe(id)
})
