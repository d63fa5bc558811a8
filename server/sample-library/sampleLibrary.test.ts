/*
 * Tests the sample library from outside, through a running server and a client that pulls its
 * state. The state is pulled once and shared, while the helpers fetch contents and chapters when a
 * test needs them. The order of the tests matters: one restarts the server at another address, so
 * the pictures are fetched before it, and the tests after it use only ids and paths from the old
 * state.
 */
import { chacha20poly1305 } from '@noble/ciphers/chacha.js'
import { beforeAll, expect, test } from 'vitest'
import type { ChunkItem } from '../books/bookCalls'
import { parseFragment } from '../content/contentDom'
import { sanitiseBookText, sanitiseContent } from '../content/sanitiseContent'
import type { Content, Document } from '../library/documentTypes'
import { provideTestServer, type StateAnswer, TestClient } from '../testClient'

const host = provideTestServer({ library: 'sample' })
/**
 * Replaced by the test that restarts the server; the later tests work with the new one.
 */
let client: TestClient
let state: StateAnswer
beforeAll(async () => {
  client = new TestClient(host.server)
  state = await client.pull()
})

async function contentOf({ parsed_doc_id }: Document): Promise<Content> {
  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
  )
  return data[0]!
}

async function chunksOf({ manifest = {} }: Content): Promise<ChunkItem[]> {
  // All chapters are asked for in one request, with their ids joined by an encoded comma. A
  // content without a manifest gives an empty list of ids.
  const ids = Object.values(manifest).map(({ id }) => id)
  const { data } = await client.get<{ data: ChunkItem[] }>(
    `/ombrel/api/documents/chunks?filter%5Bid%5D=${ids.join('%2C')}`,
  )
  return data
}

/** The sample book comes enciphered. */
function textOf({ data, password }: ChunkItem): string {
  // The first 12 bytes are the nonce and the rest is the enciphered text with its tag. `decrypt`
  // throws if the key or any byte is wrong, so a damaged chapter fails the test here.
  const bytes = Buffer.from(data, 'base64')
  const cipher = chacha20poly1305(Buffer.from(password, 'base64'), bytes.subarray(0, 12))
  return Buffer.from(cipher.decrypt(bytes.subarray(12))).toString()
}

/** The top-level nodes of a document as a page holds them: those of all chapters, for a book. */
async function pageOf(document: Document): Promise<Node[]> {
  const content = await contentOf(document)
  // Without a spine the content is a single piece, and its own HTML is the page.
  if (!content.spine) {
    return [...parseFragment(sanitiseContent(content.html)).childNodes]
  }
  const chunks = await chunksOf(content)
  // The order of the spine counts, because the first number of a highlight's location runs on
  // through the chapters.
  return Object.values(content.spine).flatMap((id) => {
    const chunk = chunks.find(({ internal_id }) => internal_id === id)!
    const body = textOf(chunk).match(/<body>([\s\S]*)<\/body>/)![1]!
    const nodes = [...parseFragment(sanitiseBookText(body)).childNodes]
    // The stated count has to equal the nodes left after sanitising. One too many or too few would
    // shift the places in the chapters that follow.
    expect(nodes).toHaveLength(chunk.html_child_node_count!)
    return nodes
  })
}

test('every highlight stands where its location says', async () => {
  const highlights = Object.values(state.documents).filter(
    ({ category }) => category === 'highlight',
  )
  // Without this, an empty list would let the loop below pass with nothing checked.
  expect(highlights.length).toBeGreaterThan(5)
  for (const highlight of highlights) {
    const parent = state.documents[highlight.parent!]!
    expect(parent.children).toContain(highlight.id)
    const nodes = await pageOf(parent)
    // A location is "start,end", each a path and an offset, with the path written from the inside
    // out. "0/2/5:14" means top-level node 5, its child 2, the first child of that, and character
    // 14.
    const [start, end] = highlight.location!.split(',').map((position) => {
      const [path = '', offset] = position.split(':')
      const [top, ...deeper] = path.split('/').reverse().map(Number)
      const node = deeper.reduce<Node>((above, index) => above.childNodes[index]!, nodes[top!]!)
      return { node, offset: Number(offset) }
    })
    // A passage may end inside its first node or run on past it, so either text may be the longer
    // one. For "red boat" at offset 2 of "a red boat left", the rest of the node begins with the
    // passage.
    const first = start!.node.textContent!.slice(start!.offset)
    const last = end!.node.textContent!.slice(0, end!.offset)
    expect(highlight.content!.startsWith(first) || first.startsWith(highlight.content!)).toBe(true)
    expect(highlight.content!.endsWith(last) || last.endsWith(highlight.content!)).toBe(true)
  }
})

