/*
 * Checks that a notice leaves a strip of the document's ground between itself and the header, in
 * scrolling and in pages. A table pairs the text of each notice with the call that shows it; the
 * test opens an article, sets the header, shows the notice and then asks the browser what lies
 * just below the header.
 */
import type { BrowserContext } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { YouTubeEnhancedTranscriptStatus } from '#/foundations/documents/documentEnums'
import { openBrowser } from '../chromium'
import { ReadingPage } from './readingPage'

let browser: BrowserContext
beforeAll(async () => {
  browser = await openBrowser()
})

const NOTICES: [text: string, show: (host: ReadingPage) => unknown][] = [
  [
    'You saved this paywalled article',
    ({ gate }) =>
      gate.methods.toggleTruncatedArticleBanner('http://site.test/', 'http://site.test/help'),
  ],
  [
    'You made a highlight on the original page',
    ({ gate }) => gate.emit('add-failed-extension-or-youtube-highlights-message', { amount: 1 }),
  ],
  [
    'Enhancing transcript',
    ({ gate }) =>
      gate.methods.mobileUpdateEnhancedYoutubeTranscriptStatus(
        YouTubeEnhancedTranscriptStatus.Pending,
      ),
  ],
]

test.each(NOTICES)(
  'the picture behind the title does not shine through above "%s"',
  async (text, show) => {
    for (const isPaginatedMode of [false, true]) {
      // Starts afresh for each mode, so no notice or style is left from the round before.
      const host = await ReadingPage.start(browser)
      await host.setStyles({ isPaginatedMode })
      await host.openArticle('<p>The harbour was quiet.</p>', { isPaginatedMode })
      await host.setHeader({})
      await show(host)
      const between = await host.page.getByText(text).evaluate((notice) => {
        const { bottom } = document.getElementById('QVHeaderContainer')!.getBoundingClientRect()
        // Probes the topmost element one pixel below the header, halfway across the window.
        const element = document.elementFromPoint(innerWidth / 2, bottom + 1)!
        return {
          isNotice: notice.contains(element),
          isOnGround: element.closest('#QVDocumentContainer') !== null,
        }
      })
      expect(between, `in pages: ${isPaginatedMode}`).toEqual({ isNotice: false, isOnGround: true })
      expect(host.problems).toEqual([])
    }
  },
)
