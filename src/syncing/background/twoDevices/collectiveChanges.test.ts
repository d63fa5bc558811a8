/*
 * Lets two simulated devices work against one test server and checks what remains when one of them
 * changes a whole list, or leaves a feed, while the other has changed single documents of it. A
 * setup first shares the documents; then each device changes its own state without hearing of the
 * other, and the order of the syncs decides whose change arrives first. Where the expectations
 * loop over both devices, the two must also end up alike. An undo works on the event that
 * `lastEvent()` gives right after the action, so that event is taken before anything else happens
 * on the device.
 */
import { describe, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { FEED_ADDED_EVENT_NAME, recoverDocumentEventName } from '#/syncing/steeringEvents'
import type { TestClient } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  makeDocument,
  markText,
  PUSH,
  remove,
  removeHighlight,
  server,
  setUpDevices,
  shareDocuments,
  shareThreeHighlights,
  signIn,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

/**
 * The same id is the key in `rssFeeds`, the `rss_feed` of the posts and the argument of
 * `removeFeeds`. The posts belong to the feed only as long as these three agree.
 */
const FEED = '01hzzzzzzzzzzzzzzzzzzzfeed'

/** Two devices that both show the posts "saved" and "left" in the Feed. */
async function shareFeed() {
  // The two awaits in the array run one after the other, so the phone has signed in before the
  // tablet starts.
  const [phone, tablet] = [await signIn(), await signIn()]
  await phone.updateState(
    ({ persistent }) => {
      // The spread keeps the feeds that the state has already; just this one key is added.
      persistent.rssFeeds = { ...persistent.rssFeeds, [FEED]: { name: 'A', url: 'https://a' } }
    },
    { eventName: FEED_ADDED_EVENT_NAME, userInteraction: 'tap' },
  )
  // Both posts start out alike, in the Feed and tied to it by `rss_feed`. Their ids promise
  // nothing: a test has to save "saved" itself, and some tests leave it untouched or annotate
  // "left" instead.
  for (const id of ['saved', 'left']) {
    await add(phone, {
      ...makeDocument(id),
      triage_status: 'feed',
      source_specific_data: { rss_feed: FEED },
    } as Document)
  }
  // From here on both devices know the feed and its posts, so what a test does next is news to the
  // other device until the next sync.
  await syncInTurn(phone, tablet)
  return { phone, tablet }
}

/**
 * Leaves a chain of three documents: the post lists the highlight "passage", and the note
 * "a-thought" hangs on that highlight. A post that is kept has to keep the whole chain, not just
 * itself.
 */
async function saveAndAnnotate(client: TestClient) {
  await add(client, markText('saved', 'passage'))
  await edit(client, 'saved', { children: ['passage'], notes: 'To keep' })
  // `saved_from_feed_at` is set in the same edit as the new status. A plain move, as in the test
  // where an unsubscription is undone, changes the status and its time but leaves this field out.
  await edit(client, 'saved', {
    triage_status: 'later',
    last_status_update: Date.now(),
    saved_from_feed_at: Date.now(),
  } as Partial<Document>)
  await writeNote(client, 'passage', 'a-thought')
}

/**
 * With 0 the `&&` stops at `false` and no fault is ordered, so the cases "whole" and "in parts"
 * can share one test body. With 2, pushes are answered twice with status 413, which means that the
 * request is too large.
 */
const refuseAsTooLarge = (times: number) =>
  times > 0 && server.controls.orderFault({ ...PUSH, status: 413, times })

/**
 * Hands on the promise, so that callers can await it, and takes just a client, so that it also
 * fits into a table of cases as the action of a device.
 */
const unsubscribe = (client: TestClient) => client.removeFeeds([FEED], { userInteraction: 'tap' })

async function expectOnlySavedPost(...clients: TestClient[]) {
  for (const { documents } of clients) {
    // `toMatchObject` compares just the fields named here, so the times that `saveAndAnnotate`
    // sets need not be known.
    expect(await documents.findOne('saved')).toMatchObject({
      children: ['passage'],
      notes: 'To keep',
      shows_in_feed: false,
      triage_status: 'later',
    })
    expect(await documents.findByIds(['passage', 'a-thought'])).toHaveLength(2)
    // Nobody did anything to "left", so it has to go with the feed. Without this check, an
    // unsubscription that keeps all posts would pass.
    expect(await documents.findOne('left')).toBeNull()
  }
}

describe('a post that was saved and noted stays when another device unsubscribes from its feed', () => {
  // Each row is another way to sync the same two changes. The callback receives the tablet first,
  // so the second row merely swaps the two: there the phone, with its unsubscription, goes ahead
  // of the annotations.
  test.each([
    ['before that', syncInTurn],
    ['after that', (tablet: TestClient, phone: TestClient) => syncInTurn(phone, tablet)],
    [
      'while the deletion is on its way',
      async (tablet: TestClient, phone: TestClient) => {
        // The phone gets a single round for itself. The tablet's rounds then hang on the phone's
        // next pull, so the annotations reach the server after the phone has looked there and
        // before it is done.
        await phone.sync(1)
        afterNextPull(phone, () => tablet.sync(7))
        await syncInTurn(phone, tablet)
      },
    ],
    [
      'while the deletion gets in between',
      async (tablet: TestClient, phone: TestClient) => {
        // The mirror image of the case above: the unsubscription arrives just after the tablet has
        // pulled, so what the tablet knows when it goes on to send its annotations does not
        // include it.
        afterNextPull(tablet, () => phone.sync(7))
        await syncInTurn(tablet, phone)
      },
    ],
  ])('and is sent %s', async (_, syncAll) => {
    // Both changes are made before either device syncs again. Neither device can take the other's
    // change into account at the time of its own, and `syncAll` alone decides what meets what.
    const { phone, tablet } = await shareFeed()
    await saveAndAnnotate(tablet)
    await unsubscribe(phone)
    await syncAll(tablet, phone)
    await expectOnlySavedPost(phone, tablet)
  })
})

test('an unsubscription keeps only what was annotated, and its undo leaves another device its changes', async () => {
  const { phone, tablet } = await shareFeed()
  const tags = { recipes: { name: 'recipes', created: Date.now() } }
  // Copies of "left" with ids of their own, so they belong to the same feed. They differ in the
  // tag, which makes "untagged" an annotated post for the phone and "other" one that goes with the
  // feed.
  await add(phone, { ...(await phone.documents.findOne<Document>('left'))!, id: 'untagged', tags })
  await add(phone, { ...(await phone.documents.findOne<Document>('left'))!, id: 'other' })
  await syncInTurn(phone, tablet)
  // The tablet does three different things before the phone leaves the feed: it takes off the tag,
  // moves one post and deletes another by hand. The undo at the end must not reverse any of them.
  await edit(tablet, 'untagged', { tags: {} })
  await edit(tablet, 'saved', { triage_status: 'later', last_status_update: Date.now() })
  await remove(tablet, ['left'])
  await tablet.sync(2)
  await unsubscribe(phone)
  // Taken before the sync, since the undo further down needs exactly this event.
  const event = phone.lastEvent()!
  await phone.sync(4, { isPollDue: false })
  // The tag was there as far as the phone knew.
  expect(await phone.documents.findByIds(['untagged', 'other'])).toMatchObject([{ id: 'untagged' }])
  await phone.undo.undoDocumentAction(event, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents, persistent } of [phone, tablet]) {
    expect(persistent.rssFeeds).toHaveProperty(FEED)
    // The undo returns the posts that the unsubscription took, but it must not put "saved" back to
    // "feed", the status that the phone last knew before it left the feed.
    expect(await documents.findOne('saved')).toMatchObject({ triage_status: 'later' })
    expect(await documents.findByIds(['untagged', 'other'])).toHaveLength(2)
    // The tablet deleted this one by hand, so it is not the unsubscription that the undo would
    // have to reverse here.
    expect(await documents.findOne('left')).toBeNull()
  }
})

