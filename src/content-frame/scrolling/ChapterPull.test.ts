/*
 * Plays the way of one finger into ChapterPull as a list of heights, and checks which chapter it
 * leads to, whether an edge takes part and when a haptic is due.
 */
import { expect, test } from 'vitest'
import { ChapterPull, type PageExtent } from '#/content-frame/scrolling/ChapterPull'

const middle = { scrollHeight: 2000, windowHeight: 800, isFirstChunk: false, isLastChunk: false }
/**
 * 1190 + 800 is 1990, short of 2000 but within the tolerance of 20.
 */
const atEnd: PageExtent = { ...middle, scrollTop: 1190 }
const atTop: PageExtent = { ...middle, scrollTop: 0 }

function pull(page: PageExtent, ...ys: number[]): ChapterPull {
  const gesture = new ChapterPull(500, page.scrollTop)
  for (const y of ys) gesture.move(y)
  return gesture
}

// In the last two rows 260 turns the direction round, 250 is a single opposing move and changes
// nothing, and 240 is the second, which turns it forward again.
test.each([
  ['200 px up at the end', atEnd, [400, 300], 'next'],
  ['199 px up at the end', atEnd, [400, 301], undefined],
  ['at the end of the last chapter', { ...atEnd, isLastChunk: true }, [300], undefined],
  ['200 px down at the top', atTop, [600, 700], 'previous'],
  ['at the top of the first chapter', { ...atTop, isFirstChunk: true }, [700], undefined],
  ['in the middle', { ...middle, scrollTop: 600 }, [300], undefined],
  ['turned back at last', atEnd, [200, 260, 280], undefined],
  ['turned back and on again', atEnd, [200, 260, 250], undefined],
  ['turned back and well on again', atEnd, [200, 260, 250, 240], 'next'],
])('a pull %s', (_name, page, ys, target) => {
  expect(pull(page, ...ys).getTarget(page)).toBe(target)
})

test('a pull to the top from further down does not leave the chapter', () => {
  // It begins at 150, beyond the start zone of 100, though the page is at the top in the end.
  const gesture = new ChapterPull(300, 150)
  gesture.move(600)
  expect(gesture.getTarget(atTop)).toBeUndefined()
  expect(gesture.judgeEdge('previous', atTop)).toBe('unconcerned')
})

test('each step of a pull is felt once', () => {
  const gesture = new ChapterPull(500, atEnd.scrollTop)
  // Every 40 pixels make a step: 30 gives none, 199 is still in the fourth, and 200 reaches the
  // fifth.
  const felt = [470, 460, 420, 380, 340, 301, 300, 400, 300].map((y) => {
    gesture.move(y)
    return gesture.takeHaptic()
  })
  const light = 'light'
  expect(felt).toEqual([
    undefined,
    light,
    light,
    light,
    light,
    undefined,
    'heavy',
    undefined,
    undefined,
  ])
})
