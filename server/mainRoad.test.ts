/*
 * Runs a real server and speaks to it over HTTP as the apps do: pushing changes, pulling them
 * elsewhere, saving addresses and fetching the parsed text. Most tests share one host and its
 * data, so they use ids and addresses of their own and look only at those. Work that goes on after
 * an answer is awaited with finishJobs before its result is pulled. After a restart host.server is
 * read anew for a fresh client, which shows what has outlived the old process.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { ulid } from 'ulid'
import { expect, test, vi } from 'vitest'
import type { Content, Document } from './library/documentTypes'
import { FolderInUseError } from './records/lockFolder'
import { startServer } from './startServer'
import { provideTestServer, TestClient } from './testClient'
import { serveSite } from './testSite'

/**
 * The small page makes the eight documents of the first test spread over several answers: three,
 * three and two.
 */
const host = provideTestServer({ pageSize: 3 })

/**
 * The given fields come last and so win over the defaults. saved_at lies far in the past, which
 * lets a test see that a new save has moved it.
 */
const article = (id: string, fields = {}) => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  title: id,
  triage_status: 'later',
  source_specific_data: {},
  ...fields,
})

test('what one client pushes reaches another in pages, deletions included', async () => {
  const phone = new TestClient(host.server)
  const browser = new TestClient(host.server)
  // The leading zeros keep these keys from counting as array indices, which JavaScript would sort
  // by number. Object.keys therefore gives the order in which the documents came.
  const ids = Array.from({ length: 8 }, (_, index) => `0000000${index}`)
  // Pulled only for its time of last fetch, from which the next pull asks for what is new.
  const before = await browser.pull()

  const pushed = await phone.push(
    ids.map((id) => ({ op: 'add', path: `/documents/${id}`, value: article(id) })),
    [{ op: 'add', path: '/settings/defaultPage', value: 'feed' }],
  )
  expect(pushed.status).toBe(200)
  const news = await browser.pull(before.meta.time_of_last_fetch)
  expect(Object.keys(news.documents)).toEqual(ids)
  expect(news.documents[ids[0]!]).toEqual(article(ids[0]!))
  expect(news.settings.defaultPage).toBe('feed')

  await phone.push([
    { op: 'remove', path: `/documents/${ids[0]}` },
    { op: 'replace', path: `/documents/${ids[1]}/title`, value: 'New title' },
  ])
  // Only the two touched documents come. The removed one is among them with a deleted_at, since a
  // client that already holds it must learn that it is gone.
  const later = await browser.pull(news.meta.time_of_last_fetch)
  expect(Object.keys(later.documents)).toEqual(ids.slice(0, 2))
  expect(later.documents[ids[0]!]!.deleted_at).toBeGreaterThan(0)
  expect(later.documents[ids[1]!]!.title).toBe('New title')

  // Without a time the client starts from nothing, so the deleted document is left out and seven
  // remain.
  const full = await browser.pull()
  expect(Object.keys(full.documents)).toEqual(ids.slice(1))
  expect(await browser.pull(later.meta.time_of_last_fetch)).toMatchObject({ documents: {} })
})

test('a library travels packed', async () => {
  const { headers } = await new TestClient(host.server).fetch('/ombrel/api/state/')
  expect(headers.get('content-encoding')).toBe('gzip')
})

test('an event that comes again after a lost answer is applied once, also after a restart', async () => {
  const client = new TestClient(host.server)
  const id = ulid().toLowerCase()
  await client.push([{ op: 'add', path: `/documents/${id}`, value: article(id, { children: [] }) }])
  // The same body, with the same event id, is sent three times. A path ending in a hyphen appends
  // to the list, so each repeated application would leave one more h.
  const body = {
    events: [
      {
        id: ulid(),
        name: 'highlight-created',
        dataUpdates: {
          forwardPatch: [{ op: 'add', path: `/documents/${id}/children/-`, value: 'h' }],
        },
      },
    ],
  }
  // The connection drops after the server has done its work, so the client sees a failure although
  // the change was made.
  host.server.controls.orderFault({ path: '/ombrel/api/state/update/', dropConnection: 'after' })
  await expect(client.post('/ombrel/api/state/update/', body)).rejects.toThrow()
  // A known event is answered with success as well, else the client would go on sending it.
  expect((await client.post('/ombrel/api/state/update/', body)).status).toBe(200)

  // The ids of applied events must outlive the process, as an app may send again only after the
  // restart.
  await host.restart()
  const restarted = new TestClient(host.server)
  expect((await restarted.post('/ombrel/api/state/update/', body)).status).toBe(200)
  expect((await restarted.pull()).documents[id]!.children).toEqual(['h'])
})

