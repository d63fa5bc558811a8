// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { CellContent } from '#/ui/list/CellContent'

afterEach(cleanup)

/**
 * Events have to bubble, since they are sent to the text while the cell round it may be what
 * listens.
 */
const FINGER = { bubbles: true, pointerId: 7 }
const send = (name: string, type: string, options: PointerEventInit = FINGER) =>
  screen.getByText(name).dispatchEvent(new PointerEvent(type, options))

function renderCells() {
  const press = vi.fn()
  // One set for both cells, as rows of the same list would share it.
  const touched = new Set<string>()
  const drawCell = (id: string) => (
    <CellContent id={id} touched={touched}>
      <Text onPress={() => press(id)}>{id}</Text>
    </CellContent>
  )
  // The cells have no keys, so React matches them by position and a new id reaches a cell that is
  // already mounted.
  const draw = (first: string, second: string) => (
    <>
      {drawCell(first)}
      {drawCell(second)}
    </>
  )
  const { rerender } = render(draw('first', 'second'))
  return { press, show: (...ids: [string, string]) => rerender(draw(...ids)) }
}

// The last column tells whether the old element is still in the document once its cell shows
// another row.
test.each([
  ['a touch', ['pointerdown'], false],
  ['the focus', ['focusin'], false],
  ['a touch that is over', ['pointerdown', 'pointerup'], true],
  ['a touch that scrolled', ['pointerdown', 'pointercancel'], true],
  ['nothing', [], true],
])('after %s, what a cell has drawn is used again for another row: %s', (_, events, isKept) => {
  const { show } = renderCells()
  const content = screen.getByText('first')
  for (const type of events) send('first', type)
  show('first', 'second')
  expect(content.isConnected).toBe(true)
  show('far below', 'second')
  expect(content.isConnected).toBe(isKept)
})

// The first two clicks belong to a touch whose row has since been replaced, so neither may count.
test('a click reaches the row on which its touch began, and keys reach all', () => {
  const { press, show } = renderCells()
  send('first', 'pointerdown')
  show('far below', 'second')
  send('second', 'click')
  send('far below', 'click')
  expect(press).not.toHaveBeenCalled()
  // An id of -1 marks a click without a pointer, and it gets through although the touch never
  // ended.
  send('second', 'click', { bubbles: true, pointerId: -1 })
  send('second', 'pointerdown')
  send('second', 'click')
  expect(press.mock.calls).toEqual([['second'], ['second']])
})
