/*
 * Each test signs in clients against one test server, lets them change tags, queries or views
 * before they have heard of each other, syncs them, and checks what they end up with. A renaming
 * has to reach documents and queries that another device touched meanwhile, while a tag that was
 * merely swapped, removed or replaced must not be taken for renamed. The order of the steps is the
 * substance of a test: a change made before a sync is made in ignorance of the other device. Lost
 * answers are ordered before the sync that they are to hit.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { TestClient } from '#/syncing/testClient.node'
import {
  add,
  edit,
  email,
  makeDocument,
  PUSH,
  readServerLibrary,
  server,
  setUpDevices,
  signIn,
  syncInTurn,
} from '#/syncing/testDevices.node'

setUpDevices({ documents: 5 })

/**
 * The creation time is fixed, so a tag that is spread from this one with another name differs from
 * it by the name alone.
 */
const history = { name: 'history', created: 1_700_000_000_000 }
const rename = (client: TestClient) =>
  client.renameTag({
    prevTagName: 'history',
    newTagName: 'antiquity',
    options: { userInteraction: 'tap' },
  })

/**
 * The view has to exist already, by shareView or by an earlier update, or the callback throws. The
 * void keeps the assigned string from becoming the callback's return value.
 */
const ask = (client: TestClient, query: string) =>
  client.updateState(({ persistent }) => void (persistent.filteredViews!['view']!.query = query), {
    eventName: 'query-edited',
    userInteraction: 'tap',
  })

/**
 * The view is put on the server before either device signs in, so both start from the same query
 * and neither has a change of its own to send.
 */
async function shareView(query: string) {
  // An entry without a query sits beside the real view, so whatever goes through the views and
  // reads their queries has to cope with its absence.
  const malformed = { id: 'malformed' } as never
  server.controls.changeState(email, {
    filteredViews: { view: { id: 'view', name: '', query }, malformed },
  })
  const [phone, tablet] = [await signIn(), await signIn()]
  // Both devices are compared in one assertion, so a failure shows whether they disagree with each
  // other or are both wrong.
  const expectQuery = (expected: string) =>
    expect([phone, tablet].map((it) => it.persistent.filteredViews!['view']!.query)).toEqual([
      expected,
      expected,
    ])
  return { phone, tablet, expectQuery }
}

// Both edits have to survive: the tag's new name from the phone, and the minutes condition from
// the tablet, which replaced in:inbox. The tablet typed tag:history without quotes, yet the result
// reads tag:"antiquity", as a renaming writes it.
test.each(['phone', 'tablet'])(
  'a query that is edited while another device renames its tag, when the %s syncs first',
  async (first) => {
    const { phone, tablet, expectQuery } = await shareView('tag:history AND in:inbox')
    await rename(phone)
    await ask(tablet, 'tag:history AND minutes__lt:30')
    await (first === 'phone' ? syncInTurn(phone, tablet) : syncInTurn(tablet, phone))
    expectQuery('tag:"antiquity" AND minutes__lt:30')
  },
)

// In the first row history goes and cooking comes while the shape stays the same, which looks just
// like a renaming. As no tag was renamed, the typed text has to arrive letter by letter, even when
// it is sent twice.
test.each([
  ['tag:history OR tag:travel', 'tag:travel OR tag:cooking'],
  ['tag:shortlist AND tag__not:cooking', 'tag:cooking AND tag__not:shortlist'],
])('a query stays as it is typed, though it only swaps the tags of "%s"', async (before, typed) => {
  const { phone, tablet, expectQuery } = await shareView(before)
  await ask(phone, typed)
  // The same change is sent once more.
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await syncInTurn(phone, tablet)
  expectQuery(typed)
})

// The tablet asks first and also syncs first, so the phone's later query meets a changed one on
// the server. In the second row history gave way to cooking there; the later query still says
// history, and must not come out as tag:cooking AND in:inbox.
test.each([
  ['tag:history', 'tag:cooking', 'tag:travel'],
  ['tag:history', 'tag:cooking', 'tag:history AND in:inbox'],
  ['tag:"history" OR tag:"travel"', 'tag:"travel" OR tag:"cooking"', 'tag:"travel"'],
])('the later of two queries for "%s" stays as it is typed', async (before, earlier, later) => {
  const { phone, tablet, expectQuery } = await shareView(before)
  await ask(tablet, earlier)
  await ask(phone, later)
  await syncInTurn(tablet, phone)
  expectQuery(later)
})

