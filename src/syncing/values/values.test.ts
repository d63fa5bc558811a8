/*
 * Checks what two devices end up with after they have changed the same values without knowing of
 * each other. A test first lets phone and tablet agree on a start, through makeDocument or a state
 * put on the server, then changes each by itself, runs syncBoth and compares the two. Since the
 * tablet speaks first there, the phone counts as the later device, and many expected results rest
 * on that order. Ordered faults, late requests and steps slipped in after a pull make the cases in
 * which an answer is lost or changes cross.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Document, ReadingPosition } from '#/foundations/documents/documentTypes'
import type { PersistentState, RssFolder } from '#/foundations/stateTypes'
import {
  HEARD_ON_EVENT_NAME,
  LISTENING_DEFAULTS_EVENT_NAME,
  READ_ON_EVENT_NAME,
} from '#/syncing/steeringEvents'
import type { TestClient } from '#/syncing/testClient.node'
import {
  afterNextPull,
  email,
  PUSH,
  server,
  setUpDevices,
  signIn,
} from '#/syncing/testDevices.node'

setUpDevices({ documents: 5 })
let phone: TestClient
let tablet: TestClient
beforeEach(async () => {
  phone = await signIn()
  tablet = await signIn()
})

const change = (client: TestClient, eventName: string, updater: (state: PersistentState) => void) =>
  client.updateState(({ persistent }) => updater(persistent), { eventName, userInteraction: 'tap' })

/**
 * The event name is part of what is tested: a test passes its own where the outcome hangs on it,
 * as with a reading position that is read on, heard or reset.
 */
const edit = (client: TestClient, changes: Partial<Document>, eventName = 'document-edited') =>
  client.documents.findOneAndIncrementalPatch('doc', changes, { eventName, userInteraction: 'tap' })

/**
 * The tablet's changes reach the server first, so the phone meets them when it sends its own. The
 * tablet's second turn fetches what came of both; without it the tablet would still show its own
 * version.
 */
async function syncBoth() {
  await tablet.sync()
  await phone.sync(4)
  await tablet.sync(4)
}

/** Both know the document; then each does its own, and the tablet is the first to tell. */
async function makeDocument(fields: Partial<Document>) {
  await phone.documents.incrementalUpsert(
    { id: 'doc', category: 'article', saved_at: 1_700_000_000_000, title: 'Read', ...fields },
    { eventName: 'document-added', userInteraction: 'tap' },
  )
  await phone.sync()
  await tablet.sync(3)
}

/**
 * toMatchObject looks only at the fields it is given, also inside records. A field that should be
 * gone needs a check of its own.
 */
async function expectOnBoth(expected: Partial<Document>) {
  for (const client of [phone, tablet]) {
    expect(await client.documents.findOne('doc')).toMatchObject(expected)
  }
}

/**
 * The three members belong together, so a position mixed from two devices shows. For example,
 * at(0.12, 5) has the depth 0.12, the serialized position '12:0' and the offset 5.
 */
const at = (scrollDepth: number, offset = 0): ReadingPosition => ({
  scrollDepth,
  serializedPosition: `${Math.round(scrollDepth * 100)}:0`,
  mobileSerializedPositionElementVerticalOffset: offset,
})
/**
 * Sets the chapter, the place in it and the reading position in one event, so all three go through
 * the same sync together.
 */
const hear = (
  client: TestClient,
  chapter: string,
  ttsPosition: Document['ttsPosition'],
  readingPosition: ReadingPosition,
) =>
  edit(
    client,
    { ttsPosition, source_specific_data: { current_chunk_id: chapter }, readingPosition },
    HEARD_ON_EVENT_NAME,
  )

// The phone is later, so its chapter and place stay, while the reading position stays at the
// tablet's 0.95 because 0.12 is less far. The chapter 'one' and the word 'both' are the same on
// the phone as at the start. Sent as mere differences they would be left out, and paragraph 44
// would stand in the tablet's chapter 'five' with the word 'tablet'.
test('listening takes nothing back that was read elsewhere, and its place arrives whole', async () => {
  await makeDocument({
    readingPosition: at(0.1, 5),
    source_specific_data: { current_chunk_id: 'one' },
    ttsPosition: { paraIndex: 3, word: 'both', trackPos: 1 },
  })
  await edit(tablet, { readingPosition: at(0.9, 900) }, READ_ON_EVENT_NAME)
  await hear(tablet, 'five', { paraIndex: 1, word: 'tablet', trackPos: 1 }, at(0.95, 5))
  await hear(phone, 'one', { paraIndex: 44, word: 'both', trackPos: 9 }, at(0.12, 5))
  await syncBoth()
  await expectOnBoth({
    readingPosition: at(0.95, 5),
    source_specific_data: { current_chunk_id: 'one' },
    ttsPosition: { paraIndex: 44, word: 'both', trackPos: 9 },
  })
})