test('an unsubscription takes posts that its device has not heard of, and its undo brings them back', async () => {
  const { phone, tablet } = await shareFeed()
  // The copy is made from the phone's post but added on the tablet, and the phone does not sync
  // before it unsubscribes. Its event therefore cannot name "unheard".
  await add(tablet, { ...(await phone.documents.findOne<Document>('left'))!, id: 'unheard' })
  // Having been opened is no annotation: "left" is still expected to go with the feed.
  await edit(tablet, 'left', { firstOpenedAt: Date.now() })
  await tablet.sync(3)
  await unsubscribe(phone)
  const event = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  const ids = ['left', 'saved', 'unheard']
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(ids)).toEqual([])
  }
  await phone.undo.undoDocumentAction(event, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    // All three have to return, also "unheard", which the phone did not have when it made the
    // event that is undone here.
    expect(await documents.findByIds(ids)).toHaveLength(3)
  }
})

test('an annotated post that was deleted by hand is not brought back by an unsubscription', async () => {
  const { phone, tablet } = await shareFeed()
  // The tag is a reason for an unsubscription to keep a post. Without it the phone would just
  // delete "left" as well, and nothing could bring the post back against the tablet's deletion.
  await edit(phone, 'left', { tags: { recipes: { name: 'recipes', created: Date.now() } } })
  await syncInTurn(phone, tablet)
  await remove(tablet, ['left'])
  await tablet.sync(2)
  await unsubscribe(phone)
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('left')).toBeNull()
  }
})