// Taking back a renaming restores only the name, so the tablet's in:later remains beside
// tag:"history". Taking back a whole query that the tablet has since replaced changes nothing:
// in:later stays, and tag:history does not return.
test.each<[string, (client: TestClient) => Promise<unknown>, string, string]>([
  ['a renaming', rename, 'tag:"antiquity" AND in:later', 'tag:"history" AND in:later'],
  ['a query', (phone) => ask(phone, 'in:inbox'), 'in:later', 'in:later'],
])(
  'who takes %s back leaves what others have made of it',
  async (_, changeQuery, made, expected) => {
    const { phone, tablet, expectQuery } = await shareView('tag:history')
    await changeQuery(phone)
    // It is read right after the change, before another event of the phone can become the last
    // one.
    const change = phone.lastEvent()!
    await syncInTurn(phone, tablet)
    await ask(tablet, made)
    await syncInTurn(tablet, phone)
    await phone.undo.undoDocumentAction(change, 'click')
    await syncInTurn(phone, tablet)
    expectQuery(expected)
  },
)

// Only the known document has the tag on the phone when it renames; the late one got it on the
// tablet. With two names the chain is history, antiquity, old times, and both documents have to
// end with old times alone.
test.each([
  ['once', ['antiquity']],
  ['twice', ['antiquity', 'old times']],
])(
  'a document that another device has tagged meanwhile follows a tag that is renamed %s',
  async (_, names) => {
    const [phone, tablet] = [await signIn(), await signIn()]
    await add(phone, { ...makeDocument('known'), tags: { history } })
    await add(phone, makeDocument('late'))
    await syncInTurn(phone, tablet)
    await edit(tablet, 'late', { tags: { history } })
    // The tag is sent before the phone renames, but the phone does not sync in between and so
    // renames without knowing of it.
    await tablet.sync(3)
    let prevTagName = 'history'
    // Each renaming starts from the name that the one before it gave. After the loop prevTagName
    // holds the last name, which the expectation below relies on.
    for (const newTagName of names) {
      await phone.renameTag({ prevTagName, newTagName, options: { userInteraction: 'tap' } })
      prevTagName = newTagName
    }
    await syncInTurn(phone, tablet)
    for (const { documents } of [phone, tablet]) {
      const tagged = await documents.findByIds<Document>(['known', 'late'])
      expect(tagged.map(({ tags }) => Object.keys(tags!))).toEqual([[prevTagName], [prevTagName]])
    }
  },
)

// The tablet's new view is no edit of something that the renaming touched: it is added whole, with
// the old name in it. It has to be corrected whichever device syncs first, along with the view
// that both knew.
test.each(['phone', 'tablet'])(
  'a view that another device makes of a tag follows its renaming, when the %s syncs first',
  async (first) => {
    const { phone, tablet, expectQuery } = await shareView('tag:history')
    await add(phone, { ...makeDocument('tagged'), tags: { history } })
    await syncInTurn(phone, tablet)
    await rename(phone)
    await tablet.updateState(
      ({ persistent }) => {
        persistent.filteredViews!['new'] = { id: 'new', name: 'New', query: 'tag:"history"' }
      },
      { eventName: 'view-made', userInteraction: 'tap' },
    )
    await (first === 'phone' ? syncInTurn(phone, tablet) : syncInTurn(tablet, phone))
    expectQuery('tag:"antiquity"')
    for (const { persistent } of [phone, tablet]) {
      expect(persistent.filteredViews!['new']!.query).toBe('tag:"antiquity"')
    }
  },
)

// The view is added with one query and changed before anything is sent, so the addition and the
// change wait together. When they are sent again after the lost answer, the query of the addition
// must not win over the later one.
test.each<[string, (client: TestClient) => Promise<unknown>, string]>([
  ['follows a renamed tag', rename, 'tag:"antiquity"'],
  ['gets another query', (phone) => ask(phone, 'in:inbox'), 'in:inbox'],
])('a new view that %s before it is sent keeps that though an answer is lost', async (...row) => {
  const [, changeQuery, expected] = row
  // With no views on the server, the one tested here can only come from the phone's own addition.
  server.controls.changeState(email, { filteredViews: {} })
  const [phone, tablet] = [await signIn(), await signIn()]
  await phone.updateState(
    ({ persistent }) => {
      persistent.filteredViews!['view'] = { id: 'view', name: 'New', query: 'tag:"history"' }
    },
    { eventName: 'view-made', userInteraction: 'tap' },
  )
  await changeQuery(phone)
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await syncInTurn(phone, tablet)
  for (const { persistent } of [phone, tablet]) {
    expect(persistent.filteredViews!['view']!.query).toBe(expected)
  }
})