test('changes still reach other clients after a restart with the clock set back', async () => {
  const id = ulid().toLowerCase()
  const push = (title: string) =>
    new TestClient(host.server).push([
      { op: 'add', path: `/documents/${id}`, value: article(id, { title }) },
    ])
  await push('before')
  const { meta } = await new TestClient(host.server).pull()
  // Say the last pull was at 12:00 and the clock now shows 11:00. A change stamped with the bare
  // clock would lie before the time that the client asks from, and would never reach it.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000)
  await host.restart()
  await push('after')
  const news = await new TestClient(host.server).pull(meta.time_of_last_fetch)
  expect(news.documents[id]?.title).toBe('after')
})

test('a saved address becomes a readable document', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/why-bread-needs-time?from=${'mail'.repeat(99)}`
  const { id } = (await (await client.post('/ombrel/api/add/', { url })).json()) as { id: string }
  // The second save of an address finds the document of the first, even before the page has been
  // read.
  const again = await client.post('/ombrel/api/add/', { url })
  expect(await again.json()).toEqual({ id })

  // The save is answered before the page is parsed, so title, author and the rest are there only
  // once the jobs are done.
  await host.server.controls.finishJobs()
  const document = (await client.pull()).documents[id]!
  expect(document).toMatchObject({
    url,
    category: 'article',
    triage_status: 'new',
    title: 'Why Good Bread Needs Time, and What the Time Does',
    author: 'Dr. Hanne Birk',
    site_name: 'Kitchen Physics',
    language: 'en',
    published_date: Date.parse('2025-01-15'),
  })
  // Nothing is known under 77. It still gets an entry, marked as failed and in the order asked
  // for, so one missing text does not spoil the answer for the others.
  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?${new URLSearchParams({ 'filter[id]': `${document.parsed_doc_id},77` })}`,
  )
  expect(data.map(({ status }) => status)).toEqual(['success', 'fail'])
  expect(data[0]!.html).toContain('<h2>2. The yeast breathes</h2>')
  expect(data[0]!.html).not.toContain('Accept everything')
})

test('a page that is saved again comes to the inbox as it is, also when it is asked for twice', async () => {
  const client = new TestClient(host.server)
  const url = 'https://read.example/long-ago'
  const old = article('old', {
    url,
    triage_status: 'archive',
    saved_at_history: [1_700_000_000_000],
    parsed_doc_id: 1,
  })
  // What the reader has added to the document has to survive the new save unchanged.
  const own = { tags: { work: { name: 'work' } }, readingPosition: { scrollDepth: 0.5 } }
  await client.push([{ op: 'add', path: '/documents/old', value: { ...old, ...own } }])
  const save = async () => (await client.post('/ombrel/api/add/', { url })).json()
  expect(await save()).toEqual({ id: 'old' })
  const { documents } = await client.pull()
  const savedAt = documents['old']!.saved_at
  expect(savedAt).toBeGreaterThan(old.saved_at)
  // The new time is appended to the history, and the same value stands in saved_at and
  // last_status_update.
  expect(documents['old']).toEqual({
    ...old,
    ...own,
    triage_status: 'new',
    saved_at: savedAt,
    saved_at_history: [old.saved_at, savedAt],
    last_status_update: savedAt,
  })

  // The document is in the inbox already, so asking again moves neither its time nor its history.
  await save()
  expect((await client.pull()).documents['old']).toEqual(documents['old'])
  await client.push([{ op: 'replace', path: '/documents/old/triage_status', value: 'archive' }])
  // Asked for before, by an app that ended without the answer.
  await client.post('/ombrel/api/add/', { url, waited_ms: 5000 })
  // The wish is five seconds old and the archiving is younger, so the later decision of the reader
  // stands. The next save has no wait and brings the page back.
  expect((await client.pull()).documents['old']!.triage_status).toBe('archive')
  await save()
  expect((await client.pull()).documents['old']!.triage_status).toBe('new')

  await client.push([{ op: 'remove', path: '/documents/old' }])
  // Deletion outweighs an older wish too: the late request must not create the page anew under
  // another id.
  await client.post('/ombrel/api/add/', { url, waited_ms: 5000 })
  const ofPage = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  expect(ofPage.filter((it) => !it.deleted_at)).toEqual([])
})