test('annotated posts stay in the Archive when their feed is left without a connection', async () => {
  const { phone, tablet } = await shareFeed()
  // Each post gets its own highlight and note, with ids made from its own: "left" lists
  // "left-passage", and "left-thought" hangs on that.
  for (const id of ['saved', 'left']) {
    await add(phone, markText(id, `${id}-passage`))
    await edit(phone, id, { children: [`${id}-passage`] })
    await writeNote(phone, `${id}-passage`, `${id}-thought`)
  }
  await syncInTurn(phone, tablet)
  phone.goOffline()
  await unsubscribe(phone)
  const event = phone.lastEvent()!
  // Reaches the server while the phone is still offline, so the unsubscription arrives at a state
  // in which one of the posts has already been moved elsewhere.
  await edit(tablet, 'saved', { triage_status: 'later', last_status_update: Date.now() })
  await tablet.sync(2)
  phone.goOnline()
  await syncInTurn(phone, tablet)
  // Two posts with a highlight and a note each make the 6 documents that are counted below.
  const ofPosts = ['saved', 'left'].flatMap((id) => [id, `${id}-passage`, `${id}-thought`])
  // Called once after the unsubscription and once after its undo. The status is checked on "left"
  // alone, as the tablet has moved "saved"; of that one it matters here that it is still present
  // with its highlight and note.
  const expectLeftIn = async (triage_status: string) => {
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findByIds(ofPosts)).toHaveLength(6)
      expect(await documents.findOne('left')).toMatchObject({ triage_status })
    }
  }
  await expectLeftIn('archive')
  await phone.undo.undoDocumentAction(event, 'tap')
  await syncInTurn(phone, tablet)
  await expectLeftIn('feed')
})

test.each<[string, string, (client: TestClient) => unknown]>([
  [
    'highlight',
    'sent before',
    async (client) => {
      await add(client, markText('left', 'passage'))
      await edit(client, 'left', { children: ['passage'] })
    },
  ],
  [
    'highlight',
    'sent after that',
    async (client) => {
      await add(client, markText('left', 'passage'))
      await edit(client, 'left', { children: ['passage'] })
    },
  ],
  ['note', 'sent before', (client) => edit(client, 'left', { notes: 'To keep' })],
  ['note', 'sent after that', (client) => edit(client, 'left', { notes: 'To keep' })],
  [
    'tag',
    'sent after that',
    (client) => edit(client, 'left', { tags: { a: { name: 'a', created: Date.now() } } }),
  ],
])(
  'a post with a %s, of which the device that leaves its feed has not heard, goes to the Archive: %s',
  async (_, order, annotate) => {
    const { phone, tablet } = await shareFeed()
    await annotate(tablet)
    // Read from the tablet before anything is synced, so this is what has to survive. In the rows
    // with a highlight, `children` is the list with "passage"; `notes` and `tags` are compared
    // below only if they have a value.
    const { children, notes, tags } = (await tablet.documents.findOne('left'))!
    await unsubscribe(phone)
    const event = phone.lastEvent()!
    await (order === 'sent before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findOne('left')).toMatchObject({
        ...{ children, triage_status: 'archive', shows_in_feed: false },
        ...(notes && { notes }),
        ...(tags && { tags }),
      })
      expect(await documents.findByIds(children!)).toHaveLength(children!.length)
      // In spite of its id, nobody has saved or annotated this post in this test, so it goes with
      // the feed.
      expect(await documents.findOne('saved')).toBeNull()
    }
    await phone.undo.undoDocumentAction(event, 'tap')
    await syncInTurn(phone, tablet)
    for (const { documents } of [phone, tablet]) {
      // "left" and "saved" plus the highlights: with the one highlight "passage" that makes 2 + 1
      // = 3.
      expect(await documents.findByIds(['left', 'saved', ...children!])).toHaveLength(
        2 + children!.length,
      )
    }
  },
)

