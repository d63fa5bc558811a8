/*
 * Drives the upload calls over HTTP against a test server and reads the outcome from what a client
 * pulls afterwards. Files are signed, sent and finished, while reading lists go as a form through
 * importList or like any other file. Several tests send the same thing twice, since a repeat must
 * neither double a document nor bring back what the user has changed. Pages are read and feeds
 * fetched in the background, so tests that look at the result call finishJobs first.
 */
import { expect, test, vi } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'

const host = provideTestServer()

/**
 * Signs and sends a file but leaves the last step to finish, which can be called several times or
 * by another client. The PUT goes through plain fetch, as the address alone admits the bytes.
 */
async function upload(client: TestClient, name: string, type: string, bytes: BodyInit) {
  const { url, file_id } = await client.get<{ url: string; file_id: string }>(
    `/ombrel/api/sign_s3?file_name=${encodeURIComponent(name)}&type=${encodeURIComponent(type)}`,
  )
  await fetch(url, { method: 'PUT', headers: { 'content-type': type }, body: bytes })
  return {
    file_id,
    finish: (by = client) =>
      by.post('/ombrel/upload_files/', {
        content_type: type,
        ombrel_file_id: file_id,
        file_name: name,
      }),
  }
}

const sample = async (name: string) =>
  (await fetch(`${host.server.address}/samples/${name}`)).arrayBuffer()

// The book comes with a type that says nothing, so its kind has to be found in its bytes. Both
// titles are those inside the files, which win over the file names.
test.each([
  ['report.pdf', 'application/pdf', 'pdf', 'How Quiet Is a Library? A Year of Measurements'],
  ['surveyors-apprentice.epub', 'application/octet-stream', 'epub', 'The Surveyor’s Apprentice'],
])('%s is opened and becomes a document', async (name, type, category, title) => {
  const client = new TestClient(host.server)
  const { finish } = await upload(client, name, type, await sample(name))
  // Who has lost the answer asks again, even while the work goes on.
  const answers = [...(await Promise.all([finish(), finish()])), await finish()]
  // Of the two requests at once, the later waits for the work of the first; the third finds the
  // upload marked as taken. All succeed, yet only one document comes of it.
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200])
  const documents = Object.values((await client.pull()).documents).filter(
    (candidate) => candidate.category === category,
  )
  expect(documents).toHaveLength(1)
  const document = documents[0]!
  expect(document).toMatchObject({ title, triage_status: 'new' })
  const raw = await client.fetch(`/ombrel/document_raw_content/${document.parsed_doc_id}`)
  expect((await raw.arrayBuffer()).byteLength).toBe((await sample(name)).byteLength)
})

test('a broken book, an unknown file and another account’s upload are refused', async () => {
  const client = new TestClient(host.server)
  const broken = await upload(client, 'book.epub', 'application/epub+zip', 'PK\x03\x04 broken')
  expect((await broken.finish()).status).toBe(400)
  const notes = await upload(client, 'notes.pdf', 'application/pdf', 'only text')
  // The other account is turned away before the upload is touched, so the owner's call after it
  // still reaches the bytes, and fails because they are no PDF in spite of the name.
  expect((await notes.finish(new TestClient(host.server, 'staff@ombrel.example'))).status).toBe(400)
  expect((await notes.finish()).status).toBe(400)
  expect(Object.keys((await client.pull()).documents)).toHaveLength(2)
})

test('a file from a Mac gets its name as people type it', async () => {
  const client = new TestClient(host.server)
  // NFD splits each Hangul syllable into its letters, as file names from a Mac may have it.
  // Strings are compared exactly below, so the title passes only when it was put together again.
  await client.upload(
    '도서관 소개.pdf'.normalize('NFD'),
    writePdf([{ content: writeLines(['안녕']) }]),
  )
  const titles = Object.values((await client.pull()).documents).map(({ title }) => title)
  expect(titles).toContain('도서관 소개')
})