test('links that waited for a connection stand where and when they were saved, in whatever order they arrive', async () => {
  const client = new TestClient(host.server)
  const day = 86_400_000
  const known = article('known', { url: 'https://read.example/known', triage_status: 'archive' })
  await client.push([{ op: 'add', path: '/documents/known', value: known }])
  // The waits are neither sorted nor all believable. 700 days is taken for a wrong clock and
  // counts as no wait at all, hence the first 0 in the expected days.
  const waits = { second: 2 * day, first: 3 * day, known: day, clockWasWrong: 700 * day, now: 0 }
  // All requests run at once and may arrive in any order, but Promise.all returns the ids in the
  // order of waits.
  const ids = await Promise.all(
    Object.entries(waits).map(async ([name, waited_ms]) => {
      const url = `https://read.example/${name}`
      const saved = await client.post('/ombrel/api/add/', { url, waited_ms })
      return ((await saved.json()) as { id: string }).id
    }),
  )
  const { documents } = await client.pull()
  // Rounding to whole days swallows the moments that pass between saving and checking.
  const daysAgo = ids.map((id) => {
    const { saved_at, last_status_update, saved_at_history } = documents[id]!
    expect([last_status_update, saved_at_history!.at(-1)]).toEqual([saved_at, saved_at])
    return Math.round((Date.now() - saved_at) / day)
  })
  expect(daysAgo).toEqual([2, 3, 1, 0, 0])
})

test('a page that is saved from a newsletter is the one that is there, under the address that it had', async () => {
  const client = new TestClient(host.server)
  const url = 'https://read.example/river'
  const value = article('river', { url, triage_status: 'archive', parsed_doc_id: 1 })
  // This address differs from that of river only by its fragment, so two documents could answer
  // for the page.
  const twin = article('twin', { url: `${url}#end`, triage_status: 'archive', parsed_doc_id: 1 })
  await client.push([{ op: 'add', path: '/documents/river', value }])
  const save = async (address: string) =>
    (await client.post('/ombrel/api/add/', { url: address })).json()
  // The tracking parameter is ignored in the comparison, and the stored address stays as it was
  // instead of taking the parameter on.
  expect(await save(`${url}?utm_source=newsletter`)).toEqual({ id: 'river' })
  expect((await client.pull()).documents['river']).toMatchObject({ url, triage_status: 'new' })

  await client.push([{ op: 'add', path: '/documents/twin', value: twin }])
  // With both there, the document whose address is exactly the one asked for is chosen.
  expect(await save(url)).toEqual({ id: 'river' })
})

test.each([
  ['a post that was moved to the library', { category: 'rss' }, false],
  ['a post that went while the link was on its way', { category: 'rss' }, true],
  ['a letter', { category: 'email' }, false],
])('%s is not the page that its link leads to', async (_, fields, isDeleted) => {
  const client = new TestClient(host.server)
  const id = ulid().toLowerCase()
  const url = `https://read.example/${id}`
  const post = article(id, { ...fields, url, saved_at: Date.now(), children: ['highlight'] })
  await client.push([{ op: 'add', path: `/documents/${id}`, value: post }])
  if (isDeleted) {
    await client.push([{ op: 'remove', path: `/documents/${id}` }])
  }
  const save = async (waited_ms?: number) =>
    (await (await client.post('/ombrel/api/add/', { url, waited_ms })).json()) as { id: string }
  // The wait puts the wish before the deletion. For an article that would hold the save back, but
  // a deleted post says nothing about the page it links to.
  const saved = await save(isDeleted ? 5000 : undefined)
  // The second save must find the article that the first one made, and not make another beside the
  // post.
  expect(await save()).toEqual(saved)
  const { documents } = await client.pull()
  expect(documents[saved.id]).toMatchObject({ category: 'article', triage_status: 'new', url })
  // A full pull leaves out what was deleted. A post that is still there keeps all its fields, its
  // highlight included.
  expect(documents[id]).toEqual(isDeleted ? undefined : post)
})

test('a page that is deleted and then asked for again comes, also when the app ended meanwhile', async () => {
  const client = new TestClient(host.server)
  const url = 'https://read.example/changed-my-mind'
  const add = async (waited_ms?: number) =>
    (await (await client.post('/ombrel/api/add/', { url, waited_ms })).json()) as { id: string }
  const first = await add()
  await client.push([{ op: 'remove', path: `/documents/${first.id}` }])
  await setTimeout(20)
  // The deletion is about 20 ms old and the wish 10 ms, so the wish came later and counts. Without
  // the pause it would seem older than the deletion, and no page would come.
  const { id } = await add(10)
  // The deleted document is not revived; the page gets a new one.
  expect(id).not.toBe(first.id)
  expect((await client.pull()).documents[id]!.deleted_at).toBeUndefined()
})