// Names are used again shortly after they were given up. With two renamings, history becomes
// antiquity, then old times, then history again, while rome becomes latium and then italy. A
// document that is given rome afterwards has to keep it, although rome was renamed a moment ago.
test.each([
  ['a renaming', ['antiquity']],
  ['two renamings', ['antiquity', 'old times']],
  ['a renaming whose answer was lost', ['antiquity'], true],
])('soon after %s, the tag can be named back, and the old name given anew', async (...row) => {
  const [, names, isAnswerLost] = row
  const phone = await signIn()
  // It hides the outer helper of the same name, since this test needs other pairs than history and
  // antiquity.
  const rename = (prevTagName: string, newTagName: string) =>
    phone.renameTag({ prevTagName, newTagName, options: { userInteraction: 'tap' } })
  const rome = { name: 'rome', created: Date.now() }
  for (const id of ['one', 'two']) {
    await add(phone, { ...makeDocument(id), tags: { history, rome } })
  }
  await add(phone, makeDocument('three'))
  // Open for a while, the app pulls no more by itself.
  await phone.sync(28)
  if (isAnswerLost) {
    server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  }
  for (const [index, name] of names.entries()) {
    // For the first name the index is -1, which finds nothing, so the chain starts at history.
    await rename(names[index - 1] ?? 'history', name)
    await rename(['rome', 'latium'][index]!, ['latium', 'italy'][index]!)
    await phone.sync(2, { isPollDue: false })
  }
  // The last name goes back to the first, which closes the circle for documents one and two.
  await rename(names.at(-1)!, 'history')
  await edit(phone, 'three', { tags: { rome } })
  await phone.sync(3)
  // The server's copy is read, so a name that is right only on the phone does not pass.
  const { one, three } = (await readServerLibrary()).documents
  expect([one, three].map(({ tags }) => Object.keys(tags).sort())).toEqual([
    ['history', names.length > 1 ? 'italy' : 'latium'],
    ['rome'],
  ])
})

// Here the account has no collection of views at all, unlike an empty one, so the collection
// itself has to reach the server with its first view.
test('the first view of an account that was left without any is sent', async () => {
  server.controls.changeState(email, { filteredViews: undefined })
  const [phone, tablet] = [await signIn(), await signIn()]
  const view = { id: 'view', name: 'New', query: 'tag:"history"' }
  await phone.updateState(
    ({ persistent }) => {
      // The collection and the view are made in the same update, since the view can't be set on
      // undefined.
      persistent.filteredViews ??= {}
      persistent.filteredViews['view'] = view
    },
    { eventName: 'view-made', userInteraction: 'tap' },
  )
  await syncInTurn(phone, tablet)
  expect(tablet.persistent.filteredViews).toEqual({ view })
})

// The tablet's edits reach the server first. The renaming then has to tell a document that lost
// the tag from one that was only changed elsewhere: untagged stays without tags, while retitled
// and tagged get the new name.
test('a tag that another device has taken off does not come back under its new name', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  for (const id of ['untagged', 'retitled']) {
    await add(phone, { ...makeDocument(id), tags: { history } })
  }
  await add(phone, makeDocument('tagged'))
  await syncInTurn(phone, tablet)

  await edit(tablet, 'untagged', { tags: {} })
  await edit(tablet, 'retitled', { title: 'Rome' })
  await edit(tablet, 'tagged', { title: 'Athens' })
  // This tag and its renaming both wait on the phone while the tablet's title for the same
  // document is already on the server.
  await edit(phone, 'tagged', { tags: { history } })
  await rename(phone)
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    const found = await documents.findByIds(['untagged', 'retitled', 'tagged'])
    expect(Object.fromEntries(found.map(({ id, tags }) => [id, Object.keys(tags!)]))).toEqual({
      untagged: [],
      retitled: ['antiquity'],
      tagged: ['antiquity'],
    })
  }
})