// The special event name makes the difference here. Both begin at 'new' and the tablet archives
// the document, so the phone's move from 'new' to 'later' finds another status on the server and
// gives way, although the phone is the later device.
test('a switch of the locations moves only what nobody else has moved meanwhile', async () => {
  const leaveInbox = () =>
    edit(phone, { triage_status: 'later' }, 'move-from-document-location-to-document-location')
  await makeDocument({ triage_status: 'new' })
  await edit(tablet, { triage_status: 'archive' })
  await leaveInbox()
  await syncBoth()
  await expectOnBoth({ triage_status: 'archive' })

  // Now the tablet touches only the title. The phone goes from 'archive' to 'new' and on to
  // 'later', nobody else has moved the document, and the move stands.
  await edit(tablet, { title: 'Unread' })
  await edit(phone, { triage_status: 'new' })
  await leaveInbox()
  await syncBoth()
  await expectOnBoth({ title: 'Unread', triage_status: 'later' })
})

// The undone event set three things. The author and the status are still as the phone left them
// and go back; the title has become 'Tablet' since and stays.
test('an undo takes back only what no other device has changed since', async () => {
  await makeDocument({ triage_status: 'new' })
  await edit(phone, { overrides: { author: 'Phone', title: 'Phone' }, triage_status: 'archive' })
  await syncBoth()
  await edit(tablet, { overrides: { author: 'Phone', title: 'Tablet' } })
  await syncBoth()
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await syncBoth()
  for (const { documents } of [phone, tablet]) {
    const document = await documents.findOne('doc')
    expect(document).toMatchObject({ triage_status: 'new' })
    // toEqual, because the author must be gone and toMatchObject would let it pass.
    expect(document?.overrides).toEqual({ title: 'Tablet' })
  }
})

// Here the tablet has changed the status after the phone's move, and the undo still wins. The
// status, its time and saved_from_feed_at were set together and go back together, to 'feed', 1 and
// no value; a mixture would describe a move that never took place.
test('the undo of a move takes it back whole, whoever has moved the document since', async () => {
  await makeDocument({ triage_status: 'feed', last_status_update: 1 })
  const move = { triage_status: 'later', last_status_update: 2, saved_from_feed_at: 2 } as const
  await edit(phone, move)
  await syncBoth()
  await edit(tablet, { triage_status: 'archive', last_status_update: 3 })
  await syncBoth()
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await syncBoth()
  await expectOnBoth({ triage_status: 'feed', last_status_update: 1 })
  expect(await tablet.documents.findOne('doc')).not.toHaveProperty('saved_from_feed_at')
})

test('the place on the screen arrives whole', async () => {
  await makeDocument({ currentScrollPosition: at(0.2) })
  await edit(tablet, { currentScrollPosition: at(0.3, 90) })
  // Only the depth differs from what both knew. If that number travelled alone, 0.21 would land
  // beside the tablet's '30:0' and its offset of 90.
  await edit(phone, { currentScrollPosition: { ...at(0.2), scrollDepth: 0.21 } })
  await syncBoth()
  await expectOnBoth({ currentScrollPosition: { ...at(0.2), scrollDepth: 0.21 } })
})

// In the first half the position moves back from 1 to 0.4, which holds because the document was
// finished. In the second half 0 is behind the tablet's 0.8, and stays only because its event is a
// reset and not reading on.
test('a jump back in a finished document counts, and so does a position set by hand', async () => {
  await makeDocument({ readingPosition: at(1) })
  await edit(phone, { readingPosition: at(0.4) }, READ_ON_EVENT_NAME)
  await syncBoth()
  await expectOnBoth({ readingPosition: at(0.4) })

  await edit(tablet, { readingPosition: at(0.8) }, READ_ON_EVENT_NAME)
  await edit(phone, { readingPosition: at(0) }, 'document-progress-position-reset')
  await syncBoth()
  await expectOnBoth({ readingPosition: at(0) })
})

