/*
 * The Shortlist can be a tag or a location of its own, and a client can switch between the two.
 * These tests switch on one device while another still works with the old form, or end the app
 * halfway, and check that documents, settings and the view come out in the form that was chosen
 * last. A device first switches to the starting form and syncs, so that both know it before the
 * conflict begins.
 */
import { describe, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeDevice, type TestClient } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  email,
  makeDocument,
  server,
  setUpDevices,
  signIn,
  syncInTurn,
} from '#/syncing/testDevices.node'

setUpDevices()

/**
 * The change is carried out, not merely tried: it sets the list of locations and moves the
 * documents that this affects.
 */
const switchTo = (client: TestClient, newDocumentLocations: string[]) =>
  client.runDocumentLocationsUpdateActions({
    isDryRun: false,
    newDocumentLocations: newDocumentLocations as never,
    options: { userInteraction: 'tap' },
  })

const shortlist = { name: 'shortlist', created: 1_700_000_000_000 }
/**
 * The field named on is what a document looks like while it is on the Shortlist in this form: here
 * a tag beside the location later.
 */
const asTag = {
  locations: ['feed', 'later', 'archive'],
  on: { triage_status: 'later', tags: { shortlist } },
}
/**
 * In this form the location itself says it, and the document has no tag.
 */
const asLocation = {
  locations: ['feed', 'later', 'shortlist', 'archive'],
  on: { triage_status: 'shortlist', tags: {} },
}
const archived = { triage_status: 'archive', tags: {} }

describe.each(['phone', 'tablet'])('when the %s syncs first', (first) => {
  const off = { triage_status: 'later', tags: {} }
  // A row gives the form before and after, the document as both know it, what the tablet makes of
  // it in the old form, and what both must end with in the new one. In the fourth row the tablet
  // adds the tag, and the result is the location shortlist without a tag.
  test.each([
    ['taken off the Shortlist', 'tag', asTag, asLocation, asTag.on, off, off],
    ['taken off the Shortlist', 'location', asLocation, asTag, asLocation.on, off, off],
    ['archived', 'location', asLocation, asTag, asLocation.on, archived, archived],
    ['put on the Shortlist', 'tag', asTag, asLocation, off, asTag.on, asLocation.on],
    ['put on the Shortlist', 'location', asLocation, asTag, off, asLocation.on, asTag.on],
  ])(
    'a document that is %s as a %s while another client switches that',
    async (_, _form, before, after, known, changes, expected) => {
      const [phone, tablet] = [await signIn(), await signIn()]
      await switchTo(phone, before.locations)
      await add(phone, { ...makeDocument('read'), ...known } as Document)
      await syncInTurn(phone, tablet)

      await switchTo(phone, after.locations)
      await edit(tablet, 'read', changes as Partial<Document>)
      await (first === 'phone' ? syncInTurn(phone, tablet) : syncInTurn(tablet, phone))
      for (const { documents } of [phone, tablet]) {
        // Only the names of the tags are compared, not their creation times.
        const { triage_status, tags } = (await documents.findOne('read'))!
        expect([triage_status, Object.keys(tags!)]).toEqual([
          expected.triage_status,
          Object.keys(expected.tags),
        ])
      }
    },
  )
})

// The other document shows that the switch itself still goes through: it leaves the location
// shortlist for later, while the archived one is not pulled back.
test('a document that is archived while a switch is on its way stays archived', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  await switchTo(phone, asLocation.locations)
  for (const id of ['read', 'other']) {
    await add(phone, { ...makeDocument(id), ...asLocation.on } as Document)
  }
  await syncInTurn(phone, tablet)

  await switchTo(phone, asTag.locations)
  await edit(tablet, 'read', archived as Partial<Document>)
  // The tablet sends the archiving just after the phone has pulled, so the phone sends its switch
  // without having heard of it.
  afterNextPull(phone, () => tablet.syncer.pushAllQueuedUpdates(10_000))
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('read')).toMatchObject(archived)
    expect(await documents.findOne('other')).toMatchObject({ triage_status: 'later' })
  }
})

// The tablet switches to the location first and the phone to the tag after it. The later choice
// has to win although it is synced last, and the view has to ask by tag, as it did at the start.
test('the view of the Shortlist asks for what there is after two switches at once', async () => {
  const query = 'tag:shortlist AND (in:inbox OR in:later)'
  const filteredViews = { shortlist: { id: 'shortlist', name: 'Shortlist', query } }
  server.controls.changeState(email, { filteredViews })
  const [phone, tablet] = [await signIn(), await signIn()]
  await switchTo(phone, ['feed', 'new', 'later', 'archive'])
  await syncInTurn(phone, tablet)

  await switchTo(tablet, asLocation.locations)
  await switchTo(phone, asTag.locations)
  await syncInTurn(tablet, phone)
  for (const { persistent } of [phone, tablet]) {
    expect(persistent.settings.documentLocations).toEqual(asTag.locations)
    expect(persistent.filteredViews).toMatchObject(filteredViews)
  }
})

test.each([
  [
    'the Inbox is gone',
    ['feed', 'new', 'later', 'archive'],
    { triage_status: 'new' },
    asTag,
    'later',
  ],
  ['the Shortlist is a location', asTag.locations, asTag.on, asLocation, 'shortlist'],
])(
  'documents follow at the next start when the app ended before they were moved, and %s',
  async (_, before, known, after, expected) => {
    const device = makeDevice()
    const phone = await signIn(device)
    await switchTo(phone, before)
    await add(phone, { ...makeDocument('read'), ...known } as Document)
    // Moving the documents fails, which stands for an app that ends at that point, and the switch
    // rejects with the same error.
    vi.spyOn(phone.documents, 'findAndIncrementalModify').mockRejectedValue(new Error('Ended'))
    await expect(switchTo(phone, after.locations)).rejects.toThrow('Ended')
    await phone.close()

    // The same device is used again, so the new client starts from what the closed one had stored.
    const restarted = await signIn(device)
    // Nothing here asks for the move, so the test polls until the start has made it. In the first
    // row new is no longer among the locations, and the document goes to later.
    await expect
      .poll(() => restarted.documents.findOne('read'))
      .toMatchObject({ triage_status: expected })
  },
)
