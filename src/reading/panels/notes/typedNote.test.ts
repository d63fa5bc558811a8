// @vitest-environment happy-dom
import { setTimeout } from 'node:timers/promises'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { partingNote } from '#/platform/partingNote'
import {
  followStoredNote,
  getUnsavedNote,
  markAsSent,
  typeInto,
} from '#/reading/panels/notes/noteDraft'
import { keepTypedNote, useTypedNote } from '#/reading/panels/notes/typedNote'
import { globalState } from '#/store/state/globalState'

/**
 * In the shape that `getUnsavedNote` gives: typed into the empty note of 'doc'.
 */
const ask = { ownerId: 'doc', text: 'Which maps?', knownText: '' }

/**
 * Calling it again with another id is a change of account.
 */
function openLibraryOf(profile_id: string): void {
  const { client } = globalState.getState()
  globalState.setState({
    persistentStateLoaded: true,
    client: { ...client, profile: { profile_id } },
  })
}

test('a note that the last run had no time for waits for the document that it was written on', async () => {
  const library = await startTestLibrary()
  // Written past `keepTypedNote`, so this run doesn't know it as its own and takes it for one left
  // by an earlier run.
  partingNote('typedNote').write(JSON.stringify(ask))
  renderHook(useTypedNote)
  openLibraryOf('ada')
  // The arrival of another document must not set off the save; only the owner of the note does.
  await library.addDocuments({ id: 'other' })
  await library.addDocuments({ id: 'doc' })
  await waitFor(async () =>
    expect(await library.getDocument('doc')).toMatchObject({ notes: 'Which maps?' }),
  )
})

test('a note waits for the account that it was typed in, whatever another one does meanwhile', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  const readNote = async () => (await library.getDocument('doc'))?.notes
  openLibraryOf('ada')
  keepTypedNote(ask)
  openLibraryOf('noor')
  renderHook(useTypedNote)
  // Nothing happens that could be waited for, so the test gives a wrong save some time to show up.
  await setTimeout(100)
  expect(await readNote()).toBeUndefined()
  // These two calls must leave the note of 'ada' alone. They also make null the last thing kept by
  // this run; otherwise her note would still count as this run's own and be left to its field.
  keepTypedNote({ ...ask, text: 'Mine' })
  keepTypedNote(null)
  openLibraryOf('ada')
  await waitFor(async () => expect(await readNote()).toBe('Which maps?'))
})

test('what is being typed while the profile arrives is left to its field', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  renderHook(useTypedNote)
  // Kept by this run, so `useTypedNote` finds it equal to `lastKept` and sends nothing when the
  // account opens.
  keepTypedNote(ask)
  openLibraryOf('ada')
  await setTimeout(100)
  expect(library.sentEvents).toEqual([])
})

// The cases are what the record may hold when the app starts again: the text from before the save,
// the saved one, or the saved one below an answer.
test.each([
  ['never arrived', 'Go by car'],
  ['arrived', 'Go by train'],
  ['arrived below an answer', 'Which train?\n\nGo by train'],
])('letters typed during a save that %s go on from its text', async (_, notes) => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', notes })
  const field = followStoredNote({ ownerId: null, text: '' }, { ownerId: 'doc', text: 'Go by car' })
  const sent = markAsSent(typeInto(field, 'Go by train'))
  // The kept note has the text 'Go by trains', the known text 'Go by train' and the earlier text
  // 'Go by car'. `saveTypedNote` first redoes the step from car to train, which changes nothing if
  // that save has arrived, and then the step to trains.
  partingNote('typedNote').write(JSON.stringify(getUnsavedNote(typeInto(sent, 'Go by trains'))))
  renderHook(useTypedNote)
  openLibraryOf('tom')
  // The pattern stops at the end of its line, so an answer above has to come through unchanged.
  await waitFor(async () =>
    expect(await library.getDocument('doc')).toMatchObject({
      notes: notes.replace(/Go by .*/, 'Go by trains'),
    }),
  )
})