test('a post that was saved from the feed and then deleted stays deleted', async () => {
  const { phone, tablet } = await shareFeed()
  phone.goOffline()
  await saveAndAnnotate(phone)
  await remove(phone, ['saved', 'passage', 'a-thought'])
  // Empties the Trash before anything was sent, so the phone has to tell the server of the
  // deletions without having the documents themselves any more.
  await phone.documents.clearDeleted()
  phone.goOnline()
  await syncInTurn(phone, tablet)
  expect(await tablet.documents.findByIds(['saved', 'passage'])).toEqual([])
})

// The last column lists what is expected to be there in the end, in alphabetical order. A deletion
// by hand holds against the phone's saving of the whole list, while posts that went merely because
// of their feed come back once they are saved.
test.each<[string, (tablet: TestClient) => unknown, string[]]>([
  ['deleted by hand', (tablet) => remove(tablet, ['left']), ['saved']],
  ['deleted with its feed', unsubscribe, ['left', 'saved']],
])('all posts are saved at once, of which another device has %s', async (_, removeThere, kept) => {
  const { phone, tablet } = await shareFeed()
  await removeThere(tablet)
  await phone.documents.findByIdsAndIncrementalModify(
    ['left', 'saved'],
    (post) => ({ ...post, triage_status: 'later', saved_from_feed_at: Date.now() }) as Document,
    { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
  )
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    const posts = await documents.findByIds(['left', 'saved'])
    // Sorted, so that the comparison does not depend on the order in which the documents are
    // returned.
    expect(posts.map(({ id }) => id).sort()).toEqual(kept)
  }
})

test('a saved post that is deleted by hand stays deleted, though its feed was left meanwhile', async () => {
  const { phone, tablet } = await shareFeed()
  await saveAndAnnotate(tablet)
  await unsubscribe(phone)
  // The order matters: the unsubscription is sent first, then the tablet syncs its annotated post,
  // and only after that does the tablet delete it. The rescue of annotated posts must not take
  // this later deletion for a part of the unsubscription.
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await tablet.sync(3)
  await remove(tablet, ['saved', 'passage', 'a-thought'])
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(['saved', 'passage'])).toEqual([])
  }
})

test.each([
  ['whole', 0],
  ['in parts', 2],
])(
  'a document that another device has moved out of a list outlives the deletion of that list, sent %s',
  async (_, times) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await writeNote(phone, 'first', 'a-thought')
    await add(phone, makeDocument('unmoved'))
    // Gives the document a known status that both devices share, so that "archive" on the tablet
    // is a real move out of the list.
    await edit(phone, id, { triage_status: 'new' })
    await syncInTurn(phone, tablet)
    await edit(tablet, id, { triage_status: 'archive', last_status_update: Date.now() })
    // The tablet moves just the document itself, but its three highlights and the note on one of
    // them have to outlive the deletion with it: five ids in all. "unmoved" is the counterpart
    // that has to go.
    const known = [id, 'first', 'second', 'third', 'a-thought']
    await remove(phone, ['unmoved', ...known], 'delete-all-documents-above')
    await tablet.sync(3)
    refuseAsTooLarge(times)
    await phone.sync(16)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findByIds(known)).map((it) => it.id).sort()).toEqual(known.sort())
      expect(await documents.findOne('unmoved')).toBeNull()
    }
  },
)