test('bills that all name the same page keep the names of their files', async () => {
  const client = new TestClient(host.server)
  for (const name of ['Electricity 03', 'Electricity 04', '2026-05']) {
    const pages = [{ content: writeLines([`Due after ${name}`]) }]
    // Each bill has the same title inside but other text. The first keeps "My account"; for the
    // later two that title is taken, so the names of their files are used, without the ending.
    const bill = writePdf(pages, { trailer: '/Info<</Title(My account)>>' })
    await client.upload(`${name}.pdf`, bill)
  }
  const titles = Object.values((await client.pull()).documents).map(({ title }) => title)
  expect(titles).toEqual(expect.arrayContaining(['My account', 'Electricity 04', '2026-05']))
})

test('a PDF that is cut short is refused with its reason', async () => {
  const start = new Uint8Array(await sample('report.pdf')).subarray(0, 60)
  const answer = await new TestClient(host.server).upload('cut.pdf', start)
  expect(answer.status).toBe(400)
  expect(await answer.json()).toEqual({ error: 'The PDF is damaged or cut short.' })
})

test('who knows the address of a picture sees it, and cannot replace it', async () => {
  const form = new FormData()
  form.append('highlight_image', new File(['mine'], 'picture.png'))
  const path = '/ombrel/api/upload_highlight_image/'
  const client = new TestClient(host.server)
  const made = await client.fetch(path, { method: 'POST', body: form })
  const { url } = (await made.json()) as { url: string }
  // Pictures and signed uploads share the path of their addresses, so the PUT finds a record here
  // and must be refused because it is marked isPicture. This request and the next go without a
  // session.
  expect((await fetch(url, { method: 'PUT', body: 'another' })).status).toBe(404)
  expect(await (await fetch(url)).text()).toBe('mine')
})

test('a list of feeds subscribes to those that are new', async () => {
  const client = new TestClient(host.server)
  const feed = (name: string) =>
    `<outline type="rss" title="${name}" xmlUrl="${host.server.address}/samples/feeds/${name}.xml"/>`
  for (const names of [['kitchen'], ['kitchen', 'plainText']]) {
    const opml = `<opml version="1.0"><head/><body><outline text="Feeds">${names.map(feed).join('')}</outline></body></opml>`
    const { finish } = await upload(client, 'feeds.opml', 'text/xml', opml)
    expect((await finish()).status).toBe(200)
  }
  await host.server.controls.finishJobs()
  const { rssFeeds, documents, rssFoldersAndItems } = await client.pull()
  expect(Object.values(rssFeeds ?? {}).map(({ name }) => name)).toEqual(['kitchen', 'plainText'])
  const filed = rssFoldersAndItems.map(
    (it) => 'childrenRssItems' in it && it.childrenRssItems.length,
  )
  expect(filed).toEqual([2])
  expect(Object.values(documents).filter(({ category }) => category === 'rss')).toHaveLength(10)
})

/**
 * Builds the list under a fixed heading of six columns. A line may end early, as one with only a
 * link and four commas does, which leaves out the tags. The headers can replace the content type
 * that the form would get by itself.
 */
const importList = (client: TestClient, lines: string[], headers = {}) => {
  const body = new FormData()
  const text = ['URL,Title,Selection,Folder,Timestamp,Tags', ...lines].join('\n')
  body.append('instapaper_csv_file', new File([text], 'list.csv'))
  return client.fetch('/ombrel/instapaper_csv/', { method: 'POST', headers, body })
}

test('an old list of feeds is read, and what is no feed address is left out', async () => {
  const client = new TestClient(host.server, 'staff@ombrel.example')
  const site = host.server.address.replace('http://', '')
  const subscribe = (...urls: string[]) => {
    const outlines = urls.map((url) => `<outline type="rss" text="${url}" xmlUrl="${url}"/>`)
    const opml = `<opml version="1.0"><head/><body>${outlines.join('')}</body></opml>`
    return client.upload('feeds.opml', Buffer.from(opml))
  }
  const kitchen = `${site}/samples/feeds/kitchen.xml`
  const plainText = `${site}/samples/feeds/plainText.xml`
  // The first two are one feed in two spellings, and "feed:" before a full address is dropped, so
  // three lines make two feeds. What is no feed address is passed over as long as others are left;
  // a list of nothing else is refused with 400.
  const list = [`feed://${kitchen}`, `http://${kitchen}`, `feed:http://${plainText}`]
  expect((await subscribe(...list, 'not a url', 'javascript:alert(1)')).status).toBe(200)
  expect((await subscribe('not a url')).status).toBe(400)
  const { rssFeeds = {} } = await client.pull()
  expect(Object.values(rssFeeds).map(({ url }) => url)).toEqual([
    `http://${kitchen}`,
    `http://${plainText}`,
  ])
})

