/*
 * Checks that merging two devices' edits of one note keeps the words of both and that merging
 * again changes nothing. Each row gives the common text, this device's edit, the other device's
 * edit and the expected result.
 */
import { expect, test } from 'vitest'
import { joinTexts } from '#/foundations/documents/noteTexts'

// In the first row `Rain.` is shared and stays once on top; `Tablet` from the current text
// follows, then the separator and `Phone` from `after`.
test.each([
  ['in new lines', 'Rain.', 'Rain.\n\nPhone', 'Rain.\nTablet', 'Rain.\nTablet\n\n---\n\nPhone'],
  [
    'once more',
    'Rain.\nTablet\n\n---\n\nPhone',
    'Rain.\nTablet\n\n---\n\nPhone\n2',
    'Rain.\nTablet\n\n---\n\nPhone\n1',
    'Rain.\nTablet\n\n---\n\nPhone\n1\n\n---\n\n2',
  ],
  [
    'in the same line',
    'Rain.\nWind',
    'Rain.\nWind, phone',
    'Rain.\nWind, tablet',
    'Rain.\nWind, tablet\n\n---\n\nWind, phone',
  ],
  [
    'below a line',
    'Rain.',
    'Rain.\n\n---\n\nPhone',
    'Rain.\nTablet',
    'Rain.\nTablet\n\n---\n\nPhone',
  ],
  [
    'with a note below',
    'Rain.\nWind.',
    'Rain.\nWind.\nPhone',
    'Rain.\nWind.\n\n---\n\nTablet',
    'Tablet\n\n---\n\nRain.\nWind.\nPhone',
  ],
  [
    'where another has deleted lines',
    'Rain.\nWind.',
    'Rain.\nWind.\nPhone',
    'Rain.',
    'Rain.\nWind.\nPhone',
  ],
  ['by deleting lines', 'Rain.\nWind.', 'Rain.', 'Rain.\nWind.\nTablet', 'Rain.\nWind.\nTablet'],
])(
  'a note that two devices have gone on with %s holds all words, and is joined once',
  (_, before, after, current, joined) => {
    expect(joinTexts({ before, after, current })).toBe(joined)
    expect(joinTexts({ before, after, current: joined })).toBe(joined)
    // A further edit made from the same old text is merged into the joined note, and repeating
    // that merge must not add `Third` twice.
    const third = joinTexts({ before, after: `${before}\nThird`, current: joined })
    expect(joinTexts({ before, after: `${before}\nThird`, current: third })).toBe(third)
  },
)
