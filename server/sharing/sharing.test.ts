/*
 * Plays the sharing features through a running server: accounts act through `TestClient`, while
 * public pages are fetched without a session, as a stranger would. The tests share one server, so
 * what one writes is still there for the next, and each uses ids of its own for what it adds. The
 * sample document with scripts is looked up in the "edge" account by several tests, so the last
 * one, which deletes that account, has to stay last. Two tests need no server and call
 * `linkPlayers` and `markPassages` directly.
 */
import { expect, test, vi } from 'vitest'
import { linkPlayers } from '../content/embedPlayers'
import type { Document } from '../library/documentTypes'
import type { PatchOperation } from '../library/patchJson'
import { provideTestServer, TestClient } from '../testClient'
import { markPassages } from './markPassages'

/**
 * `host.server` is set only once the tests are about to run, so it is read inside them and not up
 * here.
 */
const host = provideTestServer()

test('a public address shows the document of who shared it first, whoever else has one of its id', async () => {
  const newcomers = ['new@ombrel.example', 'staff@ombrel.example'].map(
    (email) => new TestClient(host.server, email),
  )
  const ids: string[] = []
  for (const client of newcomers) {
    await client.runJob('set-up-new-space')
    ids.push(...Object.keys((await client.pull()).documents))
  }
  // A set drops repeated ids, so a starter document with the same id in both accounts would count
  // once and the sum would fall short of six.
  expect(new Set(ids).size).toBe(6)

  // Writes the whole document each time, so a second call for the same account replaces the first.
  // A `sharedAt` of null ends the sharing but keeps the document.
  const put = (client: TestClient, title: string, sharedAt: number | null) => {
    const value = { id: 'twin', category: 'article', saved_at: 1, title, sharedAt }
    return client.push([{ op: 'add', path: '/documents/twin', value }])
  }
  const open = async () => (await fetch(`${host.server.address}/ombrel/shared/twin`)).text()
  // Both accounts hold a document "twin", so both lead to the same public address. The order of
  // the two calls of `put` below decides whose it is.
  const [owner, older] = [newcomers[0]!, new TestClient(host.server)]
  await put(owner, 'The first', 1)
  await put(older, 'Another', 1)
  expect(await open()).toContain('<h1>The first</h1>')
  // The address stays noted for the first owner even after the document is withdrawn. It then
  // shows nothing, rather than passing to the other account, whose "twin" is still shared.
  await put(owner, 'The first', null)
  expect(await open()).not.toContain('Another')
})

test('a shared view can be added by others until it is withdrawn, and only its owner changes it', async () => {
  // The jobs refused further down fail on purpose, and their errors would only clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const owner = new TestClient(host.server)
  const reader = new TestClient(host.server, 'staff@ombrel.example')
  const view = { id: 'view1', name: 'Über Brot & Käse', query: 'tag:cooking' }
  await owner.push([{ op: 'add', path: '/filteredViews/view1', value: view }])
  const add = () => reader.fetch('/ombrel/add_bundle/view1?should_redirect=false')
  // Having the view is not enough: until its owner has run the job that shares it, others get a
  // 404.
  expect((await add()).status).toBe(404)

  await owner.runJob('update-bundle', { filtered_view_id: 'view1', enabled: true })
  const added = await add()
  expect(decodeURIComponent(added.headers.get('x-ombrel-bundle-public-name')!)).toBe(view.name)
  // The copy has an id of its own, by which it is found among the reader's views.
  const id = added.headers.get('x-ombrel-filter-view-id')!
  expect((await reader.pull()).filteredViews?.[id]).toMatchObject({
    name: view.name,
    query: view.query,
  })

  // The reader now has a view with the same id but another name. If the job looked only at the id,
  // this one could take the place of the shared view, or end its sharing.
  const other = { ...view, name: 'Something else' }
  await reader.push([{ op: 'add', path: '/filteredViews/view1', value: other }])
  for (const enabled of [true, false]) {
    const change = reader.runJob('update-bundle', { filtered_view_id: 'view1', enabled })
    // `runJob` throws with the status in its message, so "failure" means that the job ran and was
    // refused, not that it never came to run.
    await expect(change).rejects.toThrow('failure')
  }
  expect((await add()).headers.get('x-ombrel-bundle-public-name')).toBe(
    encodeURIComponent(view.name),
  )

  // The view is removed before its sharing is ended, which shows that an owner can still withdraw
  // what is no longer in the library.
  await owner.push([{ op: 'remove', path: '/filteredViews/view1' }])
  await owner.runJob('update-bundle', { filtered_view_id: 'view1', enabled: false })
  expect((await add()).status).toBe(404)
})