test.each([
  ['whole', 0],
  ['in parts', 2],
])(
  'a document that another device has moved out of a list is not moved with that list, sent %s, unless by a switch',
  async (_, times) => {
    const [phone, tablet] = [await signIn(), await signIn()]
    const now = Date.now()
    for (const id of ['moved', 'unmoved', 'switched']) {
      // All three start with the same `last_status_update`, so the differences of 1 and 2 below
      // are the only ones in time.
      await add(phone, { ...makeDocument(id), last_status_update: now })
    }
    await syncInTurn(phone, tablet)
    // The phone's move has the later time, `now + 2` against `now + 1`. If the later time simply
    // won, "moved" would end up in the Archive.
    await edit(tablet, 'moved', { triage_status: 'later', last_status_update: now + 1 })
    // Here the status changes without `last_status_update`, which is how this test stands for a
    // switch. Such a change does not hold a document back, and the phone's move applies to it.
    await edit(tablet, 'switched', { triage_status: 'later' })
    await phone.documents.findByIdsAndIncrementalModify(
      ['moved', 'unmoved', 'switched'],
      (document) => ({ ...document, triage_status: 'archive', last_status_update: now + 2 }),
      { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
    )
    await tablet.sync(3)
    refuseAsTooLarge(times)
    await phone.sync(16)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findOne('moved')).toMatchObject({ triage_status: 'later' })
      expect(await documents.findOne('unmoved')).toMatchObject({ triage_status: 'archive' })
      expect(await documents.findOne('switched')).toMatchObject({ triage_status: 'archive' })
    }
  },
)

test('a tag on a highlight outlives its deletion by a device that has emptied the Trash since', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
  await removeHighlight(phone, 'first')
  // The phone no longer has a copy of the highlight, so the text and the new tag have to come back
  // to it from the server.
  await phone.documents.clearDeleted()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    // The `?.` and `?? {}` turn a missing highlight into an empty list, so a failure shows up as a
    // difference from `['late']` and not as an error while reading.
    expect(Object.keys((await documents.findOne('first'))?.tags ?? {})).toEqual(['late'])
  }
})

