import type { Frame, Page } from 'playwright-core'

/** Runs in the reading page, once it stands still: the words and pictures that a reader sees. */
async function listVisible(top?: number): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  const barHeight = top ?? (window as { safeAreaMargins?: DOMRect }).safeAreaMargins!.top
  const isBeside = ({ left, right }: DOMRect) => right <= 0 || left >= innerWidth
  const visible: string[] = []
  const walker = document.createTreeWalker(document.getElementById('document-text-content')!)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (node instanceof HTMLImageElement) {
      const box = node.getBoundingClientRect()
      if (box.bottom > barHeight && box.top < innerHeight && !isBeside(box))
        visible.push(node.dataset['qvName'] ?? node.id)
    }
    for (const { 0: word, index } of node instanceof Text ? node.data.matchAll(/\S+/g) : []) {
      const range = new Range()
      range.setStart(node, index)
      range.setEnd(node, index + 1)
      const box = range.getBoundingClientRect()
      // Scrolling goes by whole pixels.
      const isLevel = box.top >= barHeight - 1 && box.bottom <= innerHeight
      if (isLevel && !isBeside(box)) visible.push(word)
    }
  }
  return visible
}

/** The first word below the bar, or the name of the picture there. */
export const findTopLine = async (page: Page | Frame): Promise<string> =>
  (await page.evaluate(listVisible, undefined))[0]!

export const isOnScreen = async (page: Page | Frame, word: string): Promise<boolean> =>
  (await page.evaluate(listVisible, undefined)).includes(word)

/** From below the bar, or from `top`. */
export const readScreen = async (page: Page | Frame, top?: number): Promise<string> =>
  (await page.evaluate(listVisible, top)).join(' ')
