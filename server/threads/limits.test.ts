/*
 * Gives a test server pages and files that are small to send but costly to read, and checks that
 * these fail while ordinary ones succeed. The limits are lowered first, then a local site serves
 * the pages. Pages are saved through the API and their status is asked for later; an upload is
 * judged by its own answer.
 */
import { deflateSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { chapter, packBook } from '../books/testBook'
import type { Content } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'
import { generousLimits } from './Thread'

// `Thread` reads this object whenever it starts a process, so a change in place reaches threads
// without limits of their own, provided that it comes before their first call.
Object.assign(generousLimits, { seconds: 2, megabytes: 500 })

const host = provideTestServer()
const pages: Record<string, string> = {
  '/buttons': `<p>${'• <button>•</button>'.repeat(8000)}`,
  '/title': `<title>${'a - '.repeat(3500)}</title><article>${'<h1>b</h1>'.repeat(1300)}${'<p>A sentence.</p>'.repeat(50)}`,
}
const ordinary = `<title>An ordinary page</title><article>${'<p>A sentence, and another one.</p>'.repeat(50)}`
/**
 * Paths without an entry in `pages` get the ordinary page: "/after/title" has none, so what is
 * saved from there can be read in time.
 */
const site = await serveSite(({ url }, response) => {
  response.setHeader('content-type', 'text/html').end(pages[url!] ?? ordinary)
})

beforeAll(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterAll(site.close)

async function save(path: string): Promise<() => Promise<unknown>> {
  const url = `${site.address}${path}`
  const saved = await new TestClient(host.server).post('/ombrel/api/add/', { url })
  const { id } = (await saved.json()) as { id: string }
  return async () => {
    const client = new TestClient(host.server)
    const { parsed_doc_id } = (await client.pull()).documents[id]!
    const { data } = await client.get<{ data: Content[] }>(
      `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
    )
    return data[0]!.status
  }
}

test.each(['/buttons', '/title'])(
  'a page that takes hours to read holds up nobody, also after a restart: %s',
  async (path) => {
    const statusOfHostile = await save(path)
    // Half a second doesn't use up the two seconds of computing, so the page is still pending when
    // the server restarts.
    await new Promise((resolve) => setTimeout(resolve, 500))
    expect(await statusOfHostile()).toBe('pending')
    await host.restart()
    const statusOfNext = await save(`/after${path}`)
    await host.server.controls.finishJobs()
    expect(await statusOfHostile()).toBe('fail')
    expect(await statusOfNext()).toBe('success')
  },
)

/**
 * The spaces alone come to the 500 × 1,000,000 bytes of the limit, and the process needs memory of
 * its own besides. Deflated twice, they make a small file.
 */
const packed = deflateSync(deflateSync(Buffer.alloc(500_000_000, ' ')))
const unfoldingPdf = Buffer.concat([
  Buffer.from(`%PDF-1.4
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj
3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R >> endobj
4 0 obj << /Length ${packed.length} /Filter [/FlateDecode /FlateDecode] >>
stream
`),
  packed,
  Buffer.from('\nendstream endobj\ntrailer << /Size 5 /Root 1 0 R >>\n%%EOF\n'),
])

test.each([
  ['PDF', 'report.pdf', () => unfoldingPdf],
  [
    'book',
    'surveyors-apprentice.epub',
    () => packBook({ files: { 'a.xhtml': chapter('<p>word</p>'.repeat(3_000_000)) } }),
  ],
])(
  'a small %s that unfolds to a huge one is refused, and the next is taken',
  async (_, next, pack) => {
    const client = new TestClient(host.server)
    const ordinaryFile = await fetch(`${host.server.address}/samples/${next}`)
    const [refused, taken] = await Promise.all([
      client.upload('unfolding', pack()),
      client.upload(next, new Uint8Array(await ordinaryFile.arrayBuffer())),
    ])
    expect(await refused.json()).toEqual({
      error: 'The file takes too much time or memory to read.',
    })
    expect(taken.status).toBe(200)
  },
)