// The columns are the text both know, the tablet's text, the phone's text and the result. Two
// different texts are kept in full with a line of dashes between them, the tablet's first as it
// reached the server first. Containing the other's letters does not make a text a newer version of
// it: 'No' and 'Not sure' both stay. A deletion yields to a text that was extended.
test.each([
  ['are written at the same time', '', 'Tablet', 'Phone', 'Tablet\n\n---\n\nPhone'],
  ['both extend a note', 'Old', 'Old, tablet', 'Old, phone', 'Old, tablet\n\n---\n\nOld, phone'],
  ['hold each other’s letters', '', 'Not sure', 'No', 'Not sure\n\n---\n\nNo'],
  ['hold each other’s letters, the longer one last', '', 'No', 'Not sure', 'No\n\n---\n\nNot sure'],
  ['begin with "<"', '<3', '<3 tablet', '<3 phone', '<3 tablet\n\n---\n\n<3 phone'],
  ['extend and delete a note', 'Old', 'Old, tablet', '', 'Old, tablet'],
])('notes of a document that %s', async (_, before, onTablet, onPhone, both) => {
  await makeDocument({ notes: before })
  await edit(tablet, { notes: onTablet })
  // The phone types in two steps, 'Pho' and then 'Phone'. Only the last may show up in the result,
  // and the first must not be taken for a text of its own.
  await edit(phone, { notes: onPhone.slice(0, 3) })
  await edit(phone, { notes: onPhone })
  await tablet.sync()
  await phone.sync(2, { isPollDue: false })
  // The phone must hold both texts before the tablet has synced a second time, so the joining does
  // not depend on the tablet's next turn.
  expect((await phone.documents.findOne('doc'))?.notes).toBe(both)
  await syncBoth()
  await expectOnBoth({ notes: both })

  // Known to both by now, so it is the only text.
  await edit(phone, { notes: 'Short' })
  await syncBoth()
  await expectOnBoth({ notes: 'Short' })
})

// The shared beginning is made of whole lines here, so it stands once and only 'Phone' follows the
// dashes. In the table above, 'Old' is continued within its line and is therefore repeated in both
// texts.
test('a note of a document that two devices go on with holds what they began with once', async () => {
  await makeDocument({ notes: 'Rain.\nWind.' })
  await edit(tablet, { notes: 'Rain.\nWind.\nTablet' })
  await edit(phone, { notes: 'Rain.\nWind.\n\nPh' })
  await edit(phone, { notes: 'Rain.\nWind.\n\nPhone' })
  await syncBoth()
  await expectOnBoth({ notes: 'Rain.\nWind.\nTablet\n\n---\n\nPhone' })
})

test.each([
  ['alone', '', 'Queues need an owner and a deadline'],
  [
    'with another device',
    '\n\n---\n\nTablet',
    'Tablet\n\n---\n\nQueues need an owner and a deadline',
  ],
])(
  'a note that is typed on while an answer is lost stands there once: %s',
  async (_, added, all) => {
    await makeDocument({ notes: '' })
    await edit(phone, { notes: 'Queues need' })
    await edit(phone, { notes: 'Queues need an owner' })
    // The server takes the push with 'Queues need an owner', but the phone never hears of it. The
    // phone goes on typing without knowing how much of its text has arrived.
    server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
    await phone.sync(1)
    const { notes } = server.controls.readDocument(email, 'doc')!
    // In the second case another text is put behind the phone's on the server. The phone's next
    // version must replace its own earlier one there and not be added as a third text.
    server.controls.changeDocument(email, 'doc', { notes: notes + added })
    await edit(phone, { notes: 'Queues need an owner and a deadline' })
    await syncBoth()
    await expectOnBoth({ notes: all })
  },
)

test('notes of a document that cross each other on their way', async () => {
  await makeDocument({ notes: '' })
  await edit(phone, { notes: 'Phone' })
  const { puller } = phone.syncer
  // Bound before the spy is set, so that the replacement below calls the real method and not
  // itself.
  const pull = puller.pullUncheckedState.bind(puller)
  vi.spyOn(puller, 'pullUncheckedState').mockImplementationOnce(async (...args) => {
    const answer = await pull(...args)
    // The phone's answer is already fetched at this point but not yet handed over. The tablet's
    // note reaches the server in between, so the phone goes on with an answer that is out of date
    // and has to find the other note later.
    await edit(tablet, { notes: 'Tablet' })
    await tablet.sync(1)
    return answer
  })
  await syncBoth()
  await expectOnBoth({ notes: 'Tablet\n\n---\n\nPhone' })
})

