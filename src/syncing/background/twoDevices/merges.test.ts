/*
 * Plays a phone and a tablet of one account against each other, to check what becomes of
 * highlights when one client merges them while the other edits, deletes, tags, annotates or
 * undoes. A test typically starts from shared highlights, lets both clients act without hearing of
 * each other, then syncs them in a chosen order and reads the outcome from the clients or the
 * server. That order matters: the client that syncs first decides what the second one finds at the
 * server. Events for a later undo are picked up with lastEvent() right after the act, before
 * another act takes that place.
 */
import { expect, test, vi } from 'vitest'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { HIGHLIGHTS_MERGED_EVENT_NAME, recoverDocumentEventName } from '#/syncing/steeringEvents'
import type { TestClient } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  email,
  makeDocument,
  markText,
  PUSH,
  readLibrary,
  remove,
  removeHighlight,
  server,
  setUpDevices,
  shareThreeHighlights,
  signIn,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

/**
 * Goes through the document's own list of children, so a highlight that exists but is no longer
 * listed there does not count. The document must be present and have children: for one that is
 * deleted on this client the assertion fails with an error instead of giving an empty list.
 */
const findHighlights = async ({ documents }: TestClient, id: string) =>
  documents.findByIds<Highlight>((await documents.findOne(id))!.children!)
/**
 * Sorted, since the order of the children is not what these tests are about. Duplicates stay in,
 * so a text that survives twice makes a comparison fail just as a lost one does.
 */
const readTexts = async (client: TestClient, id: string) =>
  (await findHighlights(client, id)).map(({ content }) => content).sort()

// The tablet merges 'two' into 'one' and then clears the tags, while the phone tags both offline.
// 'own' and 'and/or' are news to the tablet and must arrive at 'one'; 'taken off' was known to it
// and must not come back.
test('tags that are added offline pass to the highlight that theirs was merged into', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [parent] = (await phone.documents.findAllIds()) as [string]
  const makeTags = (...names: string[]) =>
    Object.fromEntries(names.map((name) => [name, { name, created: Date.now() }]))
  // Made once and reused, so that the tag has the same creation time wherever it appears and never
  // looks as if it had been put on anew.
  const known = makeTags('taken off')
  const highlight = { category: 'highlight', parent } as const
  await add(phone, { ...makeDocument('one'), ...highlight, content: 'One', tags: {} } as Document)
  await add(phone, {
    ...makeDocument('two'),
    ...highlight,
    content: 'two',
    tags: known,
  } as Document)
  await phone.sync(2)
  await tablet.sync(3)

  phone.goOffline()
  await edit(phone, 'one', { tags: makeTags('own') })
  // The edit gives the whole set of tags, the old one included, although only 'and/or' is new. The
  // slash in that name also tests the paths of patches, where a key with a slash has to be
  // escaped.
  await edit(phone, 'two', { tags: { ...known, ...makeTags('and/or') } })
  await edit(tablet, 'one', { content: 'One two', tags: known })
  await remove(tablet, ['two'])
  // Comes after 'known' was copied over to 'one', so the tag is taken off knowingly. The phone's
  // offline edit of 'two' still lists it, which must not count as adding it.
  await edit(tablet, 'one', { tags: {} })
  await tablet.sync(3)
  phone.goOnline()
  await phone.sync(5)
  await tablet.sync(5)
  for (const client of [phone, tablet]) {
    const { tags } = (await client.documents.findOne('one'))!
    expect(Object.keys(tags!).sort()).toEqual(['and/or', 'own'])
  }
})

