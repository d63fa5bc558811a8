import { expect, test, vi } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'
import { readInstapaperList } from './readInstapaperList'

const host = provideTestServer()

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

test.each([
  ['report.pdf', 'application/pdf', 'pdf', 'How Quiet Is a Library? A Year of Measurements'],
  ['surveyors-apprentice.epub', 'application/octet-stream', 'epub', 'The Surveyor’s Apprentice'],
])('%s is opened and becomes a document', async (name, type, category, title) => {
  const client = new TestClient(host.server)
  const { finish } = await upload(client, name, type, await sample(name))
  // Who has lost the answer asks again, even while the work goes on.
  const answers = [...(await Promise.all([finish(), finish()])), await finish()]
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
  expect((await notes.finish(new TestClient(host.server, 'staff@ombrel.example'))).status).toBe(400)
  expect((await notes.finish()).status).toBe(400)
  expect(Object.keys((await client.pull()).documents)).toHaveLength(2)
})

test('a file from a Mac gets its name as people type it', async () => {
  const client = new TestClient(host.server)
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
  const expected = [...saved, moved.url, post.url].sort()
  expect(urls.filter((url) => saved.includes(url!)).sort()).toEqual(expected)
})

test('a link that is too long is saved as where it leads, and in a list at least as a link', async () => {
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
  const tags = String.raw`"[""Bread"", ""p\u00e2te""]"`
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
    await importList(
      client,
      urls.map((url) => `${url},,,,${time}`),
    )
    const saved = Object.values((await client.pull()).documents).filter(({ url }) =>
      urls.includes(url!),
    )
    expect(saved.sort((a, b) => b.saved_at - a.saved_at).map(({ url }) => url)).toEqual(urls)
    expect(new Set(saved.map((it) => it.saved_at)).size).toBe(urls.length)
  },
)

