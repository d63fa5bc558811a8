import { reject } from 'lodash-es'

/** The styles let a table, an output or a formula with this attribute be scrolled by itself. */
export const WIDE_TABLE_ATTRIBUTE = 'data-qv-wide'
/** A formula goes on beside the screen, never below it. */
const WITH_ROWS = `[${WIDE_TABLE_ATTRIBUTE}]:not(math)`

/** Only these: the others keep the layout that their book gave them, and run on from page to page. */
export function markWideTables(container: HTMLElement): void {
  const getWidth = (element: Element | undefined) => element?.getClientRects()[0]?.width ?? 0
  const { paddingLeft, paddingRight } = getComputedStyle(container)
  const room =
    getWidth(container) - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
  const tables = container.querySelectorAll<HTMLTableElement>(
    `.document-content table:not([${WIDE_TABLE_ATTRIBUTE}], table table)`,
  )
  const wide = [...tables].filter(
    (table) =>
      Math.max(getWidth(table), getWidth(table.rows[0])) >
      Math.min(room, getWidth(table.parentElement!)) + 1,
  )
  for (const table of [...wide, ...findWideTablesOfMail(container)]) {
    table.setAttribute(WIDE_TABLE_ATTRIBUTE, 'true')
  }
  markWideOutputs(container)
  markWideFormulas(container)
}

const isWiderThanFrame = (it: Element) => it.scrollWidth > it.clientWidth

/** No browser breaks them, also within a sentence. */
function markWideFormulas(container: HTMLElement): void {
  const formulas = [...container.querySelectorAll('.document-content math')]
  // Only with it do those of a sentence show whether they have room.
  for (const formula of formulas) {
    formula.setAttribute(WIDE_TABLE_ATTRIBUTE, 'true')
  }
  for (const formula of reject(formulas, isWiderThanFrame)) {
    formula.removeAttribute(WIDE_TABLE_ATTRIBUTE)
  }
}

/** Fewer are lines of code that have a remark at their end. */
const MIN_ROWS = 3

/** Programs write tables, too, with blanks between the columns. Wrapped, as code is in pages, these would be torn apart. */
function markWideOutputs(container: HTMLElement): void {
  const outputs = [...container.querySelectorAll('.document-content pre')].filter(
    ({ textContent }) => {
      const lines = textContent.split('\n').filter((line) => line.trim())
      const rows = lines.filter((line) => /\S {2,}\S/.test(line))
      return rows.length >= MIN_ROWS && rows.length > lines.length / 2
    },
  )
  // Only with it do the lines show how long they are.
  for (const output of outputs) {
    output.setAttribute(WIDE_TABLE_ATTRIBUTE, 'true')
  }
  // Who turns the page would miss the rest of one that is higher than it, such as a whole page of a manual.
  const isShown = (it: Element) => isWiderThanFrame(it) && it.scrollHeight <= it.clientHeight + 1
  for (const output of reject(outputs, isShown)) {
    output.removeAttribute(WIDE_TABLE_ATTRIBUTE)
  }
}

/** A mail lies in tables itself, so only the innermost can be figures. They widen all that is around them. */
function findWideTablesOfMail(container: HTMLElement): HTMLElement[] {
  const start = container.getClientRects()[0]?.left ?? 0
  const tables = container.querySelectorAll<HTMLElement>(
    `.document-content--original-email table:not([${WIDE_TABLE_ATTRIBUTE}], :has(table))`,
  )
  return [...tables].filter((table) => {
    const { left, width } = table.getClientRects()[0] ?? { left: start, width: 0 }
    // In pages, those further on stand beside the first.
    return ((left - start) % innerWidth) + width > innerWidth
  })
}

export const getWideTable = (node: Node): Element | null | undefined =>
  (node instanceof Element ? node : node.parentElement)?.closest(`[${WIDE_TABLE_ATTRIBUTE}]`)

/** Moves only what is in the table: wherever that stands, the reader is brought there by other means. */
export function showInWideTable(target: Range | Element): void {
  const table = getWideTable(target instanceof Range ? target.startContainer : target)
  if (!table) {
    return
  }
  const [frame, box] = [table, target].map((it) => it.getBoundingClientRect()) as [DOMRect, DOMRect]
  table.scrollBy({
    left: getWayInto([frame.left, frame.right], [box.left, box.right]),
    top: getWayInto([frame.top, frame.bottom], [box.top, box.bottom]),
    behavior: 'instant',
  })
}

/**
 * In pages, a table that can be moved sideways can't run on over them. Whoever turns the page meets its other rows
 * first. False where all of those on the screen have been shown.
 */
export function showMoreRows(
  container: Element,
  isForward: boolean,
  isOnPage: (table: Element) => boolean,
): boolean {
  const table = [...container.querySelectorAll(WITH_ROWS)].find((it) => {
    const hidden = isForward ? it.scrollHeight - it.clientHeight - it.scrollTop : it.scrollTop
    return hidden > 1 && isOnPage(it)
  })
  if (!table) {
    return false
  }
  const { top, bottom } = table.getBoundingClientRect()
  const firstCut = [...table.querySelectorAll('tr')].find(
    (row) => row.getBoundingClientRect().bottom > bottom,
  )
  const way = (firstCut?.getBoundingClientRect().top ?? bottom) - top
  const step = isForward && way > 1 ? way : table.clientHeight
  // The names of the rows stand in the first column.
  table.scrollTo({
    left: 0,
    top: table.scrollTop + (isForward ? step : -step),
    behavior: 'instant',
  })
  return true
}

/** Whoever turns back to a page comes from the last rows of its tables, also where they have never seen them. */
export function enterTables(
  container: Element,
  isForward: boolean,
  isOnPage: (table: Element) => boolean,
): void {
  for (const table of container.querySelectorAll(WITH_ROWS)) {
    if (isOnPage(table)) {
      table.scrollTop = isForward ? 0 : table.scrollHeight
    }
  }
}

/** None where the target is in the frame already; its start counts more than its end. */
const getWayInto = ([from, to]: [number, number], [start, end]: [number, number]): number =>
  start < from ? start - from : Math.max(0, Math.min(end - to, start - from))

/** What a finger there can move sideways by itself. */
export function findWideContent(target: EventTarget | null): Element | undefined {
  for (let element = target as Element | null; element; element = element.parentElement) {
    const isWide = element.scrollWidth > element.clientWidth + 1
    if (isWide && /auto|scroll/.test(getComputedStyle(element).overflowX)) {
      return element
    }
  }
  return undefined
}

/** `distance`: of a finger, to the right. At the content's end the drag is the page's again. */
export function isScrollingSideways(target: EventTarget | null, distance: number): boolean {
  const content = findWideContent(target)
  if (!content) {
    return false
  }
  const { scrollLeft, scrollWidth, clientWidth } = content
  const hidden = scrollWidth - clientWidth
  const isRtl = getComputedStyle(content).direction === 'rtl'
  const hiddenLeft = isRtl ? hidden + scrollLeft : scrollLeft
  return (distance > 0 ? hiddenLeft : hidden - hiddenLeft) > 1
}
