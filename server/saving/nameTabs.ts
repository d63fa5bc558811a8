import { isSameText } from './findHeadline'
import { findRow, getLength, HEADINGS, isRowOfTabs } from './partsOfSite'

const TAB_NAME = /(?<![a-z])tabs?(?![a-z])/i

/** As a saved text shows what all tabs hold, the name of each stands above its own part. */
export function nameTabs(text: Element): void {
  const labels = [...text.querySelectorAll('label + label')].map((it) => it.parentElement!)
  const isOfLinks = (it: Element) => [...it.children].every((child) => child.matches('a, li'))
  const rows = new Set([
    ...text.querySelectorAll('[role="tablist"]'),
    // Their roles come by script.
    ...[...text.querySelectorAll('div, ol, ul')].filter(
      (it) => isOfLinks(it) && isRowOfTabs(it) && !isContents(it),
    ),
    ...labels.filter((row) => [...row.children].every((it) => it.localName === 'label')),
  ])
  for (const row of rows) {
    const names = [...row.children]
    const panels = findPanels(row)
    if (panels.length === names.length && names.every((it) => getLength(it) > 0)) {
      for (const [at, panel] of panels.entries()) {
        const name = names[at]!.textContent!.trim()
        const pictures = names[at]!.querySelectorAll('img')
        if (pictures.length > 0) {
          panel.prepend(...pictures)
        }
        if (!isSameText(panel.querySelector(HEADINGS)?.textContent ?? '', name)) {
          const line = text.ownerDocument.createElement('p')
          line.append(text.ownerDocument.createElement('b'))
          line.firstElementChild!.append(name)
          panel.prepend(line)
        }
      }
      row.remove()
    }
  }
}

/** Of chapters, which begin with headings of their own. */
function isContents(row: Element): boolean {
  const panels = findPanels(row)
  const names = [row, ...row.querySelectorAll('*'), ...panels].map((it) => it.className)
  const hasHeading = (panel: Element) => {
    const heading = panel.querySelector(HEADINGS)
    return heading !== null && panel.textContent!.trim().startsWith(heading.textContent!.trim())
  }
  return !TAB_NAME.test(names.join(' ')) && panels.every(hasHeading)
}

/** Below the names, or in a box there. */
function findPanels(row: Element): Element[] {
  const whole = findRow(row)
  const beside = [...whole.parentElement!.children]
  const below = beside.slice(beside.indexOf(whole) + 1)
  const panels = below.filter((it) => it.getAttribute('role') === 'tabpanel')
  return panels.length > 0
    ? panels
    : [...(below[0]?.children ?? [])].filter((it) => it.matches('div, section'))
}