// The words alone do not make a longer highlight the heir of a note; the place has to fit too.
// 'gone' lies at 0/4:0 to 0/4:7. The range 0/2:0 to 0/4:9 encloses that, so the note moves; one
// that ends at 0/2:18 or starts at 0/5:0 does not, and its children stay empty.
test.each([
  ['at its place', '0/2:0,0/4:9', ['note']],
  ['before it', '0/2:0,0/2:18', []],
  ['behind it', '0/5:0,0/5:18', []],
])(
  'a note on a highlight that is gone, and a longer one with its words %s',
  async (_, location, children) => {
    const [phone, tablet] = [await signIn(), await signIn()]
    const [parent] = (await phone.documents.findAllIds()) as [string]
    const makeHighlight = (id: string, content: string, location: string) =>
      ({ ...makeDocument(id), category: 'highlight', parent, content, location }) as Document
    await add(phone, makeHighlight('gone', 'the map', '0/4:0,0/4:7'))
    await phone.sync(2)
    await tablet.sync(3)

    phone.goOffline()
    await add(phone, { ...makeDocument('note'), category: 'note', parent: 'gone' } as Document)
    await remove(tablet, ['gone'])
    // A new highlight, not an edit of 'gone', so nothing but its text and location connects the
    // two.
    await add(tablet, makeHighlight('longer', 'and so the map was', location))
    await tablet.sync()
    phone.goOnline()
    await phone.sync(5)
    expect((await phone.documents.findOne('longer'))?.children).toEqual(children)
  },
)

/** As the app does it: the text, then the deletion of what was taken up. */
async function mergeInto(client: TestClient, id: string, absorbedId: string, content: string) {
  await edit(client, id, { content })
  await removeHighlight(client, absorbedId)
}

// Both clients have 'second first' when the phone merges anew and the tablet takes its own merge
// back. The tablet's restored 'first' must win over the phone's deletion, both as a highlight and
// as a child of the document.
test('a highlight stays that one client merges while another undoes the same merge', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(tablet, 'second', { content: 'second first' } as Partial<Document>)
  await syncInTurn(tablet, phone)
  await removeHighlight(tablet, 'first')
  const removal = tablet.lastEvent()!
  await tablet.sync()

  // The phone already has the longer text from the sync before, so its own merge changes no words.
  // Only the new saved_at shows that it has touched 'second' again.
  await edit(phone, 'second', { saved_at: Date.now() })
  await removeHighlight(phone, 'first', HIGHLIGHTS_MERGED_EVENT_NAME)
  await tablet.undo.undoDocumentAction(removal, 'tap')
  await edit(tablet, 'second', { content: 'second' } as Partial<Document>)
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('first')).toMatchObject({ content: 'first' })
    expect((await documents.findOne(id))?.children).toContain('first')
  }
})

test('a highlight that was drawn longer, and short again, stays short where the answer is lost', async () => {
  const { phone, id } = await shareThreeHighlights()
  phone.goOffline()
  await edit(phone, 'first', { content: 'first and all' })
  await edit(phone, 'first', { content: 'first' })
  phone.goOnline()
  // The connection breaks after the push has gone out, so the phone cannot tell whether its edits
  // have arrived and has to try again. What it then finds at the server may be its own 'first and
  // all', which must not be taken for the text of somebody else.
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await phone.sync(5)
  expect(await readTexts(phone, id)).toEqual(['first', 'second', 'third'])
})

test('two clients that extend the same highlight in the same moment lose neither text', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await mergeInto(phone, 'second', 'first', 'first second')
  await mergeInto(tablet, 'second', 'third', 'second third')
  // Lets the phone sync between the tablet's pull and what the tablet does next, so the tablet
  // goes on with a state that has just become outdated. Syncing one after the other would not hit
  // that gap.
  afterNextPull(tablet, () => phone.sync(2))
  await tablet.sync(2)
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    // Both edits went to 'second', yet neither text contains the other, so overwriting would lose
    // words. Two highlights have to remain, while 'first' and 'third' are gone, having been taken
    // up.
    expect(await readTexts(client, id)).toEqual(['first second', 'second third'])
  }
})

test('a highlight that is made longer and then shorter without a connection stays short', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  phone.goOffline()
  await edit(phone, 'first', { content: 'first second' })
  await edit(phone, 'first', { content: 'first' })
  phone.goOnline()
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('first')).toMatchObject({ content: 'first' })
  }
})

// The phone's deletion of 'first' is older than the merge that makes 'first' the only place of the
// words of 'second'. The server must therefore accept the text even for a deleted highlight, or
// the tablet's undo would bring back the short one.
test('a highlight that another client deleted keeps the text that it takes up, whatever becomes of its document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  await phone.sync(2)
  await mergeInto(tablet, 'first', 'second', 'first second')
  // 'second' is not listed, because the merge has removed it already. The undo of this deletion
  // thus brings back 'first' and 'third', but not 'second'.
  await remove(tablet, [id, 'first', 'third'])
  const deletion = tablet.lastEvent()!
  await tablet.sync(7)
  expect(server.controls.readDocument(email, 'first')).toMatchObject({ content: 'first second' })
  await tablet.undo.undoDocumentAction(deletion, 'tap')
  await syncInTurn(tablet, phone)
  expect(await phone.documents.findOne('first')).toMatchObject({ content: 'first second' })
})