test('each folder of a list holds its feeds, also those that stand in another or were there before', async () => {
  const client = new TestClient(host.server, 'staff@ombrel.example')
  const feed = (name: string) =>
    `<outline xmlUrl="${host.server.address}/samples/feeds/${name}.xml"/>`
  const folder = (name: string, ...inner: string[]) =>
    `<outline text="${name}">${inner.join('')}</outline>`
  const subscribe = (...outlines: string[]) =>
    client.upload(
      'f.opml',
      Buffer.from(`<opml version="1.0"><body>${outlines.join('')}</body></opml>`),
    )
  // Favourites names kitchen twice but holds it once. Folders of one name in different places stay
  // apart, called by their path, as "Cooking / Blogs". A category puts the feed into the folders
  // it names, split at the comma, and not into the "Feeds" around it, which is therefore missing
  // below.
  await subscribe(
    folder('Favourites', feed('kitchen'), feed('plainText'), feed('kitchen')),
    folder('Cooking', folder('Blogs', feed('kitchen'))),
    folder('Work', folder('Blogs', feed('plainText'))),
    folder('Feeds', feed('kitchen').replace('xmlUrl', 'category="Soup &amp; stew,Tea" xmlUrl')),
  )
  await host.server.controls.finishJobs()
  const { rssFeeds = {}, filteredViews = {}, rssFoldersAndItems } = await client.pull()
  const folders = rssFoldersAndItems.map((it) =>
    'childrenRssItems' in it
      ? [
          filteredViews[it.filteredViewId]!.name,
          ...it.childrenRssItems.map(({ rssSourceId }) => rssFeeds[rssSourceId]!.name),
        ]
      : [],
  )
  expect(folders).toEqual([
    ['Favourites', 'Kitchen Physics', 'Plain Text'],
    ['Cooking / Blogs', 'Kitchen Physics'],
    ['Work / Blogs', 'Plain Text'],
    ['Soup & stew', 'Kitchen Physics'],
    ['Tea', 'Kitchen Physics'],
  ])
})

test('an exported reading list is taken from a form, and only from a form', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/error-messages`
  const list = [`${url},Old,,Archive,1600000000`]
  const mislabelled = await importList(client, list, { 'content-type': 'application/json' })
  expect(mislabelled.status).toBe(400)
  expect((await importList(client, list)).status).toBe(200)
  await host.server.controls.finishJobs()
  const saved = Object.values((await client.pull()).documents).find(
    (document) => document.url === url,
  )
  // Title, place and time come from the list, the author from the page itself, read in the
  // background. The list counts seconds, so 1600000000 becomes 1_600_000_000_000, and as the only
  // page of its time it gets nothing added.
  expect(saved).toMatchObject({
    title: 'Old',
    triage_status: 'archive',
    saved_at: 1_600_000_000_000,
    author: 'Mikael Aalto',
  })
})

test('a reading list of a system that does not know its kind is taken as well, in the encoding it has', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/error-messages?again`
  // The é is sent as the single byte E9, which is not valid UTF-8 before a comma, so the encoding
  // has to be found out. There are only three columns, so they must be found by their headings.
  const list = `URL,Title,Tags\n${url},Caf\xe9,soup|bread`
  expect((await client.upload('list.csv', Buffer.from(list, 'latin1'))).status).toBe(200)
  const saved = Object.values((await client.pull()).documents).find((it) => it.url === url)!
  expect(saved.title).toBe('Café')
  expect(Object.values(saved.tags!).map(({ name }) => name)).toEqual(['soup', 'bread'])
})

