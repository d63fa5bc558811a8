import { expect, test } from 'vitest'
import { parseFragment } from '../content/contentDom'
import type { Content } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'

const host = provideTestServer({ library: 'sample' })

interface Answer {
  gpt3: string
  prompt: string
}

test('answers come from the document itself', async () => {
  const client = new TestClient(host.server)
  const document = Object.values((await client.pull()).documents).find(({ title }) =>
    title?.startsWith('The Lighthouse'),
  )!
  const ask = async (prompt: string) => {
    const template = { prompt, systemPrompt: '', documentId: document.id }
    return (await (await client.post('/ombrel/api/completion/', { template })).json()) as Answer
  }
  expect((await ask('Summarize')).gpt3).toContain('The log of the lighthouse at Skarvøy begins')

  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${document.parsed_doc_id}`,
  )
  const text = parseFragment(data[0]!.html).textContent
  const passages = JSON.parse((await ask('{# nowisp #}\n{{ x }}')).prompt) as string[]
  expect(passages).toHaveLength(3)
  for (const passage of passages) {
    expect(text).toContain(passage)
  }

  const tagged = await client.post('/ombrel/api/create_auto_tags_for_document', {
    document_id: document.id,
    tags: ['birds', 'history', 'economics'],
  })
  expect(await tagged.json()).toEqual({ tags: ['birds'] })
})

test('the prompt set holds what apps rely on', async () => {
  const { version, data } = await new TestClient(host.server).get<{
    version: string
    data: { type: string; prompts: { type: string; template: string }[] }[]
  }>('/ombrel/api/default_prompts/2')
  expect(version).toBe('2')
  expect(data.map(({ type, prompts }) => [type, prompts.length])).toEqual([
    ['AUTOMATIC', 2],
    ['WORD', 5],
    ['PASSAGE', 6],
    ['DOCUMENT', 4],
    ['DOCUMENT_SPECIAL', 4],
  ])
  const asking = data
    .flatMap(({ prompts }) => prompts)
    .filter(({ template }) => /input\("(.+)"\)/.test(template))
  expect(asking.map(({ type }) => type)).toEqual([
    'ASK',
    'ASK',
    'ASK',
    'WRITE_REVIEW',
    'PERMANENT_NOTE',
  ])
})
