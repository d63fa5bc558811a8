/*
 * Checks when two highlights in a PDF count as the same place, which decides where a note ends up
 * if its highlight is deleted elsewhere. `markOnPage` creates highlights with a page and a
 * rectangle, the clients sync in turn, and `readHighlights` reduces the result to pairs of text
 * and notes, so that ids don't matter.
 */
import { expect, test } from 'vitest'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import type { TestClient } from '#/syncing/testClient.node'
import {
  markText,
  removeHighlight,
  setUpDevices,
  signIn,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

/** On the line at this height of the page; `left` is where the word begins. */
async function markOnPage(
  client: TestClient,
  highlight: Document,
  { page, left, height }: { page: number; left: number; height: number },
) {
  // Counts 5 units for each character: 'bakery' at 95 ends at 125, and 'When the bakery closed' at
  // 50 ends at 160, so on the same line the longer one covers the word.
  const right = left + highlight.content!.length * 5
  // Pages count from 0 in the markup but from 1 in the `page` field. The array turns into text
  // joined by commas, such as "95,300,125,312".
  const data = `<highlight page="${page - 1}" rect="${[left, height, right, height + 12]}"/>`
  await client.documents.upsertAndModify(
    {
      ...highlight,
      location: '',
      source_specific_data: { pdf_highlight: { id: highlight.id, page, data } },
    } as Document,
    highlight.parent!,
    (document) => ({ ...document, children: [...document.children!, highlight.id] }),
    { eventName: 'highlight-created', userInteraction: 'tap' },
  )
}

async function readHighlights({ documents }: TestClient, id: string) {
  const highlights = await documents.findByIds<Highlight>((await documents.findOne(id))!.children!)
  return highlights.map((it) => [it.content, it.children])
}

async function shareDocument() {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  return { phone, tablet, id }
}

// The last column is the text of the highlight that ends up with the note. At height 290 the
// longer one reaches to 302 and so touches the word's line, which begins at 300, but it still is
// another line and must not take the note.
test.each([
  ['on another page', 'before', { page: 1, left: 50, height: 300 }, 'bakery'],
  ['on another page', 'after', { page: 1, left: 50, height: 300 }, 'bakery'],
  ['on the next line', 'after', { page: 2, left: 50, height: 290 }, 'bakery'],
  ['over it', 'after', { page: 2, left: 50, height: 300 }, 'When the bakery closed'],
])(
  'a longer highlight lies %s: a note that a word of a PDF gets %s another client deletes its highlight',
  async (_, order, place, holder) => {
    const { phone, tablet, id } = await shareDocument()
    await markOnPage(phone, markText(id, 'longer', 'When the bakery closed'), place)
    await markOnPage(phone, markText(id, 'word', 'bakery'), { page: 2, left: 95, height: 300 })
    await syncInTurn(phone, tablet)

    await writeNote(phone, 'word', 'note')
    await removeHighlight(tablet, 'word')
    await (order === 'before' ? syncInTurn(phone, tablet) : syncInTurn(tablet, phone))
    for (const client of [phone, tablet]) {
      const highlights = await readHighlights(client, id)
      // Expects a single pair, so the note may be neither lost nor listed on both highlights.
      expect(highlights.filter(([, notes]) => notes!.length > 0)).toEqual([[holder, ['note']]])
    }
  },
)

test('a word of a PDF that two clients highlight is one highlight, and the same word elsewhere is another', async () => {
  const { phone, tablet, id } = await shareDocument()
  const mark = (client: TestClient, name: string, left: number, height = 300) =>
    markOnPage(client, markText(id, name, 'bakery'), { page: 2, left, height })
  await mark(phone, 'from-phone', 95)
  await mark(phone, 'below', 95, 290)
  // No two screens measure a word the same.
  await mark(tablet, 'from-tablet', 95.4, 299.8)
  // Starts at 130, just past the end of the first word at 125, so it is the same word in another
  // place.
  await mark(tablet, 'beside', 130)
  await writeNote(tablet, 'from-tablet', 'note')
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    const highlights = await readHighlights(client, id)
    expect(highlights.flatMap(([, notes]) => notes)).toEqual(['note'])
    // Four were made, but the two that lie less than one unit apart become one, and the note stays
    // on it.
    expect(highlights).toHaveLength(3)
  }
})
