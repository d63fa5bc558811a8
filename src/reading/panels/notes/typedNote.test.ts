// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { keepTypedNote, useTypedNote } from '#/reading/panels/notes/typedNote'
import { globalState } from '#/store/state/globalState'

test('a note that the last run had no time for waits for the document that it was written on', async () => {
  const library = await startTestLibrary()
  keepTypedNote({ ownerId: 'doc', text: 'Which maps?', knownText: '' })
  renderHook(useTypedNote)
  globalState.setState({ persistentStateLoaded: true })
  await library.addDocuments({ id: 'other' })
  await library.addDocuments({ id: 'doc' })
  await waitFor(async () =>
    expect(await library.getDocument('doc')).toMatchObject({ notes: 'Which maps?' }),
  )
})