test('a site without HTTPS is found when its address is typed without a beginning', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/why-bread-needs-time`
  const typed = url.replace('http://', '')
  const saved = await client.post('/ombrel/api/add/', { url: typed })
  const { id } = (await saved.json()) as { id: string }
  // No jobs are awaited here: the full address, with its beginning found, is in the document by
  // the time the save is answered.
  expect((await client.pull()).documents[id]!.url).toBe(url)
})

test('a document that the app saved itself is parsed from the page that the app saw', async () => {
  const client = new TestClient(host.server)
  const id = ulid().toLowerCase()
  const url = 'https://members.example/letter'
  const html = `<html lang="de"><title>Nur für Mitglieder</title><article>${'<p>Ein langer Satz, der für die Mitglieder geschrieben wurde, und noch einer dazu.</p>'.repeat(9)}</article></html>`
  await client.push([
    { op: 'add', path: `/documents/${id}`, value: article(id, { url, title: '' }) },
  ])
  // The page goes along with the job, as the server could not fetch what only members see. The
  // sentence has 13 words and stands there nine times, which makes the 117; the title is not
  // counted.
  await client.runJob('parse-new-document', { docId: id, large: { html } })
  expect((await client.pull()).documents[id]).toMatchObject({
    title: 'Nur für Mitglieder',
    language: 'de',
    word_count: 117,
  })
})

test('a document whose app ended before it asked for the text gets it when its address is saved again', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/why-bread-needs-time?half`
  // It has no parsed_doc_id, as when an app saved the document and ended before ordering its text.
  await client.push([{ op: 'add', path: '/documents/half', value: article('half', { url }) }])
  // The wish is older than the document itself, yet the missing text is still fetched.
  await client.post('/ombrel/api/add/', { url, waited_ms: 5000 })
  await host.server.controls.finishJobs()
  expect((await client.pull()).documents['half']).toMatchObject({ site_name: 'Kitchen Physics' })
})

test('a page whose reading was cut short is read after the next start', async () => {
  // Counts down with each request: the first takes it to 1 and is left hanging, the second takes
  // it to 0 and gets the page.
  let answersAt = 2
  const site = await serveSite((_, response) => {
    answersAt -= 1
    if (answersAt === 0) {
      response.end(`<title>At last</title><article>${'<p>A page, on a slow server.</p>'.repeat(9)}`)
    }
  })
  const url = `${site.address}/`
  const saved = await new TestClient(host.server).post('/ombrel/api/add/', { url })
  const { id } = (await saved.json()) as { id: string }

  // Ends the server while its first request is still open. The unfinished reading has to be on
  // record for the next start to take it up.
  await host.restart()
  await host.server.controls.finishJobs()
  // Closed only after the jobs, since the second reading needs the site.
  site.close()
  expect((await new TestClient(host.server).pull()).documents[id]!.title).toBe('At last')
})

test('an address that cannot be read ends as failed and keeps its address as title', async () => {
  // A failed reading is expected here, so its warning is kept out of the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const client = new TestClient(host.server)
  const url = `${host.server.address}/nothing-here`
  const { id } = (await (await client.post('/ombrel/api/add/', { url })).json()) as { id: string }
  await host.server.controls.finishJobs()
  const { title, parsed_doc_id } = (await client.pull()).documents[id]!
  expect(title).toBe(url)
  // The failure is told in the entry's status, while the request for the content itself succeeds.
  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
  )
  expect(data[0]!.status).toBe('fail')
})

