const name = (words: string) =>
  new RegExp(`(^|[\\s-])(${words})(-(alt|bold|circle|fill|lg|o|sign|solid|square))*(\\s|$)`)
const TICK = name('check|checkmark|ok|tick|yes')
const CROSS = name('close|cross|no|remove|times|x|xmark')
/** Those that readers can tick, or a server gets, are a form's. */
const TASK = 'li input[type="checkbox"][disabled]:not([name])'
const ICON = ':is(td, th, li) :is(i, span):empty:not(a *, button *)'

/** What a page says with the signs of a font that only its site has, or with stars. */
export function keepIcons(document: ParentNode): void {
  const isCross = (icon: Element) => CROSS.test(icon.className)
  const icons = [...document.querySelectorAll(ICON)].filter(
    (it) => isCross(it) || TICK.test(it.className),
  )
  const findCell = (icon: Element) => icon.closest('td, th, li')!
  // A list of nothing but ticks needs none.
  const lists = new Set(icons.filter(isCross).map((it) => findCell(it).parentElement))
  for (const icon of icons) {
    const cell = findCell(icon)
    if (cell.localName === 'li' ? lists.has(cell.parentElement) : !cell.textContent!.trim()) {
      icon.replaceWith(isCross(icon) ? '✗ ' : '✓ ')
    }
  }
  for (const task of document.querySelectorAll(TASK)) {
    task.replaceWith(task.hasAttribute('checked') ? '☑ ' : '☐ ')
  }
  for (const stars of document.querySelectorAll('[role="img"][aria-label]:not(img, svg)')) {
    const words = stars.getAttribute('aria-label')!
    // One drawing alone may be a chart.
    const isDrawn =
      stars.querySelector('img') !== null || stars.querySelectorAll('svg').length === 1
    if (/\d/.test(words) && !stars.textContent!.trim() && !isDrawn) {
      stars.textContent = words
    }
  }
}
