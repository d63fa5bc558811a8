/*
 * Checks exports from the order to the bytes, mostly through a running test server. The library
 * tests order an export, find its link on the mails page and unpack what it leads to, also after
 * the library was emptied or the account deleted. One test runs the writer directly on a made-up
 * library to see the size of its pieces. The last ones push a document, render a template with it
 * and compare the text exactly.
 */
import { unzipSync } from 'fflate'
import { range } from 'lodash-es'
import { expect, test, vi } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { FileStore } from '../files/fileStore'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { provideTestServer, TestClient } from '../testClient'
import { makeExport } from './makeExport'

const host = provideTestServer()

test('an export holds the uploaded files as they were, for their owner alone', async () => {
  const { address, account, controls } = host.server
  const client = new TestClient(host.server)
  const pdf = writePdf([{ content: writeLines(['Scanned']) }])
  // The name holds signs that a file name may not have. Each run of them and of spaces becomes one
  // space, so '1/2: "flat"' is exported as "1 2 flat".
  await client.upload('Rent 1/2: "flat" (Köln’s).pdf', pdf)
  const form = new FormData()
  form.set('highlight_image', new Blob(['a picture']))
  const path = '/ombrel/api/upload_highlight_image/'
  await client.fetch(path, { method: 'POST', body: form })

  const open = (url: string) =>
    fetch(url, { headers: { cookie: `ombrel_session=${controls.signIn(account.email)}` } })
  // Takes the first link on the mails page, and so counts on the newest mail standing at the top.
  const openLastMailed = async () => {
    const mails = await (await open(`${address}/mails/`)).text()
    return await open(mails.match(/href="([^"]+)"/)![1]!)
  }
  // What the client makes of the answer doesn't matter, as the export is reached through the mail.
  // If an order failed, the checks on the opened link would show it.
  const order = async (call: string) => {
    await client.get(call).catch(() => {})
    return await openLastMailed()
  }
  const unzip = async (answer: Response) => unzipSync(new Uint8Array(await answer.arrayBuffer()))

  const all = await unzip(await order('/ombrel/api/export_full_data/'))
  // Sorted, as the order in the archive isn't the point here. The checks below count on it:
  // names[1] is the PDF and names[3] the picture.
  const names = Object.keys(all).sort()
  expect(names).toEqual([
    'feeds.opml',
    expect.stringMatching(/^files\/Rent 1 2 flat \(Köln’s\) \w+\.pdf$/),
    'ombrel-export.json',
    expect.stringMatching(/^pictures\/\w+\.png$/),
  ])
  expect(Buffer.from(all[names[1]!]!).equals(Buffer.from(pdf))).toBe(true)
  // The picture is only a few letters, which come back unchanged although the entry is named
  // ".png".
  expect(Buffer.from(all[names[3]!]!).toString()).toBe('a picture')
  expect(JSON.parse(Buffer.from(all['ombrel-export.json']!).toString()).documents).toHaveLength(1)

  // The exported name has the id of the document before its ending. When another account uploads
  // that file, the title must come out without the id.
  const newcomer = new TestClient(host.server, 'staff@ombrel.example')
  await newcomer.upload(names[1]!.replace('files/', ''), pdf)
  const titles = Object.values((await newcomer.pull()).documents).map(({ title }) => title)
  expect(titles).toContain('Rent 1 2 flat (Köln’s)')

  const files = await unzip(await order('/ombrel/api/export_uploaded_files/'))
  // Neither the records nor the list of feeds belong in the archive of files alone.
  expect(Object.keys(files).sort()).toEqual([names[1], names[3]])
  const records = await order('/ombrel/api/export_everything/')
  expect(records.headers.get('cache-control')).toBe('no-store')
  expect(await records.json()).toMatchObject({ documents: [{ category: 'pdf' }] })

  // No export has the order "1". Who isn't signed in is sent to the login with the link kept in
  // "next", while who is signed in learns that it has ended.
  for (const link of ['/export.zip', '/export-files.zip']) {
    const stranger = await fetch(`${address}${link}?order=1`, { redirect: 'manual' })
    const next = encodeURIComponent(`${link}?order=1`)
    expect(stranger.headers.get('location')).toBe(`/accounts/login?next=${next}`)
    expect(stranger.headers.get('cache-control')).toBe('no-store')
    expect((await open(`${address}${link}?order=1`)).status).toBe(410)
  }

  // Ordered while the library is still full and opened only after it was emptied, so the archive
  // must have all the names from before. Emptying a library that is empty already has to succeed
  // too.
  await client.get('/ombrel/api/export_full_data/').catch(() => {})
  for (let erased = 0; erased < 2; erased += 1) {
    const { status } = await new TestClient(host.server).post('/ombrel/delete_account', '')
    expect(status).toBe(200)
  }
  expect(Object.keys(await unzip(await openLastMailed())).sort()).toEqual(names)
  // The account outlives the emptying: it can order again, and now gets no documents.
  await new TestClient(host.server).get('/ombrel/api/export_everything/').catch(() => {})
  expect(await (await openLastMailed()).json()).toMatchObject({ documents: [] })
})

