import { expect, test } from 'vitest'
import { joinVersions } from '#/foundations/text/joinVersions'

test.each([
  [['Rain.\nWind.\n\nHome', 'Rain.\nWind.\n\nTrain'], 'Rain.\nWind.\n\nHome\n\n---\n\nTrain'],
  [['Home', 'Train'], 'Home\n\n---\n\nTrain'],
  [['Rain.', 'Rain.\nHome', 'Rain.'], 'Rain.\nHome'],
  [['', 'Rain.'], 'Rain.'],
])(
  'of the notes %j no line is missing, and none that they began with is doubled',
  (notes, text) => {
    expect(joinVersions(notes)).toBe(text)
  },
)