describe('undoing what was done to a whole list', () => {
  // Named after what the tablet does to them by hand: it files one, keeps one for later and
  // deletes one. "left" is touched by the phone alone and shows that the undo really takes
  // something back.
  const ids = ['filed', 'kept', 'deleted', 'left']
  // Changes all four documents in one call. `changes` is a function so that the time is read when
  // the action runs, which may be after a test has moved the clock.
  const change = ({ documents }: TestClient, eventName: string, changes: () => Partial<Document>) =>
    documents.findByIdsAndIncrementalModify(ids, (it) => ({ ...it, ...changes() }), {
      eventName,
      userInteraction: 'tap',
    })
  const actions = {
    moved: (client: TestClient) =>
      change(client, 'move-all-docs-to-new-status', () => ({
        triage_status: 'later',
        last_status_update: Date.now(),
      })),
    deleted: (client: TestClient) => remove(client, ids, 'delete-all-documents-in-list'),
    seen: (client: TestClient) =>
      change(client, 'mark-all-docs-as-seen', () => ({ firstOpenedAt: Date.now() })),
  }
  // How far the phone has come with its action when it is undone. The keys also serve as part of
  // the test titles.
  const moments = {
    'before it is sent': async () => {},
    'once it is sent': (client: TestClient) => client.sync(1, { isPollDue: false }),
    'once the other device is heard': (client: TestClient) => client.sync(7),
  }

  // Compares the whole set at once, as in `filed: ['archive', now]`, so a document that is missing
  // fails the test just as one that should not be there.
  async function expectList(clients: TestClient[], expected: object) {
    for (const { documents } of clients) {
      const present = await documents.findByIds<Document>(ids)
      expect(
        Object.fromEntries(present.map((it) => [it.id, [it.triage_status, it.firstOpenedAt]])),
      ).toEqual(expected)
    }
  }

  test.each([
    ['moved', 'before it is sent'],
    ['moved', 'once it is sent'],
    ['moved', 'once the other device is heard'],
    ['deleted', 'before it is sent'],
    ['deleted', 'once it is sent'],
    ['deleted', 'once the other device is heard'],
    ['seen', 'once it is sent'],
  ] as const)(
    'leaves alone what another device did by hand: all %s, undone %s',
    async (action, moment) => {
      const { phone, tablet } = await shareDocuments(ids)
      const now = Date.now()
      // Sets both times, because the actions overwrite different ones: a move changes
      // `last_status_update`, and marking as seen changes `firstOpenedAt`.
      const byHand = { last_status_update: now, firstOpenedAt: now }
      await edit(tablet, 'filed', { ...byHand, triage_status: 'archive' })
      // The tablet chooses the same status that the phone's move will set. The undo must not take
      // this "later" for the phone's own and put the document back to "new".
      await edit(tablet, 'kept', { ...byHand, triage_status: 'later' })
      await remove(tablet, ['deleted'])
      await tablet.sync(2)

      // The phone acts five seconds later, so its times differ from `now`. That `now` is found in
      // the end proves that the tablet's value is back or was never replaced.
      vi.setSystemTime(now + 5000)
      await actions[action](phone)
      const event = phone.lastEvent()!
      await moments[moment](phone)
      await phone.undo.undoDocumentAction(event, 'tap')
      await syncInTurn(phone, tablet)
      // "deleted" is absent on purpose: undoing the phone's action must not bring back what the
      // tablet deleted by hand.
      await expectList([phone, tablet], {
        filed: ['archive', now],
        kept: ['later', now],
        left: ['new', undefined],
      })
    },
  )

  test.each(['moved', 'deleted', 'seen'] as const)(
    'takes all of it back although the answer was lost: all %s',
    async (action) => {
      const { phone, tablet } = await shareDocuments(ids)
      await actions[action](phone)
      const event = phone.lastEvent()!
      // The server takes the change in, but the phone does not learn that. `UndoneBeforeSent` gets
      // `wasTried` for such cases: if the change were treated as never sent, its undo would be
      // left out and the server would keep the change.
      server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
      await phone.sync(4, { isPollDue: false })
      await phone.undo.undoDocumentAction(event, 'tap')
      await syncInTurn(phone, tablet)
      await expectList(
        [phone, tablet],
        Object.fromEntries(ids.map((id) => [id, ['new', undefined]])),
      )
    },
  )
})

test('a device that moves a list soon shows where another one had moved a document of it', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  await add(phone, makeDocument('filed'))
  await syncInTurn(phone, tablet)
  const now = Date.now()
  await edit(tablet, 'filed', { triage_status: 'archive', last_status_update: now })
  await tablet.sync(2)
  // A single document, but under the event name of a move of a whole list. Its time is later than
  // the tablet's, and still the tablet's status has to show.
  await phone.documents.findOneAndIncrementalPatch(
    'filed',
    { triage_status: 'later', last_status_update: now + 1 },
    { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
  )
  // The tablet does not sync again, so the phone has to find out about the earlier move during its
  // own few rounds.
  await phone.sync(4, { isPollDue: false })
  expect(await phone.documents.findOne('filed')).toMatchObject({ triage_status: 'archive' })
})

test('a document that another device has taken a tag off outlives the deletion of the list of that tag', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const tags = { recipes: { name: 'recipes', created: Date.now() } }
  await add(phone, { ...makeDocument('untagged'), tags } as Document)
  await add(phone, { ...makeDocument('tagged'), tags, children: ['passage'] } as Document)
  await add(phone, { ...markText('tagged', 'passage'), tags } as Document)
  await syncInTurn(phone, tablet)
  await edit(tablet, 'untagged', { tags: {} })
  // The highlight loses its tag too, but the document that it belongs to keeps its own. So
  // "passage" goes with "tagged", while "untagged" stays.
  await edit(tablet, 'passage', { tags: {} })
  await remove(phone, ['untagged', 'tagged', 'passage'], 'delete-all-documents-in-list')
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('untagged')).toMatchObject({ tags: {} })
    expect(await documents.findByIds(['tagged', 'passage'])).toEqual([])
  }
})