test('who orders an export and then deletes the account can still open it, and nobody could before', async () => {
  const { address, controls } = host.server
  const email = 'staff@ombrel.example'
  const client = new TestClient(host.server, email)
  await client.get('/ombrel/api/export_everything/').catch(() => {})
  const cookie = `ombrel_session=${controls.signIn(email)}`
  const mails = await (await fetch(`${address}/mails/`, { headers: { cookie } })).text()
  // Asks for "export" in the address, so that other links on the page are passed over.
  const link = mails.match(/href="([^"]+export[^"]+)"/)![1]!
  // Sends no cookie, before the deletion as well as after it. The same request is first sent to
  // the login, and gets the records once the account is gone.
  const open = () => fetch(link, { redirect: 'manual' })
  expect((await open()).status).toBe(302)
  const shown = vi.spyOn(console, 'log').mockImplementation(() => {})
  const { isTTY } = process.stdout
  // The link is expected on the console when the account is deleted, so the output poses as a
  // terminal for that call. The real value is put back even if the call fails.
  process.stdout.isTTY = true
  await client.post('/api/delete_account/', '').finally(() => {
    process.stdout.isTTY = isTTY
  })
  expect(shown).toHaveBeenCalledWith(`Your export is ready: ${link}`)
  expect(await (await open()).json()).toHaveProperty('documents')
})

test('who empties the library while an export is being written has all files in it', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  for (const name of 'abcdefgh') {
    // Eight files of some 9 MB each make the writing last long enough for the emptying to fall
    // into it. Each is filled with its own letter, so no two are alike.
    const picture = { entries: '/Width 1/Height 1', bytes: Buffer.alloc(9_000_000, name) }
    await client.upload(`${name}.pdf`, writePdf([{ content: writeLines([name]), picture }]))
  }
  // The spy only watches; the real method still runs.
  const taking = vi.spyOn(FileStore.prototype, 'keepAll')
  const ordering = client.get('/ombrel/api/export_uploaded_files/').catch(() => {})
  // The library is emptied only once keepAll has finished, and while the order may still be under
  // way. Emptied sooner, it could lose files that the export hasn't secured yet.
  await vi.waitFor(() => expect(taking).toHaveResolved())
  await client.post('/ombrel/delete_account', '')
  await ordering
  const cookie = `ombrel_session=${host.server.controls.signIn('edge@ombrel.example')}`
  const get = (url: string) => fetch(url, { headers: { cookie } })
  const mails = await (await get(`${host.server.address}/mails/`)).text()
  const files = await (await get(mails.match(/href="([^"]+)"/)![1]!)).arrayBuffer()
  const names = Object.keys(unzipSync(new Uint8Array(files)))
  // An exported name is the title, a space and the id, as in "files/a " and so on.
  expect(names.filter((it) => /files\/[a-h] /.test(it))).toHaveLength(8)
})

