// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { Text } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { IconButton } from '#/ui/IconButton'
import { ListItem } from '#/ui/list/ListItem'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SearchBar } from '#/ui/text/SearchBar'

// Rows left over from earlier cases would make `getByTestId('row')` find several and throw.
afterEach(cleanup)

// A given `height` outweighs both the size and the style, but 0 counts as not given and leaves the
// 62 of `large`.
test.each([
  [{}, 48],
  [{ size: 'large' }, 62],
  [{ size: 'large', height: 0 }, 62],
  [{ size: 'large', height: 57, style: { height: 80 } }, 57],
] as const)('a row with %o is %i high', (props, height) => {
  render(<ListItem {...props} testID="row" />)
  expect(getComputedStyle(screen.getByTestId('row')).height).toBe(`${height}px`)
})

test('a pressed row hands its action nothing, least of all the event', () => {
  const onPress = vi.fn()
  render(
    <ListItem onPress={onPress}>
      <Text>Row</Text>
    </ListItem>,
  )
  fireEvent.click(screen.getByText('Row'))
  // One call with an empty argument list; had the event been passed on, the inner list would hold
  // it.
  expect(onPress.mock.calls).toEqual([[]])
})

const Icon = ({ color }: { color?: string }) => <Text>{color}</Text>

test('the first icon that is there gives all icons of a button their colour', () => {
  render(
    <IconButton>
      {false}
      <Icon color="red" />
      <Icon color="blue" />
    </IconButton>,
  )
  // Each icon prints the colour it gets, so finding `red` twice shows that `false` was skipped and
  // that blue was replaced.
  expect(screen.getAllByText('red')).toHaveLength(2)
})

test('a title row keeps its title centred and has only buttons that do something', () => {
  render(
    <BottomSheetTopRow leftButtonText="Cancel" rightButtonText="Done" onRightButtonPress={vi.fn()}>
      <Text>Title</Text>
    </BottomSheetTopRow>,
  )
  // `Cancel` has a text but no handler, so it is left out altogether.
  expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual(['Done'])
  // The text stands twice, though by the check above only one of the two is in a button.
  expect(screen.getAllByText('Done')).toHaveLength(2)
  expect(screen.queryByText('Cancel')).toBeNull()
})

test('a toggle tells the new value when its switch is flipped; a disabled one tells nothing', () => {
  const onPress = vi.fn()
  const { rerender } = render(
    <SettingsToggle title="Sound" toggleValue={false} onPress={onPress} />,
  )
  fireEvent.click(screen.getByRole('switch'))
  fireEvent.click(screen.getByText('Sound'))
  // The switch passes the new value, but a press on the title calls the same handler without an
  // argument, so a handler has to cope with both.
  expect(onPress.mock.calls).toEqual([[true], []])

  rerender(<SettingsToggle title="Sound" toggleValue={false} onPress={onPress} disabled />)
  fireEvent.click(screen.getByRole('switch'))
  fireEvent.click(screen.getByText('Sound'))
  // Still the two calls from before: a disabled row adds none, neither by its switch nor by its
  // title.
  expect(onPress).toHaveBeenCalledTimes(2)
})

test('the mark of a choice follows the press, or the value that its owner holds', () => {
  const items = [
    { id: 'a', text: 'A' },
    { id: 'b', text: 'B' },
  ]
  const onChange = vi.fn()
  // Reads the choice from `aria-checked`, so the test sees what a screen reader is told.
  const chosen = () =>
    screen
      .getAllByRole('radio')
      .filter((radio) => radio.getAttribute('aria-checked') === 'true')
      .map((radio) => radio.textContent)
  const { rerender } = render(
    <RadioButtonGroup items={items} initialValue="a" onChange={onChange} />,
  )
  fireEvent.click(screen.getByText('B'))
  expect(chosen()).toEqual(['B'])
  // The group stays mounted with B marked by the press before. That A is marked in the end shows
  // that `currentValue` outweighs both this and the new press.
  rerender(<RadioButtonGroup items={items} currentValue="a" onChange={onChange} />)
  fireEvent.click(screen.getByText('B'))
  expect(chosen()).toEqual(['A'])
  // The press is reported either way, also when the mark doesn't follow it.
  expect(onChange.mock.calls).toEqual([['b'], ['b']])
})

/**
 * Holds the query as a screen would, since `SearchBar` gets both the text and its setter from
 * outside. With a fixed text the field could not be seen to empty.
 */
function Search({ onBlur }: { onBlur: () => void }) {
  const [query, setQuery] = useState('')
  return <SearchBar searchQuery={query} setSearchQuery={setQuery} onBlur={onBlur} />
}

test('a search field offers its buttons while it holds a text', () => {
  const onBlur = vi.fn()
  render(<Search onBlur={onBlur} />)
  const field = screen.getByPlaceholderText('Search') as HTMLInputElement
  expect(screen.queryByText('Cancel')).toBeNull()

  fireEvent.change(field, { target: { value: 'tea' } })
  fireEvent.click(screen.getByLabelText('Clear'))
  // `Clear` empties the field without calling `onBlur`, whereas `Cancel` below does both.
  expect([field.value, onBlur.mock.calls.length]).toEqual(['', 0])

  fireEvent.change(field, { target: { value: 'tea' } })
  fireEvent.click(screen.getByText('Cancel'))
  expect([field.value, onBlur.mock.calls.length]).toEqual(['', 1])
})