// The tablet undoes its merge in two steps, and the phone merges again in between. The second step
// shortens 'second' while the phone's deletion of 'first' relies on the long text, so 'second
// first' has to survive beside 'second'.
test('a text stays that one client merges again before another has undone all of its merge', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(tablet, 'second', { content: 'second first', saved_at: 2 } as Partial<Document>)
  const extension = tablet.lastEvent()!
  await removeHighlight(tablet, 'first', HIGHLIGHTS_MERGED_EVENT_NAME)
  const removal = tablet.lastEvent()!
  await syncInTurn(tablet, phone)
  // Undoes only the removal: 'first' is back, while 'second' still reads 'second first'. This
  // half-undone state is what the phone gets to see.
  await tablet.undo.undoDocumentAction(removal, 'tap')
  await syncInTurn(tablet, phone)

  await edit(phone, 'second', { saved_at: 3 })
  await removeHighlight(phone, 'first', HIGHLIGHTS_MERGED_EVENT_NAME)
  await tablet.undo.undoDocumentAction(extension, 'tap')
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    expect(await readTexts(client, id)).toEqual(['second', 'second first', 'third'])
  }
})

test('the undo of a merge leaves what another client has added to it since', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(phone, 'first', { content: 'first second' })
  const extension = phone.lastEvent()!
  await removeHighlight(phone, 'second')
  const removal = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  await mergeInto(tablet, 'first', 'third', 'first second third')
  await syncInTurn(tablet, phone)
  await phone.undo.undoDocumentAction(removal, 'tap')
  // On its own this would set 'first' back to its short text. The tablet has made it 'first second
  // third' since and removed 'third' for that, so shortening it would lose the words of 'third'.
  await phone.undo.undoDocumentAction(extension, 'tap')
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    expect(await readTexts(client, id)).toEqual(['first second third', 'second'])
  }
})

test('a passage that two clients highlight is one highlight, with the notes and tags of both', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const mark = async (client: TestClient, name: string) => {
    // The same for both clients, as is the text. The ids differ, so the match has to be found by
    // passage.
    const location = '0/2:0,0/2:9'
    const tags = { [name]: { name, created: Date.now() } }
    const highlight = { ...markText(id, name, 'a passage'), location, tags } as Document
    // Stores the highlight and lists it in the document in one event, so no other client can
    // receive one without the other.
    await client.documents.upsertAndModify(
      highlight,
      id,
      (document) => ({ ...document, children: [...document.children!, name] }),
      { eventName: 'highlight-created', userInteraction: 'tap' },
    )
    await writeNote(client, name, `note-${name}`)
  }
  await mark(phone, 'from-phone')
  await mark(tablet, 'from-tablet')
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    const highlights = await findHighlights(client, id)
    const ofPassage = highlights.filter(({ content }) => content === 'a passage')
    expect(ofPassage).toHaveLength(1)
    expect(ofPassage[0]!.children!.toSorted()).toEqual(['note-from-phone', 'note-from-tablet'])
    expect(Object.keys(ofPassage[0]!.tags!).sort()).toEqual(['from-phone', 'from-tablet'])
    // The phone syncs first, so its highlight is the one that stays, and the tablet's own gives
    // way even on the tablet.
    expect(await client.documents.findOne('from-tablet')).toBeNull()
  }
})

/**
 * In the order of the parameters of mergeInto after the client, so that a row can be spread into
 * the call.
 */
type Merge = [id: string, absorbedId: string, content: string]

