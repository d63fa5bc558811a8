/*
 * Renders the default export template with the server's renderer, to check its line breaks.
 */
import { expect, test } from 'vitest'
import { DEFAULT_EXPORT_TEMPLATE } from '#/documents/highlights/exportHighlights'
import { renderTemplate } from '../../../server/export/renderTemplate'

test('an export keeps highlights, their notes and their tags apart', async () => {
  // Between them they leave out a note and tags, so each optional line is also seen absent.
  const highlights = [
    { content: 'One', note: 'Really?', tags: ['maps', 'work'] },
    { content: 'Two', note: 'Yes', tags: [] },
    { content: 'Three', tags: [] },
  ]
  expect(await renderTemplate(DEFAULT_EXPORT_TEMPLATE, { highlights })).toContain(
    '\nOne\nNote: Really?\nTags: maps work \n\nTwo\nNote: Yes\n\nThree\n',
  )
})
