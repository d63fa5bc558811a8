import { throttle, uniq } from 'lodash-es'
import { joinLookalikes } from '#/foundations/text/lookalikes'
import { partAccents } from '#/foundations/text/pdfAccents'
import { gate } from '#/pdf-frame/gate'
import { eventBus, findController, viewer } from '#/pdf-frame/viewer'

/** Matches show and count as they come: in a file of pictures the last page takes a long time. */

const REPORT_EVERY_MS = 100

let query = ''

const report = throttle(() => {
  const pages: unknown[][] = findController.pageMatches ?? []
  const { pageIdx, matchIdx } = findController.selected!
  const countOf = (some: unknown[][]) => some.reduce((sum, { length }) => sum + length, 0)
  void gate.emit('matches-changed', {
    count: countOf(pages),
    index: pageIdx < 0 ? 0 : countOf(pages.slice(0, pageIdx)) + matchIdx,
    isExhaustive: pages.filter(Boolean).length === viewer.pagesCount,
  })
}, REPORT_EVERY_MS)

eventBus.on('updatetextlayermatches', () => {
  if (query) {
    // The controller has done its counting by then.
    queueMicrotask(report)
  }
})

// The library brings a match to the very top, where the bar lies.
const scrollMatchIntoView = findController.scrollMatchIntoView.bind(findController)
findController.scrollMatchIntoView = (match) => {
  const before = viewer.container.scrollTop
  scrollMatchIntoView(match)
  if (viewer.container.scrollTop !== before) {
    eventBus.dispatch('lookup', {})
    match.element.scrollIntoView({ block: 'center', inline: 'nearest' })
  }
}

// As in pages, "lodz" finds "Łódź". The library only leaves out accents.
const match = findController.match.bind(findController)
findController.match = (queries, text, page) =>
  match([queries].flat().map(joinLookalikes), joinLookalikes(text), page)

const search = (type: string, findPrevious = false) => {
  const queries = uniq([query, partAccents(query)])
  eventBus.dispatch('find', { type, query: queries, findPrevious, highlightAll: true })
}

export function find(text: string): void {
  endFinding()
  // The library leaves the half-spaces of Persian out of the text.
  query = text.replaceAll('\u200c', '').trim()
  if (query) {
    // Without a type the controller would wait for more typing.
    search('submit')
  } else {
    void gate.emit('matches-changed', { count: 0, index: 0, isExhaustive: true })
  }
}

export const findAgain = (step: 1 | -1): void => search('again', step < 0)

export function endFinding(): void {
  query = ''
  report.cancel()
  eventBus.dispatch('findbarclose', {})
}
