/*
 * Shows a list of hostile documents, cleaned by one set of rules at a time, in Chromium and
 * expects that none of their code ran and no forbidden element or attribute is left. The page does
 * the showing and the searching; the test only passes the input and compares.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import { HOSTILE_DOCUMENTS } from './hostileDocuments'
import type { SanitizerPage } from './sanitizerPage'

declare const sanitizerPage: SanitizerPage

let served: Awaited<ReturnType<typeof servePage>>
let context: Awaited<ReturnType<typeof openBrowser>>
beforeAll(async () => {
  served = await servePage('reading-page/sanitizerPage.ts')
  context = await openBrowser()
})
afterAll(() => served.close())

test.each(['article', 'newsletter', 'book', 'original mail', 'transcript'])(
  'nothing in a hostile document runs: %s',
  async (ruleSet) => {
    const page = await context.newPage()
    await page.goto(served.address)
    await page.evaluate(([documents, rules]) => sanitizerPage.show(documents, rules), [
      HOSTILE_DOCUMENTS,
      ruleSet,
    ] as const)
    // Broken images and embedded pages take a moment to fail.
    await page.waitForTimeout(500)
    const { hacks, remains } = await page.evaluate(() => sanitizerPage.findHoles())
    // Indices become the documents themselves, so a failure prints the HTML that caused it. An
    // index without a document, such as -1, stays a number.
    expect(hacks.map((index) => HOSTILE_DOCUMENTS[index] ?? index)).toEqual([])
    expect(remains).toEqual([])
    // Guards against an empty pass: each document gives at least two sections, so a count no
    // higher than the number of documents means that something was not shown.
    expect(await page.evaluate(() => document.querySelectorAll('section').length)).toBeGreaterThan(
      HOSTILE_DOCUMENTS.length,
    )
    await page.close()
  },
)