test('what another device has deleted stays deleted, though the answer to its making was lost', async () => {
  await makeDocument({})
  const write = (client: TestClient, positions: number[]) =>
    change(client, 'prompts', ({ settings }) => {
      settings.createdPrompts = { WORD: positions.map((position) => makePrompt(position)) }
    })
  await write(phone, [1])
  await syncBoth()
  await write(phone, [1, 2])
  // Prompt 2 arrives, as the tablet's two entries show further down, but the phone gets no answer.
  // When it syncs again after the tablet's deletion, it must not make prompt 2 a second time.
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await phone.sync(1)
  await tablet.sync(2)
  expect(tablet.persistent.settings.createdPrompts!['WORD']).toHaveLength(2)
  await write(tablet, [1])
  await tablet.sync(2)
  await syncBoth()
  for (const { persistent } of [phone, tablet]) {
    expect(persistent.settings.createdPrompts!['WORD']).toHaveLength(1)
  }
})

test('records that two devices make in the same moment hold what both put into them', async () => {
  await makeDocument({})
  const addPrompt = (client: TestClient, position: number) =>
    change(client, 'create', ({ settings }) => {
      settings.createdPrompts = { WORD: [makePrompt(position)] }
    })
  await edit(phone, { overrides: { title: 'Phone' } })
  await addPrompt(phone, 1)
  // The tablet's changes land after the phone has looked at the server, so the phone sends
  // overrides and createdPrompts as new records although the server has them by then. Replacing
  // them would lose the author and prompt 2.
  afterNextPull(phone, async () => {
    await edit(tablet, { overrides: { author: 'Tablet' } })
    await addPrompt(tablet, 2)
    await tablet.sync(1)
  })
  await phone.sync(1)
  await syncBoth()
  await expectOnBoth({ overrides: { title: 'Phone', author: 'Tablet' } })
  for (const { persistent } of [phone, tablet]) {
    expect(persistent.settings.createdPrompts!['WORD']).toHaveLength(2)
  }
})

/**
 * Without a rate it only writes the defaults, as a first use does. With one, the person's choice
 * follows under another event name, which is what lets it survive defaults written later by
 * another device.
 */
async function listen(client: TestClient, playbackRate?: number) {
  await change(client, LISTENING_DEFAULTS_EVENT_NAME, ({ settings }) => {
    settings.tts_v2 = { chosenVoiceForLanguage: {}, playbackRate: 1 }
  })
  if (playbackRate) {
    await change(client, 'tts-voice-updated-for-language', ({ settings }) => {
      Object.assign(settings.tts_v2!, { playbackRate, chosenVoiceForLanguage: { en: 'Ada' } })
    })
  }
}
const makePrompt = (position: number, title = `Prompt ${position}`) =>
  ({ position, title }) as never

// Each row has a name, the tablet's change, the phone's change and the part of the state that must
// result. The phone is the later device in all of them.
test.each<
  [string, (client: TestClient) => unknown, (client: TestClient) => unknown, object, object?]