test('a list saves the pages that their links would save', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const client = new TestClient(host.server)
  const page = (name: string) => `${host.server.address}/${name}`
  // Both are posts of a feed, one of them moved to "later". Neither counts as a saved page, so the
  // list saves each address beside its post.
  const post = { category: 'rss', triage_status: 'feed', saved_at: 1, url: page('post') }
  const moved = { ...post, triage_status: 'later', url: page('moved') }
  await client.push([
    { op: 'add', path: '/documents/post', value: post },
    { op: 'add', path: '/documents/moved', value: moved },
  ])
  const written = [host.server.address, page('é')]
  for (const url of written) {
    await client.post('/ombrel/api/add/', { url })
  }
  const list = [...written, post.url, `${post.url}#end`, moved.url].map((url) => `${url},,,,`)
  expect((await importList(client, list)).status).toBe(200)

  const urls = Object.values((await client.pull()).documents).map(({ url }) => url?.split('#')[0])
  const saved = [page(''), page('%C3%A9'), moved.url, post.url]
  // The two addresses added by hand are there once, however they were written; those of the posts
  // are there twice, as the post and as the saved page. The link with "#end" is the same page as
  // the one before it and adds nothing.
  const expected = [...saved, moved.url, post.url].sort()
  expect(urls.filter((url) => saved.includes(url!)).sort()).toEqual(expected)
})

