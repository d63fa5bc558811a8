import { beforeAll, expect, test } from 'vitest'
import type { Document } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import type { SpokenWord } from './speech'

const host = provideTestServer({ library: 'sample' })
let client: TestClient
let documents: Document[]
beforeAll(async () => {
  client = new TestClient(host.server)
  documents = Object.values((await client.pull()).documents)
})

/** 24 bytes for 24 milliseconds. */
const secondsOf = (size: number) => size / 1000

interface Tables {
  data: { tts: Record<string, Record<string, Record<string, SpokenWord[]>>> }[]
}

test.each([
  ['A Queue Is a Promise', 'single-chunk-full-content', 15],
  ['The Surveyor’s Apprentice', 'chapter-2', 1],
])('%s is as long to hear as its word table says', async (title, chunkId, voices) => {
  const document = documents.find((candidate) => candidate.title === title)!
  const { data } = await client.get<Tables>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${document.parsed_doc_id}`,
  )
  const { tts } = data[0]!
  expect(Object.keys(tts).length).toBeGreaterThanOrEqual(Math.min(voices, 13))
  expect(Object.keys(tts['en-US-AriaNeural']!)).toEqual(['word_boundaries_v2_chunked'])
  const words = tts['af_sky']!['word_boundaries_v3_chunked']![chunkId]!

  const stream = `/ombrel/api/documents/${document.id}/tts_stream_v3`
  const query = `?voice=af_sky&chunkId=${chunkId}`
  const audio = await client.fetch(`${stream}.mp3${query}&limitStream=true`)
  const size = Number(audio.headers.get('content-length'))
  expect(secondsOf(size)).toBeCloseTo(words.length * 0.375, 0)

  const part = await client.fetch(`${stream}.mp3${query}`, { headers: { range: 'bytes=0-90000' } })
  expect(part.status).toBe(206)
  expect(part.headers.get('content-range')).toBe(`bytes 0-${Math.min(90000, size - 1)}/${size}`)

  const [start, , , , paragraph] = words.find(([, , , , index]) => index === 2)!
  expect(
    await client.get(`${stream}_element_to_timestamp${query}&elementIndex=${paragraph}`),
  ).toEqual({ start_timestamp: start })
})

test('a missing chunk is refused with the text that apps know', async () => {
  const response = await client.fetch(
    `/ombrel/api/documents/${documents[0]!.id}/tts_stream_v3.mp3?voice=af_sky&chunkId=constructor`,
  )
  expect([response.status, await response.text()]).toEqual([
    404,
    'The requested URL was not found on this server.',
  ])
})