test('of a long list, what somebody opens is read next', async () => {
  const client = new TestClient(host.server)
  const read: string[] = []
  const site = await serveSite(async (request, response) => {
    read.push(request.url!)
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
  expect(data[0]!.html).toBe('<p>Low &lt; high</p>')
})

test.each([
  'title,url,time_added,tags,status\nhttp://a.example,http://a.example,1300000000,sea|salt,archive',
  'url,folder,status,created,timestamp,tags,selection,note\nhttp://a.example,,archive,2011-03-13T07:06:40Z,,"sea,salt",,',
  'URL;Title;Folder;Timestamp;Tags\r\nhttp://a.example;;Archive;2011-03-13T07:06:40Z;"sea,salt"',
  'Link,Read,In Queue,Last Interaction Date,Tags\nhttp://a.example,True,False,2011-03-13T07:06:40Z,"sea,salt"',
  'url,state,date,created,tags\nhttp://a.example,read,2020-01-01,2011-03-13T07:06:40Z,"sea,salt"',
  `Document tags,URL,Saved date,Location\n"['sea', 'salt']",http://a.example,2011-03-13 07:06:40+00:00,archive`,
  'URL,Folder,Timestamp,Tags\rhttp://a.example,Archive,1300000000,"sea,salt"\r',
  'Título;URL;Folder;Timestamp;Tags\n;http://a.example;Archive;1300000000;"sea,salt"',
])('lists of other programs and of spreadsheets keep their days and places', (list) => {
  expect(readInstapaperList(list).pages).toEqual([
    {
      url: 'http://a.example/',
      title: 'http://a.example/',
      location: 'archive',
      savedAt: 1_300_000_000_000,
      tags: ['sea', 'salt'],
      notes: '',
    },
  ])
})

test('fields in quotes hold commas, quotes and line ends', () => {
  const list = readInstapaperList(
    '\uFEFFURL,Title,Selection,Folder,Timestamp\r\nhttps://a.example/, "One, ""two""\nthree",,Unread,1300000000\r\nhttps://b.example/,Five 5" records,,Unread,1300000000\r\nnot a page,x,,,\r\n',
  )
  expect(list.leftOut).toEqual(['Lines without the link of a page: 1'])
  const place = { location: 'later', savedAt: 1_300_000_000_000, tags: [], notes: '' }
  expect(list.pages).toEqual([
    { url: 'https://a.example/', title: 'One, "two"\nthree', ...place },
    { url: 'https://b.example/', title: 'Five 5" records', ...place },
  ])
})

test.each([
  [
    `id,title,note,excerpt,url,folder,tags,created,cover,highlights,favorite
1,A,Mine,About,https://a.example/,Boats,"x, y",2017-03-04T10:00:00.000Z,,"Highlight:One.
Note:why

Highlight:Two.",true`,
    'Highlight:One.\nNote:why\n\nHighlight:Two.\n\nMine',
    ['Columns: id, excerpt, favorite'],
  ],
  [
    `title,url,tags,description,comment,annotations,created_at
A,https://a.example/,"Boats,x,y",Mine,Hers,Highlight: One.,2017-03-04 10:00:00 UTC`,
    'Highlight: One.\n\nHers\n\nMine',
    [],
  ],
  [
    `"Title","Url","Notes","Manual Tags","Date Added"
"A","https://a.example/","<p>Mine &amp; hers</p><p>Two</p>","Boats; x; y","2017-03-04T10:00Z"`,
    'Mine & hers\nTwo',
    [],
  ],
  [
    `Title;URL;Tags;"Creation date"
A;https://a.example/;"Boats, x, y";"04/03/2017 10:00:00Z"
B;;;"24/03/2017 10:00:00Z"`,
    '',
    ['Lines without the link of a page: 1'],
  ],
  [
    `Title;Link;Note;Highlight;State;Folder;Tags;Date
A;https://a.example/;Mine;One.;California;Unsorted;"Boats, x, y, no_tag";04.03.2017 10:00:00Z`,
    'One.\n\nMine',
    ['Columns: State'],
  ],
])('what other programs list is taken, or named as left out', (list, notes, leftOut) => {
  const savedAt = Date.UTC(2017, 2, 4, 10)
  const page = { url: 'https://a.example/', title: 'A', location: 'later', savedAt, notes }
  expect(readInstapaperList(list)).toEqual({
    pages: [{ ...page, tags: ['Boats', 'x', 'y'] }],
    leftOut,
  })
})

test.each(['01.03.2021 10:00', '1. 3. 2021', '2021.03.01'])(
  'a date with dots has its day first, or its year: %s',
  (date) => {
    const list = readInstapaperList(`URL,Date Added\nhttps://a.example/,${date}`)
    expect(new Date(list.pages[0]!.savedAt!).toDateString()).toBe('Mon Mar 01 2021')
  },
)

test.each([
  ['1614556800', '2021-03-01'],
  ['1614556800000', '2021-03-01'],
  ['1614556800000000', '2021-03-01'],
  ['1614556800000000000', '2021-03-01'],
  ['44256', '2021-03-01'],
  ['44256.5', '2021-03-01'],
  ['20210301', '2021-03-01'],
  ['0', undefined],
  ['2021', undefined],
  ['20210301100000', undefined],
  ['0001-01-01T00:00:00Z', undefined],
  ['2199-01-01', undefined],
])('the time %s of a page is read as %s', (time, day) => {
  const [page] = readInstapaperList(`URL,Created\nhttps://a.example/,${time}`).pages
  expect(page!.savedAt && new Date(page!.savedAt).toISOString().slice(0, 10)).toBe(day)
})

test.each([
  ['www.example.com/a', 'https://www.example.com/a'],
  ['bücher.example', 'https://xn--bcher-kva.example/'],
  ['example.com:8080/a?b#c', 'https://example.com:8080/a?b#c'],
  ['mailto:a@example.com', undefined],
  ['a@example.com', undefined],
  ['localhost/a', undefined],
  ['1984', undefined],
  ['3.14', undefined],
  ['example.com and more', undefined],
])('the link %s of a list leads to %s', (link, url) => {
  const { pages } = readInstapaperList(`URL,Title\n${link},${link}`)
  expect(pages.map((page) => [page.url, page.title])).toEqual(url ? [[url, url]] : [])
})

test.each([
  ['archive', 'archive', []],
  ['New', 'later', []],
  ['feed', 'later', []],
  ['Lisbon', 'later', ['Columns: Location']],
])('a page whose location is "%s" comes to: %s', (place, location, leftOut) => {
  const list = readInstapaperList(`URL,Location\nhttps://a.example/,${place}`)
  expect(list).toMatchObject({ pages: [{ location }], leftOut })
})

test.each([
  ['True', 'True', 'later', []],
  ['False', 'False', 'later', []],
  ['', 'False', 'archive', []],
  ['12', '', 'later', ['Columns: Read']],
])(
  'a page that is read (%s) and in the queue (%s) comes to: %s',
  (read, queue, location, leftOut) => {
    const list = readInstapaperList(`URL,Read,In Queue\nhttps://a.example/,${read},${queue}`)
    expect(list).toMatchObject({ pages: [{ location }], leftOut })
  },
)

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

  const later = [`${url('a')},A,"Low\n\nLower",Ferry,,sea`, lines[1]!, `${url('c')},C,,,,`]
  const answer = await importList(client, later)
  expect(await answer.json()).toEqual({ left_out: ['Pages that you have deleted: 1'] })
  const [[, kept]] = [(await find('a'))[0]!]
  expect(kept.notes).toBe('Low, as I saw\n\nLower')
  expect(Object.keys(kept.tags!).sort()).toEqual(['ferries', 'sea'])
  expect([await find('b'), await find('c')]).toMatchObject([[], [{}]])

  await client.push([{ op: 'remove', path: `/documents/${a}` }])
  await importList(client, [...lines, `${url('d')},D,,,,`])
  expect([await find('a'), await find('b'), await find('d')]).toMatchObject([[], [], [{}]])
  await importList(client, lines)
  expect([await find('a'), await find('b')]).toMatchObject([[{}], [{}]])

  // Who was told that a page is left out, and takes the same list at once again, wants it.
  await client.push([{ op: 'remove', path: `/documents/${(await find('b'))[0]![0]}` }])
  await importList(client, lines)
  await importList(client, [...lines, `${url('e')},E,,,,`])
  expect(await find('b')).toEqual([])
  await importList(client, [...lines, `${url('e')},E,,,,`])
  expect(await find('b')).toMatchObject([{}])
})
