/*
 * Finds rows of tab names, pairs each name with the panel at the same position, puts it in bold
 * above that panel and drops the row. Rows come from a role, from links or list items that look
 * like tabs, and from groups of labels. Both the naming and the test for a table of contents get
 * their panels from findPanels, so they judge the same parts.
 */
import { getLetters, isSameText } from './findHeadline'
import { findRow, getLength, HEADINGS, isRowOfTabs } from './partsOfSite'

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
    // Names and panels are matched by position alone, so a differing count or an empty name leaves
    // the row as it is.
    if (panels.length === names.length && names.every((it) => getLength(it) > 0)) {
      for (const [at, panel] of panels.entries()) {
        const name = names[at]!.textContent!.trim()
        const pictures = names[at]!.querySelectorAll('img')
        if (pictures.length > 0) {
          // This moves the pictures out of the row before it is removed. The name is prepended
          // after them and so stands on top.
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

/** Of chapters, most of which begin with what the list calls them. */
function isContents(row: Element): boolean {
  const panels = findPanels(row)
  const isNamed = (panel: Element, at: number) => {
    const heading = panel.querySelector(HEADINGS)?.textContent?.trim() ?? ''
    const [short, long] = [heading, row.children[at]?.textContent ?? '']
      .map(getLetters)
      .sort((a, b) => a.length - b.length)
    return short !== '' && long!.includes(short!) && panel.textContent!.trim().startsWith(heading)
  }
  // Of four panels three must begin with their name, as two are not more than half. Without panels
  // this is false.
  return panels.filter(isNamed).length > panels.length / 2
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
