// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { followPlace, TextInputFromEnd } from '#/ui/text/TextInputFromEnd'

/** The bar is the cursor. */
test.each([
  ['Buy| one.', 'Answer\n\nBuy| one.'],
  ['|A.', 'An answer.\n\n|A.'],
  ['Buy one.|', 'Buy one.|\n\nAnd two.'],
  ['Buy| one.', 'Buy| one.\n\nAnd two.'],
  ['Helo you|', 'Hello you|'],
  ['Buy o|ne.', 'Buy |two.'],
  ['Gone|', '|'],
])('in %j the cursor moves as in %j', (before, after) => {
  // Only the bar goes, and nothing before it does, so its index in the marked text is the cursor's
  // place in the bare one: '|A.' gives 0.
  const [text, changed] = [before, after].map((it) => it.replace('|', '')) as [string, string]
  expect(followPlace(before.indexOf('|'), text, changed)).toBe(after.indexOf('|'))
})

test('a selection that nothing has reported moves with its text, each time', () => {
  const { rerender } = render(<TextInputFromEnd multiline value="Keep this word." />)
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  // Characters 5 to 9 are 'this'. The first new text moves them to 10 and 14, the second leaves
  // them there since only the end grows, and the third moves them to 13 and 17.
  field.setSelectionRange(5, 9)
  for (const value of [
    'Now: Keep this word.',
    'Now: Keep this word. More.',
    'A. Now: Keep this word. More.',
  ]) {
    rerender(<TextInputFromEnd multiline value={value} />)
    expect(value.slice(field.selectionStart, field.selectionEnd)).toBe('this')
  }
})
