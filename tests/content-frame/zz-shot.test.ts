/*
 * Takes one reading page through four rounds of styling, opening a book, tapping, swiping and
 * closing, and fails with the name of the first step that does not settle. Each action goes
 * through `step`, which races it against six seconds. On a hang the page's script is paused
 * through the debugger, so that the log shows the stack it was stuck in.
 */
import { test } from 'vitest'
import { openBrowser } from '../chromium'
import { ReadingPage } from './readingPage'

const SENTENCE = 'The harbour was quiet, and the boats lay on the sand until the water came back. '
/**
 * The heading counts as a node as well: `ch('a', 8)` has eight paragraphs and a `nodeCount` of 9.
 */
const ch = (id: string, n: number) => ({
  id,
  nodeCount: n + 1,
  html:
    `<h1 id="${id}-title">Chapter ${id}</h1>` +
    Array.from({ length: n }, (_, i) => `<p>${i}. ${SENTENCE.repeat(3)}</p>`).join(''),
})
test('hang', async () => {
  const host = await ReadingPage.start(await openBrowser())
  const cdp = await host.page.context().newCDPSession(host.page)
  await cdp.send('Debugger.enable')
  cdp.on('Debugger.paused', (e) =>
    console.log(
      'PAUSED',
      e.callFrames
        .slice(0, 12)
        .map((f) => f.functionName + ':' + f.location.lineNumber + ':' + f.location.columnNumber)
        .join('\n'),
    ),
  )
  const step = async (name: string, p: Promise<unknown>) => {
    const r = await Promise.race([
      p.then(() => 'ok'),
      new Promise((r) => setTimeout(() => r('HANG'), 6000)),
    ])
    console.log(name, r)
    if (r === 'HANG') {
      // The answer is not awaited, as a stuck page may give none. The three seconds after it let
      // the paused event arrive and be logged before the error ends the test.
      cdp.send('Debugger.pause').catch(() => {})
      await new Promise((r) => setTimeout(r, 3000))
      throw new Error(name)
    }
  }
  for (let k = 0; k < 4; k++) {
    await step('styles', host.setStyles({ isPaginatedMode: true }))
    await step('book', host.openBook([ch('a', 8), ch('b', 8)], { isPaginatedMode: true }))
    await step('anim', host.gate.methods.mobileTogglePaginationAnimationsDisabled(true))
    for (let i = 0; i < 3; i++) {
      await step('tap', host.touch([370, 400]))
      await step(
        'wait',
        host.page.evaluate(() => 1),
      )
    }
    await step('swipe', host.touch([100, 400], [150, 402], [260, 410]))
    await step('tap left', host.touch([20, 400]))
    await step('tap left', host.touch([20, 400]))
    await step('mid', host.touch([200, 400]))
    await step('vert', host.touch([200, 400], [190, 480]))
    await step('styles', host.setStyles({}))
    await step('close', host.close())
  }
}, 80000)