>([
  [
    'the first use of listening leaves the chosen voice and speed alone',
    (tablet) => listen(tablet, 1.5),
    (phone) => listen(phone),
    { settings: { tts_v2: { playbackRate: 1.5, chosenVoiceForLanguage: { en: 'Ada' } } } },
  ],
  [
    'settings that two devices make keep what each has put into them',
    (tablet) =>
      change(tablet, 'set', (it) => void (it.integrations = { kindle: { exportFrequency: 1 } })),
    (phone) =>
      change(
        phone,
        'set',
        (it) => void (it.integrations = { kindle: { emailToSendDocuments: 'a' } }),
      ),
    { integrations: { kindle: { exportFrequency: 1, emailToSendDocuments: 'a' } } },
  ],
  [
    'a view is sorted as the later device sorts it',
    (tablet) =>
      change(tablet, 'sort', ({ filteredViews }) => {
        filteredViews!['view']!.sortRules = [{ id: '1', key: 'title', order: 'asc' }]
      }),
    (phone) =>
      change(phone, 'sort', ({ filteredViews }) => {
        // Only the key is changed, and the order is still 'desc' from the start. The rules have to
        // arrive as one list, or 'published_date' would be sorted by the tablet's 'asc'.
        filteredViews!['view']!.sortRules![0]!.key = 'published_date'
      }),
    { filteredViews: { view: { sortRules: [{ id: '1', key: 'published_date', order: 'desc' }] } } },
  ],
  [
    'a view asks for what the later device wants, and a new one for what it was made to ask in the end',
    (tablet) => change(tablet, 'ask', (it) => void (it.filteredViews!['view']!.query = 'in:inbox')),
    async (phone) => {
      await change(phone, 'ask', ({ filteredViews }) => {
        filteredViews!['view']!.query = 'in:later'
        filteredViews!['new'] = { id: 'new', name: 'New', query: 'tag:a' }
      })
      // The new view is made with one query and changed in a second event before anything is sent.
      // The server sees both steps, and the last query must stand alone.
      await change(phone, 'ask', (it) => void (it.filteredViews!['new']!.query = 'tag:a OR tag:b'))
    },
    { filteredViews: { view: { query: 'in:later' }, new: { query: 'tag:a OR tag:b' } } },
  ],
  [
    'a prompt that is deleted takes no other one along',
    (tablet) =>
      change(tablet, 'delete', ({ settings }) => {
        settings.createdPrompts!['WORD']!.shift()
      }),
    (phone) =>
      change(phone, 'edit', ({ settings }) => {
        // On the phone prompt 2 is at index 1. The tablet has removed prompt 1, so index 1 holds
        // prompt 3 on the server; a change applied by index would overwrite the wrong prompt.
        settings.createdPrompts!['WORD']![1] = makePrompt(2, 'Mine')
      }),
    { settings: { createdPrompts: { WORD: [makePrompt(2, 'Mine'), makePrompt(3)] } } },
  ],
  [
    'the document being read comes with its own list',
    (tablet) =>
      change(tablet, 'read', (it) => {
        // The tablet changes the document and the list, the phone only the document. The phone's
        // 'c' must bring its unchanged 'list' along, or it would stand beside the tablet's
        // 'other'.
        Object.assign(it, { currentlyReadingId: 'b', currentlyReadingListQuery: 'other' })
      }),
    (phone) => change(phone, 'read', (it) => void (it.currentlyReadingId = 'c')),
    { currentlyReadingId: 'c', currentlyReadingListQuery: 'list' },
  ],
])('%s', async (_, onTablet, onPhone, expected) => {
  server.controls.changeState(email, {
    currentlyReadingId: 'a',
    currentlyReadingListQuery: 'list',
    filteredViews: {
      view: {
        id: 'view',
        name: 'View',
        query: '',
        sortRules: [{ id: '1', key: 'saved_at', order: 'desc' }],
      },
    },
  })
  // Gives both devices the same three prompts before they part; the rows that delete and edit
  // prompts count on their order.
  await change(tablet, 'make', ({ settings }) => {
    settings.createdPrompts = { WORD: [1, 2, 3].map((position) => makePrompt(position)) }
  })
  await syncBoth()
  await onTablet(tablet)
  await onPhone(phone)
  await syncBoth()
  expect(tablet.persistent).toMatchObject(expected)
  // The line before compares just the expected part. This one demands that the two states agree
  // everywhere, also in what a row does not mention.
  expect(phone.persistent).toEqual(tablet.persistent)
})

test('a folder asks for the feeds that two devices have left in it, and for those that an undo brings back', async () => {
  const makeItem = (id: string) => ({ id: `item ${id}`, type: 'item', name: id, rssSourceId: id })
  // For 'ac' this gives feed:true AND rssSource:"a" OR rssSource:"c"; for no feeds it gives an
  // empty query.
  const makeQuery = (feeds: string) =>
    feeds && `feed:true AND ${[...feeds].map((id) => `rssSource:"${id}"`).join(' OR ')}`
  const fill = (client: TestClient, feeds: string) =>
    change(client, 'fill', ({ filteredViews, rssFoldersAndItems }) => {
      // The folder's items and its view's query say the same thing twice, so they are changed in
      // one event and have to stay in step through the merge.
      Object.assign(rssFoldersAndItems![0]!, { childrenRssItems: [...feeds].map(makeItem) })
      filteredViews!['view']!.query = makeQuery(feeds)
    })
  const folder = { id: 'folder', type: 'folder', name: 'Folder', filteredViewId: 'view' }
  server.controls.changeState(email, {
    rssFeeds: Object.fromEntries([...'abc'].map((id) => [id, { id, url: id, name: id }])),
    rssFoldersAndItems: [{ ...folder, childrenRssItems: [...'ac'].map(makeItem) }],
    filteredViews: {
      view: { id: 'view', name: '', query: makeQuery('ac'), rssFolderId: 'folder' },
    },
  } as never)
  await syncBoth()
  await fill(tablet, 'ab')
  // Both start with a and c. The tablet drops c and adds b, the phone only drops c, so a and b
  // remain.
  await fill(phone, 'a')
  const removal = phone.lastEvent()!
  await syncBoth()
  for (const { persistent } of [phone, tablet]) {
    expect(persistent.filteredViews!['view']!.query).toBe(makeQuery('ab'))
  }
  // Undoing the phone's removal puts c back and keeps the tablet's b, both on the phone at once
  // and on the two devices after syncing.
  await phone.undo.undoDocumentAction(removal, 'click')
  // Picks the one-letter ids between quotes and sorts them, since an undo may put a feed back at
  // another place in the query.
  const listAsked = ({ persistent }: TestClient) =>
    persistent.filteredViews!['view']!.query.match(/(?<=")\w(?=")/g)!.sort()
  expect(listAsked(phone)).toEqual(['a', 'b', 'c'])
  await syncBoth()
  expect([phone, tablet].map(listAsked)).toEqual([
    ['a', 'b', 'c'],
    ['a', 'b', 'c'],
  ])
})

test('progress in a digest does not pass to the next one', async () => {
  // A new expires_at stands for a new digest, and the progress starts again from 0 with it.
  const publish = (expires_at: number) =>
    server.controls.changeState(email, {
      filteredViews: { 'todays-digest': { id: 'todays-digest', name: '', query: '', expires_at } },
      dailyDigestProgress: { currentIndex: 0, done: false },
    })
  const read = (currentIndex: number) =>
    change(phone, 'read', (state) => {
      state.dailyDigestProgress = { currentIndex, done: true }
    })
  publish(1)
  await syncBoth()
  await read(3)
  await syncBoth()
  expect(tablet.persistent.dailyDigestProgress).toEqual({ currentIndex: 3, done: true })
  // This progress is made in the digest that expires at 1, but the server has moved on to 2 before
  // it arrives. It has to be dropped, or the new digest would begin at 12.
  await read(12)
  publish(2)
  await syncBoth()
  for (const client of [phone, tablet]) {
    expect(client.persistent.dailyDigestProgress).toEqual({ currentIndex: 0, done: false })
  }
})

test('an undo takes back only what was done here', async () => {
  const pick = (client: TestClient, ...documentLocations: string[]) =>
    change(client, 'pick', ({ settings }) => void (settings.documentLocations = documentLocations))
  // Kept from before either device picks, as this is the list the undo should bring back.
  const { documentLocations } = phone.persistent.settings
  await makeDocument({ notes: 'Old' })
  await edit(phone, { notes: 'Old\n\n---\n\nPhone' })
  const noteEvent = phone.lastEvent()!
  await pick(phone, 'later', 'shortlist', 'archive')
  const locationEvent = phone.lastEvent()!
  await syncBoth()
  // The tablet writes around the phone's text. The undo takes out 'Phone' and its dashes and
  // leaves the rest. The locations travel whole, so there the undo restores the earlier list in
  // place of the tablet's choice.
  await edit(tablet, { notes: 'Tablet\n\n---\n\nOld\n\n---\n\nPhone' })
  await pick(tablet, 'new', 'archive')
  await syncBoth()
  await phone.undo.undoDocumentAction(noteEvent, 'click')
  await phone.undo.undoDocumentAction(locationEvent, 'click')
  await syncBoth()
  await expectOnBoth({ notes: 'Tablet\n\n---\n\nOld' })
  expect(tablet.persistent.settings.documentLocations).toEqual(documentLocations)
})