test('a link that is too long is saved as where it leads, and in a list at least as a link', async () => {
  // Only "/click" leads on, with a 302 to "/letter". "/map" answers at its own long address, so no
  // shorter one can be found for it.
  const site = await serveSite((request, response) => {
    const isTracked = request.url!.startsWith('/click')
    response.writeHead(isTracked ? 302 : 200, { location: '/letter' }).end('<p>A letter.</p>')
  })
  const tracked = `${site.address}/click?${'t'.repeat(1000)}`
  const endless = `${site.address}/map?${'m'.repeat(1000)}`
  const client = new TestClient(host.server, 'staff@ombrel.example')
  expect((await client.post('/ombrel/api/add/', { url: tracked })).status).toBe(200)
  expect((await client.post('/ombrel/api/add/', { url: endless })).status).toBe(400)
  const list = [`${tracked},A letter,,,`, `${endless},A map,,,`]
  expect((await importList(client, list)).status).toBe(200)
  expect((await importList(client, list)).status).toBe(200)
  site.close()

  const saved = Object.values((await client.pull()).documents).filter(
    ({ url, title }) => url === `${site.address}/letter` || title === 'A map',
  )
  expect(saved).toHaveLength(2)
  const map = saved.find(({ url }) => !url)!
  const { data } = await client.get<{ data: { html: string }[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${map.parsed_doc_id}`,
  )
  expect(data[0]!.html).toBe(`<p><a href="${endless}">A map</a></p>`)
})

test('a list brings along how its pages were sorted, and what was marked in them', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/samples/articles/why-bread-needs-time`
  // Apps could not patch a record with the last one.
  const tags = String.raw`"[""Bread"", ""p\u00e2te"", ""__Proto__""]"`
  // The tags are JSON inside a quoted CSV field, hence the doubled quotes and the escape that
  // String.raw leaves for the JSON reader. The folder becomes a tag too, ahead of them. Keys are
  // in lower case, while names keep their spelling.
  await importList(client, [`${url},,"Time, mostly",To bake,,${tags}`])
  const saved = Object.values((await client.pull()).documents).find((it) => it.url === url)!
  expect(saved).toMatchObject({ notes: 'Time, mostly', triage_status: 'later' })
  expect(Object.entries(saved.tags!).map(([key, { name }]) => [key, name])).toEqual([
    ['to bake', 'To bake'],
    ['bread', 'Bread'],
    ['pâte', 'pâte'],
  ])
})

test('of a page that a list holds under several addresses, nothing that was marked or sorted is lost', async () => {
  const client = new TestClient(host.server)
  const page = `${host.server.address}/rent`
  await client.post('/ombrel/api/add/', { url: page })
  // All five lines lead to the page just saved. The first brings nothing new and is dropped. Each
  // of the others has a passage or a folder, and as its very address is not in the library, it
  // gets a document of its own and leaves the saved one as it was.
  const list = [
    `${page}?utm_source=a,,,Unread,`,
    `${page}?utm_source=b,,Low,Sailing,`,
    `${page}?utm_source=c,,,Sailing,`,
    `${page}#rent,,High,,`,
    `${page}#prices,,Higher,,`,
  ]
  for (const _ of [1, 2]) {
    expect((await importList(client, list)).status).toBe(200)
  }
  const saved = Object.values((await client.pull()).documents)
    .filter(({ url }) => url?.startsWith(page))
    .map(({ url, notes = '', tags }) => [url!.slice(page.length), notes, ...Object.keys(tags!)])
  expect(saved.sort()).toEqual([
    ['#prices', 'Higher'],
    ['#rent', 'High'],
    ['', ''],
    ['?utm_source=b', 'Low', 'sailing'],
    ['?utm_source=c', '', 'sailing'],
  ])
})

test('what a list brings for a page that the library has is added to it, once', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/known`
  await client.post('/ombrel/api/add/', { url })
  // Both lines have one address, so both add to the same document. The blank after "Low" is cut
  // off, and "Lower" is kept although it contains "Low", since whole passages are compared. The
  // second round finds nothing new.
  const list = [`${url},,"Low ",Sailing,`, `${url},,Lower,,,soup`]
  for (const _ of [1, 2]) {
    expect((await importList(client, list)).status).toBe(200)
  }
  const saved = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  expect(saved).toMatchObject([{ notes: 'Low\n\nLower', tags: { sailing: {}, soup: {} } }])
})

test('a page is known by the link of the list that has led to it', async () => {
  const client = new TestClient(host.server)
  const url = `${host.server.address}/led/here`
  const saved_link = `${host.server.address}/led`
  const { id } = (await (await client.post('/ombrel/api/add/', { url })).json()) as { id: string }
  const source_specific_data = { saved_link }
  // Without this link the list would save "/led" as a second document, which the filter below
  // would catch, since both addresses start alike.
  host.server.controls.changeDocument(host.server.account.email, id, { source_specific_data })
  await importList(client, [`${saved_link},,Low,,`])
  const saved = Object.values((await client.pull()).documents).filter((it) =>
    it.url?.startsWith(saved_link),
  )
  expect(saved).toMatchObject([{ id, notes: 'Low' }])
})

test.each(['', '1600000000'])(
  'pages of the time "%s" stand in the order of their list',
  async (time) => {
    const client = new TestClient(host.server)
    const urls = ['a', 'b', 'c', 'd', 'e', 'f'].map(
      (name) => `${host.server.address}/lessons${time}/${name}`,
    )
    // Each page gets the shared time plus the number of pages of that time still to come: 5 ms for
    // the first of six, 0 for the last. Without a time, the count starts 6 ms before the import.
    await importList(
      client,
      urls.map((url) => `${url},,,,${time}`),
    )
    const saved = Object.values((await client.pull()).documents).filter(({ url }) =>
      urls.includes(url!),
    )
    expect(saved.sort((a, b) => b.saved_at - a.saved_at).map(({ url }) => url)).toEqual(urls)
    // Sorting leaves equal times in the order they were pulled, so the check above could pass by
    // chance; distinct times rule that out.
    expect(new Set(saved.map((it) => it.saved_at)).size).toBe(urls.length)
  },
)

test('of a long list, what somebody opens is read next', async () => {
  const client = new TestClient(host.server)
  const read: string[] = []
  const site = await serveSite(async (request, response) => {
    read.push(request.url!)
    // The first page is not answered until "/4" has been marked as opened, so the mark is there
    // before the next page is chosen.
    if (read.length === 1) {
      const { documents } = await client.pull()
      const [id] = Object.entries(documents).find(([, { url }]) => url?.endsWith('/4'))!
      await client.push([{ op: 'add', path: `/documents/${id}/lastOpenedAt`, value: Date.now() }])
    }
    response.end(`<p>${'Words. '.repeat(30)}</p>`)
  })
  await importList(
    client,
    [1, 2, 3, 4].map((name) => `${site.address}/${name},,,,`),
  )
  await host.server.controls.finishJobs()
  site.close()
  expect(read).toEqual(['/1', '/4', '/2', '/3'])
})

test('of a text that only the service had, a list saves the title and what was marked', async () => {
  const client = new TestClient(host.server)
  const list = ['instapaper-private://email/a/,A letter,Low < high,Archive,1600000000,[]']
  for (const _ of [1, 2]) {
    expect((await importList(client, list)).status).toBe(200)
  }
  const { documents } = await client.pull()
  const saved = Object.values(documents).filter(({ title }) => title === 'A letter')
  expect(saved).toMatchObject([{ notes: 'Low < high', triage_status: 'archive' }])
  const { data } = await client.get<{ data: { html: string }[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${saved[0]!.parsed_doc_id}`,
  )
  // The link is no web address, so there is no page to read and nothing to link to: the marked
  // text becomes the content, with its "<" escaped to stay text.
  expect(data[0]!.html).toBe('<p>Low &lt; high</p>')
})

