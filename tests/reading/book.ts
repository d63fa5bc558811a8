import type { Page } from 'playwright-core'
import { ulid } from 'ulid'
import type { Document } from '../../server/library/documentTypes'
import { makeEpub } from '../../server/sample-library/makeEpub'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import type { Phone } from '../openAsPhone'
import { pressInBars } from './byFinger'
import { getText } from './reader'

/** Each chapter is named after a tree. Damson is many pages long, Fir a single line. */
const TREES = ['Alder', 'Birch', 'Cedar', 'Damson', 'Elm', 'Fir', 'Gorse', 'Hazel', 'Ivy'] as const
export type Tree = (typeof TREES)[number]

function getParagraphs(tree: Tree): string[] {
  if (tree === 'Fir') {
    return ['Only Fir stands here.']
  }
  const paths = Array.from(
    { length: tree === 'Damson' ? 30 : 2 },
    (_, index) => `Path ${index} of ${tree} ran between wet stones.`,
  )
  return [`Morning came to ${tree} over the hills.`, ...paths, `Evening fell on ${tree} at last.`]
}

/** The place before these words, as it is stored. A line break stands before and after every block. */
export function getPosition(tree: Tree, words: string): string {
  const getBlocks = (of: Tree) => [`The ${of} Wood`, ...getParagraphs(of)]
  const nodesBefore = TREES.slice(0, TREES.indexOf(tree))
    .map((earlier) => getBlocks(earlier).length * 2 + 1)
    .reduce((sum, count) => sum + count, 0)
  const blocks = getBlocks(tree)
  const index = blocks.findIndex((block) => block.includes(words))
  return `0/${nodesBefore + index * 2 + 1}:${blocks[index]!.indexOf(words)}`
}

/** Before and after words of one paragraph. */
export function getPlace(tree: Tree, words: string): [string, string] {
  const start = getPosition(tree, words)
  return [start, start.replace(/\d+$/, (offset) => String(Number(offset) + words.length))]
}

/** The book as the server has it. */
export class Book {
  private constructor(
    private readonly client: TestClient,
    readonly id: string,
    readonly title: string,
  ) {}

  static async upload(server: RunningServer, title: string): Promise<Book> {
    const client = new TestClient(server)
    const epub = await makeEpub({
      title,
      author: 'A. Forester',
      language: 'en',
      published: '2020-01-01',
      picture: 'sea-frost-6',
      summary: 'A walk.',
      chapters: TREES.map((tree) => ({
        title: `The ${tree} Wood`,
        text: getParagraphs(tree).join('\n\n'),
      })),
    })
    await client.upload('book.epub', epub)
    const { documents } = await client.pull()
    return new Book(client, Object.values(documents).find((one) => one.title === title)!.id, title)
  }

  /** As an app would that shows the chapters below each other, so that a selection can cross them. */
  async addHighlight(
    [start, end]: [string, string],
    content: string,
    { note, ...fields }: Partial<Document> & { note?: string } = {},
  ): Promise<string> {
    const add = async (parent: string, document: Partial<Document>) => {
      const id = ulid().toLowerCase()
      const value = { ...document, id, parent, saved_at: Date.now() }
      await this.client.push([
        { op: 'add', path: `/documents/${id}`, value },
        { op: 'add', path: `/documents/${parent}/children/-`, value: id },
      ])
      return id
    }
    const id = await add(this.id, {
      category: 'highlight',
      children: [],
      content,
      html: content,
      markdown: content,
      location: `${start},${end}`,
      ...fields,
    })
    if (note) {
      await add(id, { category: 'note', content: note })
    }
    return id
  }

  /** In the order in which they were made. */
  async readHighlights() {
    const { documents } = await this.client.pull()
    // An undo lists what it brings back at the end.
    const childrenOf = ({ children = [] }: Document) =>
      children.toSorted().map((id) => documents[id]!)
    return childrenOf(documents[this.id]!).map((highlight) => ({
      text: highlight.content!.replace(/\s+/g, ' '),
      html: highlight.html,
      notes: childrenOf(highlight).map(({ content }) => content),
      tags: Object.keys(highlight.tags ?? {}).sort(),
    }))
  }

  async export(template: string): Promise<string> {
    return (await this.client.post(`/ombrel/api/export_document/${this.id}`, template)).text()
  }
}

export const getShownChapter = (page: Page) =>
  getText(page).locator('.qv-chunk-container:visible h1')

export async function goToChapter(phone: Phone, tree: Tree): Promise<void> {
  await pressInBars(phone, 'Table of contents')
  await phone.tap(`The ${tree} Wood`)
  await phone.sees(getShownChapter(phone.page).filter({ hasText: tree }))
}

export async function openNotebook(phone: Phone): Promise<void> {
  await pressInBars(phone, 'Document info')
  await phone.tap(phone.page.getByRole('tab', { name: 'Notebook' }))
}

/** An app asks the server for news when it comes to the front. */
export const bringToFront = (page: Page) =>
  page.evaluate(() => {
    for (const value of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })
