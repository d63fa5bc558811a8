/*
 * Checks how a note draft merges typing, its own saves and changes made elsewhere, without a
 * component or a database. `openField` keeps one draft and passes it through the pure functions of
 * `noteDraft`. In the tests `show` plays the record as it is read, `type` the user and `save` a
 * save that starts but has not arrived. The order of these calls is what each test is about.
 */
import { expect, test } from 'vitest'
import {
  followStoredNote,
  getUnsavedNote,
  markAsSent,
  type NoteDraft,
  typeInto,
} from '#/reading/panels/notes/noteDraft'

/** A field driven as the sheet does it, with the saves that it asks for. */
function openField() {
  let draft: NoteDraft = { ownerId: null, text: '' }
  const saves: [ownerId: string, text: string][] = []
  // The text is marked as sent at once. Whether and when it arrives is up to the next `show`.
  const save = () => {
    const note = getUnsavedNote(draft)
    if (note) {
      saves.push([note.ownerId, note.text])
      draft = markAsSent(draft)
    }
  }
  return {
    saves,
    save,
    // Without a text the note has not been read yet. The save has to come before
    // `followStoredNote`, which starts a new draft for a new owner and drops the typed text.
    show(ownerId: string | null, text?: string, options?: { isWriting: boolean }) {
      if (ownerId !== draft.ownerId) {
        save()
      }
      draft = followStoredNote(draft, { ownerId, text }, options)
    },
    type(text: string) {
      draft = typeInto(draft, text)
    },
    get text() {
      return draft.text
    },
  }
}

test('a text is saved to the record that it was typed for', () => {
  const field = openField()
  field.show('a', '')
  field.type('for a')
  field.show('b', '')
  expect(field.text).toBe('')
  field.type('for b')
  field.show(null)
  expect(field.saves).toEqual([
    ['a', 'for a'],
    ['b', 'for b'],
  ])
})

// Nothing is known of the note of `a`, so its empty text is compared with itself and gives nothing
// to save.
test('a note that nobody changed is not written, read or not', () => {
  const field = openField()
  field.show('a')
  field.show('b', 'note of b')
  field.show(null)
  expect(field.saves).toEqual([])
})

test('what is typed outlives changes of the record; an untouched field follows them', () => {
  const field = openField()
  field.show('a', 'old')
  field.show('a', 'from another device')
  expect(field.text).toBe('from another device')
  field.type('mine')
  field.show('a', 'from another device again')
  field.show(null)
  expect(field.saves).toEqual([['a', 'from another device again\n\n---\n\nmine']])
})

// 'Helo' has been saved and seen to arrive before the other device writes, so it is the base of
// the merge. In the third case it is taken out of the stored text, which leaves 'Theirs' above
// 'Helo you' instead of 'Helo' twice.
test.each([
  ['corrects it', 'Helo', 'Hello', 'Hello', []],
  ['deletes it', 'Helo', '', '', []],
  [
    'adds its own during the typing',
    'Helo you',
    'Helo\n\n---\n\nTheirs',
    'Theirs\n\n---\n\nHelo you',
    ['Theirs\n\n---\n\nHelo you'],
  ],
])(
  'an open field brings no old text back when another device %s',
  (_, typedText, storedText, shownText, savedTexts) => {
    const field = openField()
    field.show('a', '')
    field.type('Helo')
    field.save()
    field.show('a', 'Helo')
    field.type(typedText)
    field.show('a', storedText)
    expect(field.text).toBe(shownText)
    field.show(null)
    // The first save is the 'Helo' that each case starts with.
    expect(field.saves.slice(1).map(([, text]) => text)).toEqual(savedTexts)
  },
)

// The first 'teh' settles the save and becomes the known text. The second equals it, so it is no
// news and 'the' stays.
test('typing on during a save is not taken for a quarrel with another device', () => {
  const field = openField()
  field.show('a', 'old')
  field.type('teh')
  field.save()
  field.type('the')
  field.show('a', 'teh')
  field.show('a', 'teh')
  expect(field.text).toBe('the')
})

test('the field keeps its text while a save replaces the note', () => {
  const field = openField()
  field.show('a', 'old')
  field.type('new')
  field.save()
  // The old note is gone, the new one not yet there.
  field.show('a', '')
  expect(field.text).toBe('new')
  field.show('a', 'new')
  field.save()
  expect(field.saves).toEqual([['a', 'new']])
  field.show('a', 'new, and changed elsewhere')
  expect(field.text).toBe('new, and changed elsewhere')
})

// Blank and empty count as the same note. An emptied note is confirmed by the empty record; two
// blanks over an empty note are not even marked as sent, as the record already holds their equal.
test.each([
  ['is emptied', 'old', ''],
  ['gets blanks only', '', '  '],
])('a note that %s can be stored as none', (_, storedText, typedText) => {
  const field = openField()
  field.show('a', storedText)
  field.type(typedText)
  field.save()
  field.show('a', '')
  field.show('a', 'written elsewhere')
  expect(field.saves).toEqual([['a', typedText]])
})

// Only the part after 'old' was typed, so the merge puts the answer on top of the longer text.
test('an answer that lands above the note while it is typed in doubles nothing', () => {
  const field = openField()
  field.show('a', 'old')
  field.type('old and more')
  field.show('a', 'answer\n\nold')
  expect(field.text).toBe('answer\n\nold and more')
})

// The record never shows the sent text alone. Finding it below other text proves that the save has
// arrived; 'mine ' then becomes the known text, and 'mine and more' is merged against it.
test('an answer that lands above a save still under way shows in the field', () => {
  const field = openField()
  field.show('a', '')
  field.type('mine ')
  field.save()
  field.type('mine and more')
  field.show('a', 'answer\n\nmine')
  expect(field.text).toBe('answer\n\nmine and more')
})

// During writing, a merge that would alter the field is put off, and the draft keeps its older
// known text. The same news is therefore still news for the last `show`, which comes without the
// flag and lets it in.
test.each([
  ['an answer', 'answer\n\nold', 'answer\n\nmine', 'answer\n\nmine and more'],
  ['another device', 'theirs', 'theirs\n\n---\n\nmine', 'theirs\n\n---\n\nmine and more'],
])(
  'what %s writes meanwhile comes into the field once its writer rests',
  (_, news, saved, text) => {
    const isWriting = { isWriting: true }
    const field = openField()
    field.show('a', 'old')
    field.type('mine')
    field.show('a', news, isWriting)
    expect(field.text).toBe('mine')
    field.save()
    field.show('a', saved, isWriting)
    field.type('mine and more')
    field.show('a', saved, isWriting)
    expect(field.text).toBe('mine and more')
    field.show('a', saved)
    expect(field.text).toBe(text)
  },
)