test('a list that comes again later brings only what is new in it', async () => {
  const client = new TestClient(host.server, 'staff@ombrel.example')
  const url = (name: string) => `${host.server.address}/again/${name}`
  const lines = [`${url('a')},A,Low,Ferry,,`, `${url('b')},B,High,,,`]
  const find = async (name: string) =>
    Object.entries((await client.pull()).documents).filter(([, it]) => it.url === url(name))
  await importList(client, lines)
  const [[a], [b]] = [(await find('a'))[0]!, (await find('b'))[0]!]
  const tags = { ferries: { name: 'Ferries', created: 1, type: 'manual' } }
  await client.push([
    { op: 'replace', path: `/documents/${a}/notes`, value: 'Low, as I saw' },
    { op: 'replace', path: `/documents/${a}/tags`, value: tags },
    { op: 'remove', path: `/documents/${b}` },
  ])

  // Of the first page, "Low" and "Ferry" were brought before and do not come back, though the user
  // has changed both; only "Lower" and "sea" are added. The deleted second page has nothing new
  // and stays away, while the third is saved.
  const later = [`${url('a')},A,"Low\n\nLower",Ferry,,sea`, lines[1]!, `${url('c')},C,,,,`]
  const answer = await importList(client, later)
  expect(await answer.json()).toEqual({ left_out: ['Pages that you have deleted: 1'] })
  const [[, kept]] = [(await find('a'))[0]!]
  expect(kept.notes).toBe('Low, as I saw\n\nLower')
  expect(Object.keys(kept.tags!).sort()).toEqual(['ferries', 'sea'])
  expect([await find('b'), await find('c')]).toMatchObject([[], [{}]])

  await client.push([{ op: 'remove', path: `/documents/${a}` }])
  // Two of three pages are deleted and the last was never brought, so this is neither a list
  // deleted as a whole nor the same list again: both stay deleted.
  await importList(client, [...lines, `${url('d')},D,,,,`])
  expect([await find('a'), await find('b'), await find('d')]).toMatchObject([[], [], [{}]])
  // Now two of two are deleted, and a list of which nothing is left brings everything back.
  await importList(client, lines)
  expect([await find('a'), await find('b')]).toMatchObject([[{}], [{}]])

  // Who was told that a page is left out, and takes the same list at once again, wants it.
  await client.push([{ op: 'remove', path: `/documents/${(await find('b'))[0]![0]}` }])
  await importList(client, lines)
  // The added page was never brought, so this counts as another list than the last, and the
  // deleted page stays away once more.
  await importList(client, [...lines, `${url('e')},E,,,,`])
  expect(await find('b')).toEqual([])
  // Now all three links were brought before, and the same page is missing as last time, less than
  // ten minutes ago, so it returns.
  await importList(client, [...lines, `${url('e')},E,,,,`])
  expect(await find('b')).toMatchObject([{}])
})