test('records are written one by one, as all together can be longer than a string may be, without deleted texts', async () => {
  const html = 'x'.repeat(100_000)
  // Eight contents for seven documents: the one with id "7" belongs to no live document and must
  // be left out. The ids are texts here and numbers in the documents, so they have to be compared
  // as texts.
  const contents = range(8).map((id) => ({ id: String(id), html }))
  const documents = range(7).map((id) => ({ parsed_doc_id: id }))
  // Has just what the writing of records reads. The server can be an empty object, as that path
  // doesn't touch it.
  const library = {
    state: { settings: {} },
    liveDocuments: () => documents,
    contents: new Map(contents.map((value) => [value.id, { value }])),
  } as unknown as Library
  const pieces: Uint8Array[] = []
  for await (const piece of makeExport({} as ServerContext, library, '/export.json')) {
    pieces.push(piece)
  }
  // Each content alone is a little over 100,000 bytes, so a piece with two of them would pass the
  // limit of 200,000.
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThan(2 * html.length)
  // Parsing the joined pieces shows that the commas and brackets between them are right.
  const written = JSON.parse(Buffer.concat(pieces).toString())
  expect(written).toEqual({ state: { settings: {} }, documents, contents: contents.slice(0, 7) })
})

test.each([
  ['article', 'ombrel/document_raw_content/1'],
  ['epub', 'books'],
])(
  'numbers and readings keep their sense in an export, and the notes of a book are no links: %s',
  async (category, folder) => {
    // Points into the text itself, in both rows. Such a link must shrink to a bare "[1]", while
    // the link to another page stays.
    const file = `http://site.test/${folder}/notes.xhtml#n1`
    const fields = {
      html: '<ruby>角<rt>かど</rt></ruby>に 3 × 10<sup>6</sup> cells<sup><a href="notes.xhtml#n1">[1]</a></sup> <a href="http://site.test/?a&amp;b">here</a>',
      markdown: `角かどに 3 × 106 cells[[1]](${file}) [here](http://site.test/?a&b)`,
    }
    // The markdown has lost the sense of "106" and "角かど"; it is the html that tells of a raised 6
    // and of a reading, written as "10⁶" and "角(かど)".
    expect(await exportHighlight(fields, category)).toBe(
      '角(かど)に 3 × 10⁶ cells[1] [here](http://site.test/?a&b)',
    )
  },
)

