import type { CDPSession, Page } from 'playwright-core'
import { closeArticle, listArticles, openArticle } from './articles'
import { median, type Result } from './measure'
import { getReadingFrame, type Reader, withApp } from './reader'

const ROUNDS = 5
/** Caches have filled by then: what still grows is a leak. */
const ARTICLES_BEFORE = 10
const LIMIT = 1.1
const LIMIT_WITHOUT_CODE = 1.05
/** For what follows a closing: the screen slides away, changes are stored and sent. */
const AFTERMATH_MS = 2000

export const articlesToRemember = listArticles(45, 4000)

/** In bytes. */
interface Weight {
  all: number
  /** The part that the engine has made of the scripts; it makes more of those that run often. */
  compiledCode: number
}

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } }
  nodes: number[]
}

async function weighCompiledCode(session: CDPSession): Promise<number> {
  const chunks: string[] = []
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk))
  await session.send('HeapProfiler.takeHeapSnapshot')
  const { snapshot, nodes }: HeapSnapshot = JSON.parse(chunks.join(''))
  const { node_fields: fields, node_types: types } = snapshot.meta
  const [typeField, sizeField] = [fields.indexOf('type'), fields.indexOf('self_size')]
  let bytes = 0
  for (let node = 0; node < nodes.length; node += fields.length) {
    if (types[0][nodes[node + typeField]!] === 'code') {
      bytes += nodes[node + sizeField]!
    }
  }
  return bytes
}

async function weighProcess(session: CDPSession): Promise<Weight> {
  // The second collection takes what only the first one's dead objects held.
  await session.send('HeapProfiler.collectGarbage')
  await session.send('HeapProfiler.collectGarbage')
  const heap = await session.send('Runtime.getHeapUsage')
  const compiledCode = await weighCompiledCode(session)
  await session.detach()
  return { all: heap.usedSize + heap.embedderHeapUsedSize + heap.backingStorageSize, compiledCode }
}

/**
 * Counts what is alive in the app and in the reading frame: the scripts with their objects, texts and
 * buffers, and the nodes of the pages with their styles and layout. Not counted are the browser's own
 * caches, pictures among them, and the workers of SQLite, whose cache has an upper limit.
 */
async function weigh(page: Page): Promise<Weight> {
  await page.waitForTimeout(AFTERMATH_MS)
  const app = await weighProcess(await page.context().newCDPSession(page))
  const frame = await weighProcess(await page.context().newCDPSession(await getReadingFrame(page)))
  return { all: app.all + frame.all, compiledCode: app.compiledCode + frame.compiledCode }
}

const formatBytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`

export async function compareMemory(reader: Reader): Promise<Result[]> {
  const before: Weight[] = []
  const afterAll: Weight[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await withApp(reader, async (page) => {
      for (const [index, article] of articlesToRemember.entries()) {
        await openArticle(page, article)
        await closeArticle(page)
        if (index + 1 === ARTICLES_BEFORE) {
          before.push(await weigh(page))
        }
      }
      afterAll.push(await weigh(page))
    })
  }

  const compareBy = (what: string, limit: number, count: (weight: Weight) => number): Result => {
    const [bytes, bytesBefore] = [median(afterAll.map(count)), median(before.map(count))]
    return {
      what,
      yardstick: `After ${ARTICLES_BEFORE}`,
      reached: formatBytes(bytes),
      compared: formatBytes(bytesBefore),
      ratio: (bytes / bytesBefore).toFixed(2),
      limit: String(limit),
      isShort: bytes / bytesBefore > limit,
    }
  }
  return [
    compareBy(
      'Memory after 45 articles of 4,000 words: heaps and pages of app and reading frame',
      LIMIT,
      ({ all }) => all,
    ),
    compareBy(
      'The same without the code that the engine has compiled',
      LIMIT_WITHOUT_CODE,
      ({ all, compiledCode }) => all - compiledCode,
    ),
  ]
}