// The renaming is on the server before the tablet does anything, so each of its changes arrives
// with an outdated name: a tag, a new document, a new view, a query, an undone tag and a removed
// one.
test('who tags documents without having heard of a renaming gives them the new name', async () => {
  const { phone, tablet, expectQuery } = await shareView('tag:travel')
  for (const id of ['first', 'second']) {
    await add(phone, { ...makeDocument(id), tags: { history } })
  }
  await add(phone, makeDocument('late'))
  await add(phone, makeDocument('taken back'))
  await syncInTurn(phone, tablet)
  await rename(phone)
  await phone.sync(3)

  await edit(tablet, 'late', { tags: { history } })
  await add(tablet, { ...makeDocument('new'), tags: { history } })
  await tablet.updateState(
    ({ persistent }) => {
      persistent.filteredViews!['new'] = { id: 'new', name: 'New', query: 'tag:"history"' }
    },
    { eventName: 'view-made', userInteraction: 'tap' },
  )
  await ask(tablet, 'tag:history AND in:later')
  await edit(tablet, 'taken back', { tags: { history } })
  await tablet.sync(1, { isPollDue: false })
  // The tagging was the tablet's last event, so this takes off the old name. The document must not
  // keep the tag under the new name either.
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  // The tablet removes history, while the server already has antiquity on this document. The
  // removal has to hit the renamed tag.
  await edit(tablet, 'second', { tags: {} })
  await syncInTurn(tablet, phone)
  for (const { documents, persistent } of [phone, tablet]) {
    const found = await documents.findByIds(['first', 'second', 'late', 'new', 'taken back'])
    expect(Object.fromEntries(found.map(({ id, tags }) => [id, Object.keys(tags!)]))).toEqual({
      first: ['antiquity'],
      second: [],
      late: ['antiquity'],
      new: ['antiquity'],
      'taken back': [],
    })
    expect(persistent.filteredViews!['new']!.query).toBe('tag:"antiquity"')
  }
  expectQuery('tag:"antiquity" AND in:later')
})

/** No other document has it. */
const rome = { ...history, name: 'rome' }

// Documents move from rome to antiquity by separate edits. In the first row the new tags were
// created nine seconds apart, and in the second the third document keeps rome. Neither amounts to
// a renaming, so a late rome stays rome.
test.each([
  ['one by one', { first: 0, second: 9000, third: 18_000 }],
  ['in part', { first: 0, second: 0 }],
])('a tag is not taken for renamed where others have sorted its documents %s', async (_, times) => {
  const [phone, tablet] = [await signIn(), await signIn()]
  for (const id of ['first', 'second', 'third']) {
    await add(phone, { ...makeDocument(id), tags: { rome } })
  }
  await add(phone, makeDocument('late'))
  await syncInTurn(phone, tablet)
  for (const [id, time] of Object.entries(times)) {
    const antiquity = { name: 'antiquity', created: history.created + time }
    await edit(phone, id, { tags: { antiquity } })
  }
  await phone.sync(3)
  await edit(tablet, 'late', { tags: { rome } })
  await syncInTurn(tablet, phone)
  expect(Object.keys((await phone.documents.findOne<Document>('late'))!.tags!)).toEqual(['rome'])
})

// Each string lists the tags of one document, before and after. When rome and greece both give way
// to hellas on the same two documents, rome is left alone. When a third document had only greece
// and got hellas too, greece counts as renamed and rome still does not. In the fourth row hellas
// also goes to a document that never had rome.
test.each([
  ['the same documents', ['rome greece', 'rome greece'], ['hellas', 'hellas'], 'rome'],
  [
    'these and others',
    ['rome greece', 'rome greece', 'greece'],
    ['hellas', 'hellas', 'hellas'],
    'rome',
  ],
  [
    'these and others',
    ['rome greece', 'rome greece', 'greece'],
    ['hellas', 'hellas', 'hellas'],
    'greece',
  ],
  ['a whole list', ['rome', 'rome', ''], ['hellas', 'hellas', 'hellas'], 'rome'],
  ['the Shortlist', ['rome', 'rome'], ['shortlist', 'shortlist'], 'rome'],
])('a tag follows only its own renaming where %s got another', async (_, before, after, name) => {
  const [phone, tablet] = [await signIn(), await signIn()]
  // Splitting an empty string gives one empty name, which the filter drops, so '' means no tags.
  // All tags share one creation time, which therefore can't tell them apart.
  const makeTags = (names: string) =>
    Object.fromEntries(
      names
        .split(' ')
        .filter(Boolean)
        .map((name) => [name, { ...history, name }]),
    )
  for (const [index, names] of before.entries()) {
    await add(phone, { ...makeDocument(`known${index}`), tags: makeTags(names) })
  }
  await add(phone, makeDocument('late'))
  await syncInTurn(phone, tablet)
  for (const [index, names] of after.entries()) {
    await edit(phone, `known${index}`, { tags: makeTags(names) })
  }
  await phone.sync(3)
  await edit(tablet, 'late', { tags: makeTags(name) })
  await syncInTurn(tablet, phone)
  const { tags } = (await phone.documents.findOne<Document>('late'))!
  // Only the row that tags the late document with greece expects another name, hellas; the others
  // expect the tag as it was given.
  expect(Object.keys(tags!)).toEqual([name === 'greece' ? 'hellas' : name])
})
