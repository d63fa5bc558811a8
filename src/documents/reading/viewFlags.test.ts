/*
 * Takes one sender's subscription from its end to its undo, in a library that holds eight mails.
 * The job for the server, the toasts and the ids left in the database are read after each step.
 * The deletion and the renewed subscription run unawaited behind the calls, which is why their
 * toasts are waited for.
 */
import { expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import {
  removeDocsFromTheSameEmailAddress,
  toggleEmailSubscription,
} from '#/documents/reading/viewFlags'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { globalState } from '#/store/state/globalState'

const mail = (
  id: string,
  email: Record<string, string>,
  triage_status: Document['triage_status'] = 'feed',
) => ({ id, category: 'email' as const, triage_status, source_specific_data: { email } })

test("leaving a sender takes their mails out of the feed and nobody else's, until it is undone", async () => {
  const library = await startTestLibrary()
  // The first three match the sender: by author, or by sending address where the author is absent
  // or empty. The other five each miss one condition: another author, not in the feed, no address
  // at all, or a note.
  await library.addDocuments(
    mail('by author', { author_email: 'ada@ombrel.example' }),
    mail('by sender', { from_email: 'ada@ombrel.example' }),
    mail('by sender, author empty', { author_email: '', from_email: 'ada@ombrel.example' }),
    mail('sent for somebody else', {
      author_email: 'ben@ombrel.example',
      from_email: 'ada@ombrel.example',
    }),
    mail('in the library', { author_email: 'ada@ombrel.example' }, 'later'),
    mail('by somebody else', { author_email: 'ben@ombrel.example' }),
    mail('by nobody', { author_email: '' }),
    { ...mail('noted', { author_email: 'ada@ombrel.example' }), notes: 'To keep' },
  )
  const getIds = async () => (await database.collections.documents.findIds({ selector: {} })).sort()

  // `true` is the state before the change, so the toast speaks of unsubscribing and the job
  // carries `subscribed: true`.
  await toggleEmailSubscription('ada@ombrel.example', true, { userInteraction: 'tap' })
  expect(library.toasts).toEqual(['Unsubscribed from ada@ombrel.example'])
  expect(Object.values(globalState.getState().persistent.jobs!)).toMatchObject([
    { arguments: { from_email: 'ada@ombrel.example', subscribed: true } },
  ])
  // What the button offers next hangs on the server's answer.
  await vi.waitFor(() => expect(library.backgroundCalls[0]?.[0]).toBe('pollLatestState'))

  // An empty address has to return early, since it would otherwise match 'by nobody', whose author
  // is empty too. The unknown sender gets as far as the count, which is 0, and adds no toast
  // either.
  await removeDocsFromTheSameEmailAddress('')
  await removeDocsFromTheSameEmailAddress('cat@ombrel.example')
  expect(library.toasts).toHaveLength(1)
  await removeDocsFromTheSameEmailAddress('ada@ombrel.example')
  await vi.waitFor(() => expect(library.toasts.at(-1)).toBe('3 Documents deleted'))
  expect(await getIds()).toEqual([
    'by nobody',
    'by somebody else',
    'in the library',
    'noted',
    'sent for somebody else',
  ])
  // Undoing emits the correlation id of the deletion, and the listener waiting for it subscribes
  // again. So 8 - 3 = 5 mails become 8, and the last job carries `subscribed: false`.
  await library.pressToastButton()
  expect(await getIds()).toHaveLength(8)
  await vi.waitFor(() => expect(library.toasts.at(-1)).toBe('Subscribed to ada@ombrel.example'))
  expect(Object.values(globalState.getState().persistent.jobs!).at(-1)).toMatchObject({
    arguments: { from_email: 'ada@ombrel.example', subscribed: false },
  })
})
