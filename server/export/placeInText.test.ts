/*
 * Checks where the highlights of a PDF land in its text. Each test uploads a small generated PDF,
 * adds highlights, shares it and reads the shared page over HTTP; the first also asks for a
 * completion. Every line has its own sack number, so the text that comes back tells which place
 * was found.
 */
import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { provideTestServer, TestClient } from '../testClient'

const host = provideTestServer()

/** Three pages of twelve lines, shared, with these highlights. Gives the document's id. */
async function shareSacks(client: TestClient, highlights: Record<string, unknown>[]) {
  const pages = [1, 2, 3].map((page) => ({
    content: writeLines(
      range(1, 13).map((line) => `The miller counts sack ${page}.${line} again.`),
    ),
  }))
  // Both tests sign in with the same address, so the ids in the title keep their uploads apart
  // when the document is looked up by it.
  const title = `sacks of ${highlights.map(({ id }) => id)}`
  await client.upload(`${title}.pdf`, writePdf(pages))
  const pdf = Object.values((await client.pull()).documents).find((one) => one.title === title)!
  await client.push([
    ...highlights.map((highlight) => ({
      op: 'add' as const,
      path: `/documents/${highlight['id']}`,
      value: { category: 'highlight', parent: pdf.id, saved_at: 1, ...highlight },
    })),
    { op: 'add', path: `/documents/${pdf.id}/children`, value: highlights.map(({ id }) => id) },
    { op: 'add', path: `/documents/${pdf.id}/sharedAt`, value: 1 },
  ])
  return pdf.id
}

const readShared = async (id: string) =>
  (await fetch(`${host.server.address}/ombrel/shared/${id}`)).text()

// Line 7 of page 2 stands 556 points above the foot, and the box of its letters begins a little lower.
const ON_PAGE_2 = { offset: 2999448, source_specific_data: { pdf_highlight: { page: 2 } } }

test('a word of a PDF is marked and asked about where it was highlighted, not where else it stands', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const documentId = await shareSacks(client, [{ id: 'word', content: 'miller', ...ON_PAGE_2 }])
  const page = await readShared(documentId)
  // The word stands in all 36 lines. A single mark, before 2.7, shows that the place on the page
  // decided and not the first match.
  expect(page.match(/<mark>.*?again/g)).toEqual(['<mark>miller</mark> counts sack 2.7 again'])

  // The paragraph's first 26 characters end with "sack 2.1", so it has to begin at the top line of
  // page 2.
  const prompt = '{# nowisp #}{{ selection.sentence }} {{ selection.paragraph[:26] }}'
  const template = { prompt, documentId, highlightId: 'word', selection: 'miller' }
  const answer = await client.post('/ombrel/api/completion/', { template })
  expect(await answer.json()).toMatchObject({
    prompt: 'The miller counts sack 2.7 again. The miller counts sack 2.1',
  })
})

test('what was highlighted on the pages of a PDF and what in its text stand in one order', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  // Given from last to first, so a list left unsorted would fail. Line one and its break take 34
  // characters and 18 more stand before "sack", which makes 52.
  const id = await shareSacks(client, [
    { id: 'end', content: 'sack 3.12', offset: 1220 },
    { id: 'middle', content: 'sack 2.7', ...ON_PAGE_2 },
    { id: 'start', content: 'sack 1.2', offset: 52 },
  ])
  const [, list] = (await readShared(id)).split('Highlights and notes')
  expect(list!.match(/sack [\d.]+/g)).toEqual(['sack 1.2', 'sack 2.7', 'sack 3.12'])
})