test.each([
  ['before it was sent', false],
  ['after it was sent', true],
])("an undo leaves another device's title and tag alone: %s", async (_, isSentBefore) => {
  // Both devices use the key 'a' with different names, so their tags meet at the same path.
  const tag = (name: string) => ({ a: { name, created: 1_700_000_000_000 } })
  await makeDocument({ overrides: { title: 'Known to both' } })
  await edit(phone, { overrides: { title: 'Phone' }, tags: tag('Phone') } as Partial<Document>)
  const correction = phone.lastEvent()!
  // Unsent, the edit and its undo never have to reach the server; once sent, the undo has a change
  // on the server to take back. Both ways must leave the tablet's later values alone.
  if (isSentBefore) {
    await phone.sync(1)
  }
  await phone.undo.undoDocumentAction(correction, 'tap')
  const others = { overrides: { title: 'Tablet' }, tags: tag('Tablet') } as Partial<Document>
  await tablet.sync(1)
  await edit(tablet, others)
  await syncBoth()
  await expectOnBoth(others)
})

test('a tag that is taken off and put back before it was sent is not put back where another device takes it off', async () => {
  const created = 1_700_000_000_000
  await makeDocument({ tags: { a: { name: 'a', created }, b: { name: 'b', created } } } as never)
  await edit(phone, { tags: { b: { name: 'b', created } } } as never)
  // For the phone nothing has changed in the end. An undo that sent 'a' as a new tag would bring
  // it back after the tablet has taken it off.
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await edit(tablet, { tags: { b: { name: 'b', created } } } as never)
  await syncBoth()
  for (const { documents } of [phone, tablet]) {
    expect(Object.keys((await documents.findOne('doc'))!.tags!)).toEqual(['b'])
  }
})

test('an undo takes back what the server has taken, though its answer was lost', async () => {
  const created = 1_700_000_000_000
  const before = { overrides: { title: 'Right' }, tags: { a: { name: 'a', created } } }
  await makeDocument(before as never)
  await edit(phone, { overrides: { title: 'Wrong' }, tags: {} } as never)
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await phone.sync(1)
  // The phone cannot tell whether its push arrived. Treating the event as unsent and dropping it
  // would leave 'Wrong' and the missing tag on the server, so the undo has to be sent as well.
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await syncBoth()
  await expectOnBoth(before as never)
})

test('an undo takes back what reaches the server late', async () => {
  const before = { tags: { a: { name: 'a', created: 1_700_000_000_000 } } }
  await makeDocument(before as never)
  await edit(phone, { tags: {} } as never)
  const { surroundings } = phone
  const { requestWithAuth } = surroundings
  let arriveLate = async () => {}
  // Lets other requests through, holds back the first POST and fails it the way fetch fails
  // without a connection. The original function is put back first, so later pushes go out
  // normally.
  surroundings.requestWithAuth = async (url, init) => {
    if (init.method !== 'POST') {
      return requestWithAuth(url, init)
    }
    surroundings.requestWithAuth = requestWithAuth
    // The held request is sent without its signal, so an abort of the failed attempt cannot stop
    // it.
    arriveLate = async () => void (await requestWithAuth(url, { ...init, signal: null }))
    throw new TypeError('Failed to fetch')
  }
  await phone.sync(1)
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await edit(tablet, { author: 'Ann' })
  await tablet.sync(2)
  // The late push takes the tag off on the server after the undo and after the phone has pulled.
  // The phone must notice this and put the tag back.
  afterNextPull(phone, () => arriveLate())
  await syncBoth()
  await expectOnBoth(before as never)
})

test('what was undone after it could not be sent leaves alone what another device has done since', async () => {
  const tag = (created: number) => ({ a: { name: 'a', created } })
  await makeDocument({ overrides: { title: 'Known to both' } })
  await edit(phone, {
    overrides: { title: 'Phone' },
    tags: tag(1_700_000_000_000),
  } as Partial<Document>)
  // The counterpart of a lost answer: here the push never arrives, though the phone sees a failure
  // in both cases. There is nothing on the server to take back, so the undo must not touch what
  // the tablet writes there.
  server.controls.orderFault({ ...PUSH, dropConnection: 'before' })
  await phone.sync(1)
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  const others = {
    overrides: { title: 'Tablet' },
    tags: tag(1_700_000_000_002),
  } as Partial<Document>
  await edit(tablet, others)
  await tablet.sync(2)
  await syncBoth()
  await expectOnBoth(others)
})