test('a document whose tag another device has renamed goes with the list that it stands in', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const tags = { recipes: { name: 'recipes', created: Date.now() } }
  await add(phone, { ...makeDocument('tagged'), tags } as Document)
  // Has no tag, so the tag is not what the deleted documents have in common. In the next test both
  // carry it, and the renaming could be mistaken for the tag being taken off.
  await add(phone, makeDocument('other'))
  await syncInTurn(phone, tablet)
  await tablet.renameTag({ prevTagName: 'recipes', newTagName: 'food', options: {} })
  await remove(phone, ['tagged', 'other'], 'delete-all-documents-in-list')
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(['tagged', 'other'])).toEqual([])
  }
})

test('the deletion of the list of a tag holds where another device has renamed the tag', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const tags = { recipes: { name: 'recipes', created: Date.now() } }
  for (const id of ['first', 'second']) {
    await add(phone, { ...makeDocument(id), tags } as Document)
  }
  await syncInTurn(phone, tablet)
  await tablet.renameTag({ prevTagName: 'recipes', newTagName: 'food', options: {} })
  await remove(phone, ['first', 'second'], 'delete-all-documents-in-list')
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(['first', 'second'])).toEqual([])
  }
})

test('what a device has done itself just before keeps no document out of its change of a list', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const ids = ['tagged', 'noted', 'highlighted', 'opened']
  for (const id of ids) {
    await add(phone, makeDocument(id))
  }
  await syncInTurn(phone, tablet)
  for (const id of ids) {
    // Puts something newer from the tablet on the server for each of the documents. A corrected
    // title is no reason to keep a document out of the deletion of its list.
    await edit(tablet, id, { title: 'Edited' })
  }
  await tablet.sync(2)
  // From here the phone makes one kind of change to each document and does not sync in between.
  // Coming from the phone itself, none of them may count as the work of another device when the
  // list changes follow.
  await edit(phone, 'tagged', { tags: { recipes: { name: 'recipes', created: Date.now() } } })
  await edit(phone, 'noted', { notes: 'To keep' })
  await add(phone, markText('highlighted', 'passage'))
  await edit(phone, 'highlighted', { children: ['passage'] })
  await edit(phone, 'opened', { firstOpenedAt: Date.now() })
  const deletedIds = ['tagged', 'noted', 'highlighted', 'passage']
  await remove(phone, deletedIds, 'delete-all-documents-in-list')
  await phone.documents.findByIdsAndIncrementalModify(
    ['opened'],
    ({ firstOpenedAt: _, ...document }) => document,
    { eventName: 'mark-all-docs-as-unseen', userInteraction: 'tap' },
  )
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(deletedIds)).toEqual([])
    expect((await documents.findOne<Document>('opened'))?.firstOpenedAt).toBeUndefined()
  }
})

test('all notes on a post come back with it out of the Trash, whoever wrote them and ended its feed', async () => {
  const { phone, tablet } = await shareFeed()
  await add(tablet, markText('left', 'passage'))
  await edit(tablet, 'left', { children: ['passage'] })
  await syncInTurn(tablet, phone)
  phone.goOffline()
  // This note and the unsubscription wait on the phone, while the tablet writes its own note on
  // the same highlight and sends it. Each device deletes or restores without having seen both
  // notes from the start.
  await writeNote(phone, 'passage', 'from-phone')
  await unsubscribe(phone)
  await writeNote(tablet, 'passage', 'from-tablet')
  await tablet.sync()
  phone.goOnline()
  await syncInTurn(phone, tablet)
  // The selector does not name "from-phone", yet the highlight is expected to list that note as
  // well once the devices have synced.
  await tablet.documents.findAndIncrementalModify(
    { selector: { id: { $in: ['left', 'passage', 'from-tablet'] }, _deleted: true } },
    (document) => ({ ...document, _deleted: false }),
    { eventName: recoverDocumentEventName },
  )
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    // The order of the two notes depends on which one arrived first, so a sorted copy is compared.
    expect((await documents.findOne('passage'))?.children?.toSorted()).toEqual([
      'from-phone',
      'from-tablet',
    ])
  }
})