test('every picture that the library shows is there', async () => {
  const addresses = new Set<string>()
  for (const document of Object.values(state.documents)) {
    if (document.image_url) {
      addresses.add(document.image_url)
    }
  }
  const { html } = await contentOf(
    Object.values(state.documents).find(({ title }) => title?.startsWith('The Surveyor'))!,
  )
  // Pictures inside a text are found in its HTML only, so one illustrated article is searched
  // besides the `image_url` of the documents.
  for (const [, address] of html.matchAll(/<img src="([^"]+)"/g)) {
    addresses.add(address!)
  }
  for (const address of addresses) {
    expect(address).toContain(`${host.server.address}/`)
    const response = await fetch(address)
    // The address is compared along with the type so that a failure tells which picture is
    // missing.
    expect([address, response.headers.get('content-type')]).toEqual([address, 'image/png'])
  }
})

test('the library moves with the server to another port', async () => {
  const before = host.server.address
  await host.restart()
  client = new TestClient(host.server)
  const moved = await client.pull()
  expect(host.server.address).not.toBe(before)
  // The slash keeps a new port that merely begins with the old one, such as 40001 after 4000, from
  // counting as a match.
  expect(JSON.stringify(moved)).not.toContain(`${before}/`)
  expect(Object.keys(moved.documents)).toEqual(Object.keys(state.documents))
})

test('a PDF gets its text when it is asked for', async () => {
  const pdf = Object.values(state.documents).find(({ title }) => title?.includes('Raw Figures'))!
  const file = await client.fetch(`/ombrel/document_raw_content/${pdf.parsed_doc_id}`)
  expect((await file.text()).startsWith('%PDF-')).toBe(true)
  // No text exists before the job has run, which gives the last check of this test its meaning.
  expect((await contentOf(pdf)).html).toBe('')

  // It may come back from the Trash.
  await client.push([{ op: 'remove', path: `/documents/${pdf.id}` }])
  await client.runJob('reparse-pdf-document', { documentId: pdf.id })
  const { source_specific_data } = (await client.pull(0)).documents[pdf.id]!
  expect(source_specific_data).toMatchObject({
    pdf: { pdf_to_html_parsing_status: 'success' },
    reparsed_at: expect.any(Number),
  })
  expect((await contentOf(pdf)).html).toContain('<h2>2. What we did</h2>')
})

test('a transcript is enhanced and keeps its times', async () => {
  const video = Object.values(state.documents).find(({ category }) => category === 'video')!
  await client.runJob('enhance-youtube-transcript', { documentId: video.id })
  // It may come back from the Trash.
  await client.push([{ op: 'remove', path: `/documents/${video.id}` }])
  // The job has now run twice, before and after the removal. Two parts after the split mean that
  // the marker stands in the text exactly once.
  await client.runJob('enhance-youtube-transcript', { documentId: video.id })
  const { html } = await contentOf(video)
  const enhanced = html.split('<script class="qv-enhanced-youtube-transcript">')
  expect(enhanced).toHaveLength(2)
  // The part after the marker is the enhanced transcript, the part before it the plain one. Their
  // times are compared as strings, so the way they are written has to agree too.
  const times = [...enhanced[1]!.matchAll(/data-qv-start="([\d.]+)"/g)].map(([, time]) => time)
  const plain = [...enhanced[0]!.matchAll(/data-qv-start="([\d.]+)"/g)].map(([, time]) => time)
  expect(times).toEqual(plain)
})

test('what the library says to come from this server can be opened there', async () => {
  // Only the path is kept, since the address in the old state is no longer the server's. Documents
  // without such a path yield an empty list, which `flatMap` drops.
  const paths = Object.values(state.documents).flatMap(
    ({ url }) => /\/samples\/.*/.exec(url ?? '')?.[0] ?? [],
  )
  expect(paths).not.toEqual([])
  const answers = await Promise.all(paths.map((path) => fetch(host.server.address + path)))
  expect(answers.map(({ status }) => status)).toEqual(paths.map(() => 200))
})