// The phone's merge reaches the server first. In the first case it puts 'second' into 'first',
// while the tablet extends 'second' to 'second third': both long texts stay. In the last case each
// client has deleted what the other kept, and exactly one 'first second' must remain beside the
// untouched 'third'.
test.each<[string, Merge, Merge, string[]]>([
  [
    'the later one extends what the earlier one took up',
    ['first', 'second', 'first second'],
    ['second', 'third', 'second third'],
    ['first second', 'second third'],
  ],
  [
    'the later one takes up what the earlier one extended',
    ['second', 'third', 'second third'],
    ['first', 'second', 'first second'],
    ['first second', 'second third'],
  ],
  [
    'both extend the same one',
    ['second', 'first', 'first second'],
    ['second', 'third', 'second third'],
    ['first second', 'second third'],
  ],
  [
    'each takes up the other',
    ['first', 'second', 'first second'],
    ['second', 'first', 'first second'],
    ['first second', 'third'],
  ],
])('no text and no note is lost to two merges where %s', async (_, earlier, later, texts) => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await mergeInto(phone, ...earlier)
  await writeNote(phone, earlier[0], 'from-phone')
  await mergeInto(tablet, ...later)
  await writeNote(tablet, later[0], 'from-tablet')
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    const highlights = await findHighlights(client, id)
    expect(highlights.map(({ content }) => content).sort()).toEqual(texts)
    // Collected over all the highlights, because it is left open which of them ends up with which
    // note. Each note must appear exactly once.
    expect(highlights.flatMap(({ children }) => children).sort()).toEqual([
      'from-phone',
      'from-tablet',
    ])
  }
})

test('a highlight that is deleted in full knowledge of its merge stays deleted', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await mergeInto(phone, 'first', 'second', 'first second')
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await tablet.sync(3)
  // The tablet has pulled the merge by now, so it deletes the long text knowingly. This is the
  // counterpart to deletions made in ignorance of a merge, which must not cost any text.
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await phone.documents.findByIds(['first', 'second'])).toEqual([])
})

test('a tag that the merging client had not heard of passes to the longer highlight', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(tablet, 'second', { tags })
  await mergeInto(phone, 'first', 'second', 'first second')
  await syncInTurn(tablet, phone)
  expect((await tablet.documents.findOne('first'))?.tags).toEqual(tags)
})

test('a tag passes to the longer highlight also where its text has been sent and heard of before', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await edit(phone, 'first', { content: 'first second' })
  await syncInTurn(phone, tablet)
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(tablet, 'second', { tags })
  // The text went out in an earlier sync, so only this removal is left to tell of the merge. The
  // tag must find its way to 'first' without a change of text beside it.
  await removeHighlight(phone, 'second', HIGHLIGHTS_MERGED_EVENT_NAME)
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('second')).toBeNull()
    expect((await documents.findOne('first'))?.tags).toEqual(tags)
  }
})

test.each(['before', 'after'])(
  'a merge that arrives %s the deletion of its highlight and document waits in the Trash',
  async (order) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await removeHighlight(phone, 'first')
    await remove(phone, [id, 'second', 'third'])
    await mergeInto(tablet, 'first', 'second', 'first second')
    // 'before' sends the tablet's merge ahead of the phone's deletion, 'after' the other way
    // round. Both must end alike: the document stays deleted and lists 'first' again, although the
    // phone had removed that one separately.
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    const inTrash = await tablet.documents.findOne({ selector: { id, _deleted: true } })
    expect(inTrash?.children).toContain('first')
  },
)

// The phone replaces 'old' by 'new' on 'second', unaware that the tablet has merged it away. Both
// acts must follow the move: 'new' goes to 'first', and 'old' disappears from there.
test('a note that has moved to a longer highlight can still be replaced by who knew nothing of that', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await writeNote(phone, 'second', 'old')
  await phone.sync(7)
  await mergeInto(tablet, 'first', 'second', 'first second')
  await tablet.sync(7)
  await writeNote(phone, 'second', 'new')
  await remove(phone, ['old'])
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne('first'))?.children).toEqual(['new'])
  }
})