// Each row has a name, the fields of a highlight and the text expected for it. The html often
// tells what the markdown can't: the empty cell of the table is in the html alone. A fence must be
// longer than the backticks within it, so code with three of them gets four. Within code, signs
// stay as they are and emphasis goes, so "__c__(*d*)" becomes "__c__(d)". Plain lines count as
// code unless they come from a PDF.
test.each<[string, Partial<Document>, string]>([
  [
    'a link behind an exclamation mark',
    { html: 'Now!<a href="/a">Go</a>', markdown: 'Now![Go](http://site.test/a)' },
    'Now\\![Go](http://site.test/a)',
  ],
  [
    'a table',
    {
      html: '<tr><th>Who</th><th>Jan</th><th>Feb</th></tr><tr><td>A|B</td><td></td><td>3</td></tr>',
      markdown: 'Who\n\nJan\n\nFeb\n\nA|B\n\n3',
    },
    '| Who | Jan | Feb |\n| --- | --- | --- |\n| A\\|B |  | 3 |\n',
  ],
  [
    'lines of code',
    {
      html: '# install\ndef <b>__init__</b>(*a):\n  &lt;ul&gt; ```',
      markdown: '# install\ndef **__init__**(*a):\n  <ul> ```',
    },
    '````\n# install\ndef __init__(*a):\n  <ul> ```\n````',
  ],
  [
    'code between paragraphs',
    {
      html: '<p>Run:</p><pre># all\n[\n  *\n]\n&gt;</pre><p>Done.</p>',
      markdown: 'Run:\n\n# all\n[\n  *\n]\n>\n\nDone.',
    },
    'Run:\n\n```\n# all\n[\n  *\n]\n>\n```\n\nDone.',
  ],
  [
    'a list',
    {
      html: '<p>Bring:</p><ul><li>salt</li><li>- rope</li></ul>',
      markdown: 'Bring:\n\n•   salt\n•   - rope',
    },
    'Bring:\n\n-   salt\n-   \\- rope\n',
  ],
  [
    'signs that mark nothing',
    {
      html: '__a__ == &lt;b&gt; &amp;lt; a_b <i>n</i>*2*3 <b>~~c~~</b> [d](e) C:\\.f http://site.test/_g_',
      markdown: '__a__ == <b> &lt; a_b *n**2*3 **~~c~~** [d](e) C:\\.f http://site.test/_g_',
    },
    '\\_\\_a__ == \\<b> \\&lt; a_b *n*\\*2\\*3 **\\~\\~c\\~\\~** \\[d](e) C:\\\\.f http://site.test/_g_',
  ],
  [
    'a link in code whose address has brackets',
    {
      html: '<code><a href="http://site.test/Map.html#size()">size</a>()</code> is 2.',
      markdown: '`[size](http://site.test/Map.html#size())()` is 2.',
    },
    '`size()` is 2.',
  ],
  [
    'signs where a line begins',
    {
      html: '<p># 1</p><p>&gt;&gt;&gt; 2</p><p>1984. A year</p><p>---</p><p>[1]: http://site.test</p>',
      markdown: '# 1\n\n>>> 2\n\n1984. A year\n\n---\n\n[1]: http://site.test',
    },
    '\\# 1\n\n\\>>> 2\n\n1984\\. A year\n\n\\---\n\n\\[1]: http://site.test',
  ],
  [
    'signs that are escaped already',
    { html: '_a_ <b>b</b>', markdown: '\\_a\\_ **b**' },
    '\\_a\\_ **b**',
  ],
  [
    'signs behind pictures and exclamations',
    {
      html: 'Now!<a href="/a">Go</a> to <img src="/b"> _c_ ![d](e)',
      markdown: 'Now![Go](http://site.test/a) to ![to _](http://site.test/b) _c_ ![d](e)',
    },
    'Now\\![Go](http://site.test/a) to ![to _](http://site.test/b) \\_c_ \\!\\[d](e)',
  ],
  [
    'code that writes of a picture',
    { html: '<p>Write:</p><pre>![a](b)</pre>', markdown: 'Write:\n\n![a](b)' },
    'Write:\n\n```\n![a](b)\n```',
  ],
  [
    'code with a link and emphasis',
    {
      html: '<code><a href="/a">a_b</a></code> <code>__c__(<i>d</i>)</code>',
      markdown: '`[a_b](http://site.test/a)` `__c__(*d*)`',
    },
    '[`a_b`](http://site.test/a) `__c__(d)`',
  ],
  [
    'lines of a PDF',
    {
      html: 'One\ntwo',
      markdown: 'One\ntwo',
      source_specific_data: { pdf_highlight: { page: 1 } },
    },
    'One\ntwo',
  ],
])('%s: a highlight keeps its sense in an export', async (_, fields, written) => {
  expect(await exportHighlight(fields)).toBe(written)
})

/**
 * The two documents name each other: the export finds the passage through "children", and the
 * passage finds its text through "parent". The fields come last, so a row can override what is set
 * here.
 */
async function exportHighlight(fields: Partial<Document>, category = 'article') {
  const client = new TestClient(host.server)
  const documents = [
    { id: 'text', category, saved_at: 1, children: ['passage'] },
    { id: 'passage', category: 'highlight', parent: 'text', saved_at: 1, ...fields },
  ]
  await client.push(
    documents.map((value) => ({ op: 'add', path: `/documents/${value.id}`, value })),
  )
  // Nothing stands around the content, so the answer is the passage alone, down to its last line
  // feed.
  const template = '{% for highlight in highlights %}{{highlight.content}}{% endfor %}'
  return (await client.post('/ombrel/api/export_document/text', template)).text()
}

// Only an address on the web is named. A mail address and the server's own address for a
// document's raw content come out empty.
test.each([
  ['http://site.test/a', 'http://site.test/a'],
  ['mailto:ombrel-mail-1', ''],
  ['http://site.test/ombrel/document_raw_content/1', ''],
])('the export of a document at %s names %j as its address', async (url, named) => {
  const client = new TestClient(host.server)
  const value = { id: 'text', category: 'article', saved_at: 1, url }
  await client.push([{ op: 'add', path: '/documents/text', value }])
  const answer = await client.post('/ombrel/api/export_document/text', '{{url}}')
  expect(await answer.text()).toBe(named)
})