test('the public page of a document shows only while it is shared, and runs nothing', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const hostile = Object.values((await client.pull()).documents).find(({ title }) =>
    title?.startsWith('It tries to run scripts'),
  )!
  const open = () => fetch(`${host.server.address}/ombrel/shared/${hostile.id}`)
  expect((await open()).status).toBe(404)
  // Sets this one field and leaves the rest of the sample document as it was.
  await client.push([{ op: 'add', path: `/documents/${hostile.id}/sharedAt`, value: Date.now() }])
  const page = await (await open()).text()
  // The harmless sentence must be there too, as an empty page would also pass the check for
  // scripts.
  expect(page).toContain('Nothing on this page may run.')
  expect(page).not.toMatch(/hacked|onload|alert/)
})

test('who saves the public page of a text has its author and its day', async () => {
  // The empty string becomes undefined, which makes `TestClient` fall back to the main account.
  const [owner, friend] = ['', 'staff@ombrel.example'].map(
    (email) => new TestClient(host.server, email || undefined),
  ) as [TestClient, TestClient]
  // Months count from 0, so this is 3 February 1887. It lies before 1970 and is thus a negative
  // number, which the page has to turn into a day and the saving back into the same number.
  const known = { title: 'Ice', author: 'Ann Lee', published_date: Date.UTC(1887, 1, 3) }
  const value = { id: 'ice', category: 'article', saved_at: 1, sharedAt: 1, ...known }
  await owner.push([{ op: 'add', path: '/documents/ice', value }])
  const url = `${host.server.address}/ombrel/shared/ice`
  await friend.post('/ombrel/api/add/', { url })
  // The page is fetched in the background, so the friend's library is read only after the jobs are
  // done.
  await host.server.controls.finishJobs()
  const { documents } = await friend.pull()
  expect(Object.values(documents).find((it) => it.url === url)).toMatchObject(known)
})

test('a shared PDF can be opened as long as it is shared, and only where it is one', async () => {
  const client = new TestClient(host.server)
  for (const name of ['report.pdf', 'surveyors-apprentice.epub']) {
    const sample = await fetch(`${host.server.address}/samples/${name}`)
    await client.upload(name, Buffer.from(await sample.arrayBuffer()))
  }
  const { documents } = await client.pull()
  const open = (path: string) => fetch(`${host.server.address}/ombrel/shared/${path}`)
  const statuses: number[][] = []
  for (const category of ['pdf', 'epub']) {
    const { id } = Object.values(documents).find((it) => it.category === category)!
    const before = await open(`${id}/file`)
    await client.push([{ op: 'add', path: `/documents/${id}/sharedAt`, value: 1 }])
    const [page, file] = [await (await open(id)).text(), await open(`${id}/file`)]
    // The page must offer the file exactly when the file can be opened, which holds for both
    // kinds: a link and an answer for the PDF, neither for the EPUB.
    expect(page.includes(`/ombrel/shared/${id}/file`)).toBe(file.ok)
    statuses.push([before.status, file.status])
  }
  // One row for each kind, with the status before and after sharing. Sharing opens the PDF, while
  // the EPUB stays at 404.
  expect(statuses).toEqual([
    [404, 200],
    [404, 404],
  ])
})