test.each<[string, (tablet: TestClient) => unknown]>([
  ['an extension', (tablet) => edit(tablet, 'second', { content: 'second third' })],
  [
    'an extension and an undo',
    async (tablet) => {
      await edit(tablet, 'second', { content: 'second third' })
      // Undoing this deletion restores the note as the tablet knows it, on 'second'. It must still
      // end up on 'first' alone.
      await remove(tablet, ['a-thought'])
      await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
    },
  ],
  [
    'a restore',
    async (tablet) => {
      // The tablet must hear of the merge first, since the selector below matches 'second' only
      // once it is deleted here.
      await tablet.sync(7)
      await tablet.documents.findAndIncrementalModify(
        { selector: { id: 'second', _deleted: true } },
        (highlight) => ({ ...highlight, _deleted: false }),
        { eventName: recoverDocumentEventName },
      )
    },
  ],
])(
  'a note that has moved to a longer highlight leaves the old one, which comes back by %s',
  async (_, bringBack) => {
    const { phone, tablet } = await shareThreeHighlights()
    await mergeInto(phone, 'first', 'second', 'first second')
    await phone.sync(7)
    await writeNote(tablet, 'second', 'a-thought')
    const pull = vi.spyOn(tablet.syncer.puller, 'consumeServerToForegroundUpdates')
    // With the pull doing nothing, the tablet sends its note but does not learn that 'second' is
    // gone or that the note has moved. It is restored before the last syncs, which need real
    // pulls.
    pull.mockResolvedValue()
    await tablet.sync()
    pull.mockRestore()
    await phone.sync(7)

    await bringBack(tablet)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findOne('first'))?.children).toEqual(['a-thought'])
      expect((await documents.findOne('second'))?.children).toEqual([])
    }
  },
)

// The tablet's deletion cannot name 'longer', which it never saw. The note it deleted moves there
// and has to remain, linked from both sides, although the document itself is gone on both clients.
test('a note that has moved to a highlight that its writer never saw stays for the restore of the document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'second', 'a-thought')
  await tablet.sync(7)
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await add(phone, markText(id, 'longer', 'first second'))
  await removeHighlight(phone, 'second')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toBeNull()
    expect((await documents.findOne('longer'))?.children).toEqual(['a-thought'])
    expect(await documents.findOne('a-thought')).toMatchObject({ parent: 'longer' })
  }
})

test('a highlight that was merged stays away when its document comes out of the Trash', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(tablet, [id, 'first', 'second', 'third'])
  await tablet.sync()
  // It sends everything before it pulls.
  const pull = vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await add(phone, markText(id, 'fourth'))
  // The tablet has deleted the document at the server already, but the phone, whose pull is
  // switched off, still edits it and adds a child that the deletion did not cover.
  await edit(phone, id, { children: ['first', 'second', 'third', 'fourth'] })
  await phone.sync()
  await edit(phone, 'third', { content: 'third fourth' } as Partial<Document>)
  await removeHighlight(phone, 'fourth', HIGHLIGHTS_MERGED_EVENT_NAME)
  await phone.sync(3)
  pull.mockRestore()
  await syncInTurn(phone, tablet)
  expect(server.controls.readDocument(email, 'third')).toMatchObject({ content: 'third fourth' })
  expect(server.controls.readDocument(email, 'fourth')).toHaveProperty('deleted_at')
  expect(server.controls.readDocument(email, id)?.children).not.toContain('fourth')
})

test('a highlight that was just made goes into a longer one, though another client has tagged that', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const pull = vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  const children = ['first', 'second', 'third']
  await add(phone, markText(id, 'fourth'))
  await edit(phone, id, { children: [...children, 'fourth'] })
  await phone.sync(3)
  await edit(tablet, 'third', { tags: { salt: { name: 'salt', created: Date.now() } } })
  await tablet.sync(3)
  // Used for both records of one call: the document gets its list without 'fourth', the highlight
  // gets the longer text.
  const merge = (document: Document): Document =>
    Object.assign({ ...document }, document.id === id ? { children } : { content: 'third fourth' })
  // Deletion and both changes form a single event here, unlike in mergeInto. The tablet's tag on
  // 'third' is unknown to the phone and must not cause the merge to be split into two highlights.
  await phone.documents.deleteAndModify(['fourth'], [id, 'third'], merge, {
    eventName: HIGHLIGHTS_MERGED_EVENT_NAME,
    userInteraction: 'tap',
  })
  await phone.sync(3)
  pull.mockRestore()
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    expect(await readTexts(client, id)).toEqual(['first', 'second', 'third fourth'])
  }
})

