/*
 * Runs setOriginalEmailView against a test library with two mails from one sender, one from
 * another and one without a sender. It checks which mails end up in the original view and which
 * job is queued for the sender.
 */
import { expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { setOriginalEmailView } from '#/reading/panels/actions/emailView'
import { globalState } from '#/store/state/globalState'

const mail = (id: string, address: string) => ({
  id,
  category: 'email' as const,
  source_specific_data: { email: { from_email: address } } as Document['source_specific_data'],
})

test("the view chosen for an e-mail is that of all its sender's, the next ones too", async () => {
  const library = await startTestLibrary()
  const opened = mail('opened', 'ada@ombrel.example')
  const ids = ['opened', 'older', 'by somebody else', 'by nobody']
  await library.addDocuments(
    opened,
    mail('older', 'ada@ombrel.example'),
    mail('by somebody else', 'ben@ombrel.example'),
    mail('by nobody', ''),
  )
  // Reads the flags in the order of `ids`; a flag that is not set counts as false.
  const areOriginal = () =>
    Promise.all(
      ids.map(async (id) =>
        Boolean((await library.getDocument(id))!.source_specific_data?.email?.originalEmailView),
      ),
    )

  await setOriginalEmailView(opened, true)
  // The older mail may change only after the call has resolved, hence the waiting.
  await vi.waitFor(async () => expect(await areOriginal()).toEqual([true, true, false, false]))
  await setOriginalEmailView(mail('by nobody', ''), true)
  expect(await areOriginal()).toEqual([true, true, false, true])
  // The array must match in length too, so the mail without a sender has queued no second job.
  expect(Object.values(globalState.getState().persistent.jobs!)).toMatchObject([
    {
      type: 'toggle-original-email-view-status',
      arguments: { authorEmailAddress: 'ada@ombrel.example', originalEmailViewStatus: true },
    },
  ])
})