test('a film within a text is a link on its public page', () => {
  const player = '<embed title="Cells" src="https://www.youtube.com/embed/a-1?x=2">'
  const link = '<p><a href="https://www.youtube.com/watch?v=a-1&x=2">Cells</a></p>'
  expect(linkPlayers(player)).toBe(link)
  // A text that has both the player and a link to the same film ends up with one link, not two.
  expect(linkPlayers(player + link)).toBe(link)
  // This address can't be parsed, and is shown as it stands instead of making the whole page fail.
  expect(linkPlayers('<embed src="https://[broken">')).toContain('>https://[broken</a>')
})

test('the public page of a document shows its highlights and notes, and escapes them', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const shared = Object.values((await client.pull()).documents).find(({ title }) =>
    title?.startsWith('It tries to run scripts'),
  )!
  const add = (id: string, fields: Partial<Document>): PatchOperation => ({
    op: 'add',
    path: `/documents/${id}`,
    value: { id, saved_at: 1, ...fields },
  })
  // A highlight is tied to its document from both sides, by `parent` and by `children`, so the
  // document's list is written along with the highlights. The note hangs on "h1" in the same way.
  await client.push([
    add('h1', { category: 'highlight', parent: shared.id, content: 'may run', children: ['n1'] }),
    add('n1', { category: 'note', parent: 'h1', content: 'Why <script>so</script> much?' }),
    add('h2', { category: 'highlight', parent: shared.id, content: 'No <i>longer</i> there' }),
    { op: 'add', path: `/documents/${shared.id}/children`, value: ['h1', 'h2'] },
    { op: 'add', path: `/documents/${shared.id}/sharedAt`, value: 1 },
  ])
  const page = await (await fetch(`${host.server.address}/ombrel/shared/${shared.id}`)).text()
  // "h1" occurs in the text and is marked there. "h2" does not, so it can only appear in the list
  // below, with its tags shown as plain characters.
  expect(page).toContain('Nothing on this page <mark>may run</mark>.')
  expect(page).toContain('Why &lt;script&gt;so&lt;/script&gt; much?')
  expect(page).toContain('No &lt;i&gt;longer&lt;/i&gt; there')
})

test('the public page parts the items, cells and lines of highlights, shows pictures, and names the author as the owner does', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  // With `as const` the category keeps its literal type, which the type of a document asks for.
  const item = { saved_at: 1, category: 'highlight', parent: 'shared', content: 'as one' } as const
  // Each row has an id, the fields of the highlight and the HTML expected for it. Loose cells and
  // items get the table or list they lack, and a list starts at the number in the markdown, as "2.
  // Run" gives `start="2"`. A line break counts only if the markdown has it too: "code" keeps its
  // lines, while in "text" the markdown has a space there, so the break is mere wrapping.
  const passages: [string, Partial<Document>, string][] = [
    ['cells', { html: '<tr><td>Name</td><td>12</td></tr>' }, '<table><tr><td>Name</td>'],
    ['items', { html: '<li>Alpha<ul><li>one</li></ul></li>' }, '<ul><li>Alpha<ul><li>one</li>'],
    ['steps', { html: '<li>Run</li>', markdown: '2.  Run' }, '<ol start="2"><li>Run</li></ol>'],
    [
      'steps and text',
      { html: '<ol><li>Run</li></ol><p>Wait.</p>', markdown: '3.  Run\n\nWait.' },
      '<ol start="3"><li>Run</li></ol><p>',
    ],
    ['answer', { html: '<details><p>Yes</p></details>' }, '<details open="open"><p>Yes</p>'],
    [
      'code',
      { html: '<b>if</b> x:\n  y', markdown: '**if** x:\n  y' },
      '"lines"><b>if</b> x:\n  y<',
    ],
    ['text', { html: 'hard\nwrapped', markdown: 'hard wrapped' }, 'class="">hard\nwrapped'],
    ['picture', { html: 'A <img src="/b.png" onerror="alert()"> b' }, 'A <img src="/b.png" /> b'],
  ]
  // No text is stored for this document, so what the page shows of the passages comes from the
  // list of highlights and not from marks in a text.
  const shared = {
    id: 'shared',
    category: 'pdf',
    saved_at: 1,
    sharedAt: 1,
    title: 'Shared',
    author: 'Old Name',
    overrides: { author: 'New <Name>' },
    children: passages.map(([id]) => id),
  }
  await client.push([
    { op: 'add', path: '/documents/shared', value: shared },
    ...passages.map(([id, fields]): PatchOperation => {
      return { op: 'add', path: `/documents/${id}`, value: { ...item, id, ...fields } }
    }),
  ])
  const page = await (await fetch(`${host.server.address}/ombrel/shared/shared`)).text()
  for (const [, , shown] of passages) {
    expect(page).toContain(shown)
  }
  // The overridden author, the plain content of passages that have HTML, and the picture's handler
  // must all be gone.
  expect(page).not.toMatch(/Old Name|as one|onerror/)
  expect(page).toContain('New &lt;Name&gt;')
  expect(page).toContain('can’t be shown here')
})