test('a note in the Trash outlives a merge by a client that had not heard of it', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(phone, 'second', 'a-thought')
  await remove(phone, [id, 'first', 'second', 'third', 'a-thought'])
  await mergeInto(tablet, 'first', 'second', 'first second')
  await syncInTurn(phone, tablet)
  const find = (id: string) => tablet.documents.findOne({ selector: { id, _deleted: true } })
  // The merge alone would drop 'second' from the document, but its note was deleted along with the
  // document. It must stay listed, or a restore would not bring the note back.
  expect((await find(id))?.children).toContain('second')
  expect((await find('second'))?.children).toEqual(['a-thought'])
})

test('two extensions of one highlight both stay, though its document is in the Trash', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await mergeInto(phone, 'second', 'first', 'first second')
  await remove(phone, [id, 'second', 'third'])
  await mergeInto(tablet, 'second', 'third', 'second third')
  await syncInTurn(phone, tablet)
  const read = (id: string) => server.controls.readDocument(email, id)
  const inTrash = await phone.documents.findOne({ selector: { id, _deleted: true } })
  // A text that had to move may sit in a highlight whose id is not known beforehand, so the search
  // goes through whatever the document lists.
  expect(inTrash!.children!.map((it) => read(it)?.content)).toContain('first second')
})

test('the undo of a merge keeps what another client has made of the highlight meanwhile', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(phone, 'second', { content: 'second third' })
  await syncInTurn(phone, tablet)
  await edit(phone, 'first', { content: 'first second third' })
  await removeHighlight(phone, 'second')
  const removal = phone.lastEvent()!
  await phone.sync(2)
  tablet.goOffline()
  // The tablet still starts from 'second third', as it has not heard of the phone's removal. Its
  // 'first second' and the restored 'second third' do not contain each other, so both are expected
  // beside 'first' and 'third'.
  await edit(tablet, 'second', { content: 'first second' })
  tablet.goOnline()
  await tablet.sync(2)
  await phone.undo.undoDocumentAction(removal, 'tap')
  await edit(phone, 'first', { content: 'first' })
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    expect(await readTexts(client, id)).toEqual(['first', 'first second', 'second third', 'third'])
  }
})

test('a highlight that another client has shortened comes back short with its document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(phone, 'first', { content: 'first second' })
  await syncInTurn(phone, tablet)
  tablet.goOffline()
  await remove(tablet, [id, 'first', 'second', 'third'])
  const deletion = tablet.lastEvent()!
  await edit(phone, 'first', { content: 'first' })
  await phone.sync()
  // The deletion remembers 'first' as 'first second'. The undo must bring the highlight back
  // without reviving that text, as the phone has shortened it in the meantime.
  await tablet.undo.undoDocumentAction(deletion, 'tap')
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const client of [phone, tablet]) {
    expect(await readTexts(client, id)).toEqual(['first', 'second', 'third'])
  }
})

test.each(['before it was tried', 'after it could not be sent'])(
  'a highlight that is extended without a connection, and taken back %s, is as another client has made it meanwhile',
  async (order) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    // Changes four fields that belong together, with a location that follows the text: 'first and
    // all' gives 1/13, 'first second' gives 1/12. A mixture of two versions therefore shows.
    const extend = (client: TestClient, content: string) =>
      edit(client, 'first', {
        content,
        html: `<p>${content}</p>`,
        location: `1/${content.length}`,
        saved_at: Date.now(),
      } as Partial<Document>)
    await extend(phone, 'first and all')
    if (order.startsWith('after')) {
      // Here the connection breaks before the push arrives, so the server never has the phone's
      // text, though the phone has tried to send it.
      server.controls.orderFault({ ...PUSH, dropConnection: 'before' })
      await phone.sync(1)
    }
    await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
    await extend(tablet, 'first second')
    await tablet.sync(2)
    const made = (await readLibrary(tablet)).documents['first']
    await syncInTurn(phone, tablet)
    for (const client of [phone, tablet]) {
      expect(await readTexts(client, id)).toEqual(['first second', 'second', 'third'])
      // Compares the whole record, not only the text, so no html, location or saved_at from the
      // phone's undone extension may remain in it.
      expect((await readLibrary(client)).documents['first']).toEqual(made)
    }
  },
)