test.each<[string, (client: TestClient, failed: Document) => Promise<unknown>]>([
  [
    'ordered anew',
    (client, { parsed_doc_id }) =>
      client.runJob('reparse-parsed-document', { parsedDocId: parsed_doc_id }),
  ],
  [
    'ordered anew and deleted',
    async (client, { id, parsed_doc_id }) => {
      // The removal comes before the job, so the order to read again has to work for a deleted
      // document too.
      await client.push([{ op: 'remove', path: `/documents/${id}` }])
      await client.runJob('reparse-parsed-document', { parsedDocId: parsed_doc_id })
    },
  ],
  ['saved again', (client, { url }) => client.post('/ombrel/api/add/', { url })],
])(
  'a page behind an address that ends like a file is read as a page, also after a failure, when it is %s',
  async (_, readAgain) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    // The site answers 503 as long as this is empty. Filling it later makes the same address work
    // without a new site.
    let page = ''
    const site = await serveSite((_, response) => {
      response.writeHead(page ? 200 : 503, { 'content-type': 'text/html' }).end(page)
    })
    const client = new TestClient(host.server)
    const url = `${site.address}/paper.pdf`
    const saved = await client.post('/ombrel/api/add/', { url })
    const { id } = (await saved.json()) as { id: string }
    await host.server.controls.finishJobs()
    const failed = (await client.pull()).documents[id]!
    // Neither the ending of the address nor the failure may turn it into a PDF: the answer called
    // itself HTML.
    expect(failed).toMatchObject({ category: 'article', title: url })

    page = `<title>A viewer</title><article>${'<p>The paper, shown by the page around it.</p>'.repeat(9)}</article>`
    await readAgain(client, failed)
    await host.server.controls.finishJobs()
    // Asking from time 0 also returns deleted documents, which a pull without a time leaves out;
    // the row that deletes needs this.
    expect((await client.pull(0)).documents[id]).toMatchObject({
      category: 'article',
      title: 'A viewer',
    })
    site.close()
  },
)

test('a text that is no page keeps its lines and angle brackets, whatever kind it has', async () => {
  const site = await serveSite((_, response) => {
    const text = 'Lists\n\n- a List<String> holds words\n- a Set<String> holds each once\n'
    response.writeHead(200, { 'content-type': 'text/markdown; charset=utf-8' }).end(text.repeat(9))
  })
  const client = new TestClient(host.server)
  const url = `${site.address}/lists.md`
  const saved = await client.post('/ombrel/api/add/', { url })
  const { id } = (await saved.json()) as { id: string }
  await host.server.controls.finishJobs()
  const { parsed_doc_id } = (await client.pull()).documents[id]!
  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
  )
  // Each line break has become a br and each bracket an entity. Read as HTML, the text would run
  // together and lose String as an unknown tag.
  expect(data[0]!.html).toContain('- a List&lt;String&gt; holds words<br>- a Set')
  site.close()
})

test.each([
  ['127.0.0.1', 200],
  ['localhost', 200],
  ['rebound.example', 421],
  ['127.0.0.1.rebound.example', 421],
])('a request for the host %s is answered with %i', async (name, status) => {
  const { hostname, port } = new URL(host.server.address)
  const headers = { host: `${name}:${port}` }
  // The request goes to the real address, while the Host header carries the name under test.
  const response = await new Promise<IncomingMessage>((resolve) => {
    get({ hostname, port, headers, path: '/accounts/login' }, resolve)
  })
  // The body is not needed, but unread it would keep the connection busy.
  response.resume()
  expect(response.statusCode).toBe(status)
})

test('a page from another port may read nothing', async () => {
  const origin = 'http://127.0.0.1:3000'
  const { headers } = await fetch(host.server.address, { headers: { origin } })
  // Another port is another origin, and without this header a browser keeps the answer from the
  // page.
  expect(headers.has('access-control-allow-origin')).toBe(false)
})

test('two servers never share a data folder', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'ombrel-server-'))
  // With port 0 the system picks a free one, so the second start can fail only over the folder and
  // not over the port.
  const options = { dataFolder, port: 0, library: 'empty' as const }
  const first = await startServer(options)
  await expect(startServer(options)).rejects.toThrow(FolderInUseError)
  await first.close()
  // Closing must release the folder, else this start would be refused as well.
  await (await startServer(options)).close()
  rmSync(dataFolder, { recursive: true })
})

// The first two parse as valid URLs, so the refusal has to look at the scheme and not only at the
// form.
test.each([['javascript:alert(1)'], ['file:///etc/passwd'], ['not an address'], ['']])(
  'refuses to save "%s"',
  async (url) => {
    const response = await new TestClient(host.server).post('/ombrel/api/add/', { url })
    expect(response.status).toBe(400)
  },
)

// The last two paths differ from served ones only in the final slash and give 404, not 401. The
// POST rows send no body: the session is checked before the content.
test.each([
  ['GET', '/ombrel/api/state/', 401],
  ['POST', '/ombrel/api/state/update/', 401],
  ['GET', '/ombrel/api/documents/content', 401],
  ['GET', '/ombrel/api/profile_details/', 401],
  ['POST', '/ombrel/api/add/', 401],
  ['GET', '/ombrel/api/state', 404],
  ['GET', '/ombrel/api/documents/content/', 404],
])('%s %s without a session answers %i', async (method, path, status) => {
  const response = await fetch(host.server.address + path, {
    method,
    headers: { mobilesession: 'ended' },
  })
  expect(response.status).toBe(status)
})
