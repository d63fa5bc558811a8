/*
 * Runs the groups of benchmark rows that need a browser. Each exported function closes the readers
 * in a `finally`, so a failed start or measurement doesn't leave them open for the next group. In
 * the largest group the sample articles are served first, because the large library is started
 * with their addresses. The chosen rows then run one after another on that same reader.
 */
import { serveArticles } from './articles'
import { compareDigest } from './digest'
import { compareSentenceCost, compareSoundStart, measureWordTimes } from './listening'
import type { Report, Result } from './measure'
import { articlesToRemember, compareMemory } from './memory'
import { compareWithOlder } from './older'
import { articlesToOpen, compareOpening } from './opening'
import { comparePdfs } from './pdf'
import { articleToQuote, comparePicture } from './picture'
import { closeReaders, type Reader, startReader } from './reader'
import { articlesToScroll, compareListScrolling, compareTextScrolling } from './scrolling'
import { compareStart } from './start'
import { measureVideo } from './video'

const LARGE_LIBRARY = 20_000
const SMALL_LIBRARY = 20

/** With a small library of their own. */
export async function runPdfRows(appFolder: string, report: Report) {
  try {
    await comparePdfs(await startReader({ appFolder, documents: SMALL_LIBRARY }), report)
  } finally {
    await closeReaders()
  }
}

/** With the sample library's video. */
export async function runVideoRows(appFolder: string): Promise<Result[]> {
  try {
    return await measureVideo(await startReader({ appFolder }))
  } finally {
    await closeReaders()
  }
}

export async function runOlderBuildRows(
  appFolders: [now: string, older: string],
  isChosen: (row: string) => boolean,
  report: Report,
): Promise<void> {
  try {
    await compareWithOlder(appFolders, isChosen, report)
  } finally {
    await closeReaders()
  }
}

/** In Chromium, with the app as it is released. All rows share one browser and its library. */
export async function runBrowserRows(
  appFolder: string,
  isChosen: (row: string) => boolean,
  report: Report,
): Promise<void> {
  try {
    // From the top of the inbox. Rows on screen load their texts: a long one would be weighed too.
    const articles = [...articlesToRemember, ...articlesToOpen, ...articlesToScroll, articleToQuote]
    const savedAddresses = (await serveArticles(articles)).reverse()
    // Both libraries start side by side. The small one is there only when the start row is chosen,
    // which is also the only case in which `readerOfFew!` is read.
    const [reader, readerOfFew] = await Promise.all([
      startReader({ appFolder, documents: LARGE_LIBRARY, savedAddresses }),
      isChosen('start') ? startReader({ appFolder, documents: SMALL_LIBRARY }) : undefined,
    ])
    // A name may stand for several rows: choosing `listening` runs three comparisons, in this
    // order.
    const rows: [string, (reader: Reader) => Promise<Result | Result[]>][] = [
      ['opening', compareOpening],
      ['start', (large) => compareStart(large, readerOfFew!)],
      ['scrolling', compareListScrolling],
      ['scrolling', compareTextScrolling],
      ['memory', compareMemory],
      ['picture', comparePicture],
      ['digest', compareDigest],
      ['listening', compareSoundStart],
      ['listening', compareSentenceCost],
      ['listening', measureWordTimes],
    ]
    for (const [name, compare] of rows) {
      if (isChosen(name)) {
        // A comparison answers one result or a list, and `flat` makes a list of either. `show` is
        // handed over without its object, so it must not rely on `this`.
        await report.attempt(name, async () => [await compare(reader)].flat().forEach(report.show))
      }
    }
  } finally {
    await closeReaders()
  }
}
