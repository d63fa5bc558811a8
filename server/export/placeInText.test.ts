import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { provideTestServer, TestClient } from '../testClient'

const host = provideTestServer()

test('a word of a PDF is marked and asked about where it was highlighted, not where else it stands', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const pages = [1, 2, 3].map((page) => ({
    content: writeLines(
      range(1, 13).map((line) => `The miller counts sack ${page}.${line} again.`),
    ),
  }))
  await client.upload('sacks.pdf', writePdf(pages))
  const pdf = Object.values((await client.pull()).documents).find(({ title }) => title === 'sacks')!
  // Line 7 of page 2 stands 556 points above the foot, and the box of its letters begins a little lower.
  const value = {
    ...{ id: 'word', category: 'highlight', parent: pdf.id, saved_at: 1, content: 'miller' },
    offset: 2999448,
    source_specific_data: { pdf_highlight: { page: 2 } },
  }
  await client.push([
    { op: 'add', path: '/documents/word', value },
    { op: 'add', path: `/documents/${pdf.id}/children`, value: ['word'] },
    { op: 'add', path: `/documents/${pdf.id}/sharedAt`, value: 1 },
  ])
  const page = await (await fetch(`${host.server.address}/ombrel/shared/${pdf.id}`)).text()
  expect(page.match(/<mark>.*?again/g)).toEqual(['<mark>miller</mark> counts sack 2.7 again'])

  const prompt = '{# nowisp #}{{ selection.sentence }} {{ selection.paragraph[:26] }}'
  const template = { prompt, documentId: pdf.id, highlightId: 'word', selection: 'miller' }
  const answer = await client.post('/ombrel/api/completion/', { template })
  expect(await answer.json()).toMatchObject({
    prompt: 'The miller counts sack 2.7 again. The miller counts sack 2.1',
  })
})