// Each row names what the phone does and at once undoes, then what the tablet does to the same
// thing or to something that went with it.
test.each<[string, (state: PersistentState) => unknown, (state: PersistentState) => unknown]>([
  [
    'a view that was deleted',
    ({ filteredViews }) => delete filteredViews!['view'],
    ({ filteredViews }) => (filteredViews!['view']!.name = 'Tablet'),
  ],
  [
    'a feed that was left',
    ({ rssFeeds }) => delete rssFeeds!['feed'],
    ({ rssFeeds }) => (rssFeeds!['feed']!.name = 'Tablet'),
  ],
  [
    'a name of a feed',
    ({ rssFeeds }) => (rssFeeds!['feed']!.name = 'Phone'),
    ({ rssFeeds }) => (rssFeeds!['feed']!.name = 'Tablet'),
  ],
  [
    'a folder that was deleted',
    (state) => {
      delete state.filteredViews!['of folder']
      state.rssFoldersAndItems = []
    },
    ({ rssFoldersAndItems }) => (rssFoldersAndItems![0] as RssFolder).childrenRssItems.pop(),
  ],
])(
  '%s, and taken back before it was sent, is as another device has it',
  async (_, spoil, improve) => {
    server.controls.changeState(email, {
      filteredViews: {
        view: { id: 'view', name: 'View', query: 'in:later' },
        'of folder': { id: 'of folder', name: 'Folder', query: '', rssFolderId: 'folder' },
      },
      home: { views: ['view'] },
      rssFeeds: { feed: { url: 'https://feeds.example/', name: 'Feed' } },
      rssFoldersAndItems: [
        {
          id: 'folder',
          filteredViewId: 'of folder',
          childrenRssItems: [{ id: 'item', rssSourceId: 'feed', parentFolderId: 'folder' }],
        },
      ],
    } as never)
    await syncBoth()
    await change(phone, 'spoilt', spoil)
    await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
    await change(tablet, 'improved', improve)
    // Copied before syncing, so the expectation is the tablet's own version and cannot change
    // along with its state.
    const { filteredViews, home, rssFeeds, rssFoldersAndItems } = structuredClone(tablet.persistent)
    await syncBoth()
    for (const { persistent } of [phone, tablet]) {
      expect(persistent).toMatchObject({ filteredViews, home, rssFeeds, rssFoldersAndItems })
    }
  },
)

test('an undo takes back each tag of an action that was sent in part', async () => {
  // The shared correlationId makes one action of the two patches. The first is sent, the second is
  // not, and a single undo has to take back both tags.
  const options = { eventName: 'tagged', userInteraction: 'tap', correlationId: 'both' } as const
  const created = 1_700_000_000_000
  const put = (...names: string[]) =>
    phone.documents.findOneAndIncrementalPatch(
      'doc',
      { tags: Object.fromEntries(names.map((name) => [name, { name, created }])) } as never,
      options,
    )
  await makeDocument({})
  await put('a')
  await phone.sync(1)
  await put('a', 'b')
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await syncBoth()
  for (const { documents } of [phone, tablet]) {
    // The record may be empty or missing once its last tag is gone; both count as no tags.
    expect((await documents.findOne('doc'))!.tags ?? {}).toEqual({})
  }
})

test('an older version has queued its places in parts and unguarded', async () => {
  await makeDocument({ readingPosition: at(0.1) })
  await edit(tablet, { readingPosition: at(0.9) }, READ_ON_EVENT_NAME)
  await edit(phone, { title: 'Heard' }, HEARD_ON_EVENT_NAME)
  const [queued] = await phone.syncer.pusher.getQueuedUpdatesForServer()
  const event = queued!.update.eventForServer!
  const path = '/documents/doc/readingPosition/scrollDepth'
  // Puts an operation on the depth alone into an event that otherwise changes the title. Applied
  // as it stands, it would pull the depth back to 0.12 beside the tablet's '90:0'; the title must
  // arrive without it.
  event.dataUpdates!.forwardPatch.unshift({ op: 'replace', path, value: 0.12 })
  // Stores the altered update in the queue, so the next sync sends it in this form.
  await phone.syncer.records.putUpdates([queued!], 0)
  await syncBoth()
  await expectOnBoth({ title: 'Heard', readingPosition: at(0.9) })
})