// Each row has a name, the text, the highlights and the marked text. A passage that crosses tags
// gets one mark per stretch of text, so that the tags stay properly nested. Of two equal passages
// the one nearer to `offset` wins: "One" starts at 0 and at 8, and 7 is closer to 8. White space
// and hyphens may differ from the text, and the last row tries this on 400,000 characters.
test.each([
  [
    'across paragraphs',
    '<p>One <b>bold</b> word.</p> <p>It costs 3 (or 4).</p>',
    [{ content: 'bold word.\n\nIt costs 3 (or' }],
    '<p>One <b><mark>bold</mark></b><mark> word.</mark></p> <p><mark>It costs 3 (or</mark> 4).</p>',
  ],
  [
    'the nearest of equal ones',
    '<p>One day.</p><p>One &lt; two.</p>',
    [{ content: 'One', offset: 7 }, { content: '< two' }],
    '<p>One day.</p><p><mark>One</mark> <mark>&lt; two</mark>.</p>',
  ],
  [
    'with another hyphen',
    '<p>Some real-world data.</p>',
    [{ content: 'realworld data' }],
    '<p>Some <mark>real-world data</mark>.</p>',
  ],
  [
    'as long as a book',
    `<p>Before ${'a '.repeat(200_000)}after</p>`,
    [{ content: 'a\n'.repeat(200_000) }],
    `<p>Before <mark>${'a '.repeat(200_000).trim()}</mark> after</p>`,
  ],
])('passages are marked in a text: %s', (_, html, highlights, marked) => {
  // The rows give only the fields that matter here, hence the cast.
  expect(markPassages(html, highlights as Document[])).toBe(marked)
})

test('a document goes to the reader device once, unless it is sent again on purpose', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const [id] = Object.keys((await client.pull()).documents)
  const send = async (force: boolean) =>
    (await client.post(`/ombrel/api/send_to_kindle/${id}`, { force })).json()
  // The three calls build on each other: the first notes the document as sent, the second meets
  // that note, and the third overrides it.
  expect(await send(false)).toEqual({ status: 'success' })
  expect(await send(false)).toEqual({ status: 'already_sent' })
  expect(await send(true)).toEqual({ status: 'success' })
})

test('what an account shared and was sent goes with its content', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const view = { id: 'view2', name: 'Clinics', query: 'tag:clinic' }
  await client.push([{ op: 'add', path: '/filteredViews/view2', value: view }])
  await client.runJob('update-bundle', { filtered_view_id: 'view2', enabled: true })
  // Leaves a mail in the account, so that the empty mailbox at the end means something.
  await client.runJob('generate-email-for-app-install')
  await client.post('/ombrel/delete_account', '')

  const added = await new TestClient(host.server).fetch('/ombrel/add_bundle/view2')
  expect(added.status).toBe(404)
  // Signs in with the same address after the deletion, so anything left under it would show. Pages
  // take the session from a cookie, not from the header that `TestClient` sends.
  const cookie = `ombrel_session=${host.server.controls.signIn('edge@ombrel.example')}`
  const mails = await fetch(`${host.server.address}/mails/`, { headers: { cookie } })
  expect(await mails.text()).toContain('Nothing yet.')
})
