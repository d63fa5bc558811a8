const KINDS: Record<string, string> = {
  ordered: 'ol',
  bullet: 'ul',
  checked: 'ul',
  unchecked: 'ul',
}
const POINT = `li:is([class*="ql-indent-"], ${Object.keys(KINDS).map((it) => `[data-list="${it}"]`)})`
/** As the editor numbers the points of each level. */
const TYPES = ['1', 'a', 'i']

/**
 * An editor that many small sites have writes one list for all that follow one another. Only its sheet shows which
 * points stand in others, and which have numbers, dots or ticks.
 */
export function nestLists(root: ParentNode): void {
  const lists = new Set<Element>([...root.querySelectorAll(POINT)].map((it) => it.parentElement!))
  for (const list of root.querySelectorAll('ul[data-checked]')) {
    const kind = list.getAttribute('data-checked') === 'true' ? 'checked' : 'unchecked'
    for (const point of list.children) {
      point.setAttribute('data-list', kind)
    }
    lists.add(list)
  }
  for (const list of lists) {
    // Else its numbers stand in its text already.
    if (!list.hasAttribute('data-qv-labelled')) {
      nest(list)
    }
  }
}

function nest(list: Element): void {
  /** Those that the last point stands in, the innermost last. */
  const open: { list: Element; level: number }[] = []
  const counts: number[] = []
  for (const point of [...list.children]) {
    const level = Number(/ql-indent-(\d)/.exec(point.className)?.[1] ?? 0)
    const kind = point.getAttribute('data-list') ?? ''
    const name = KINDS[kind] ?? list.localName
    while (open.length > 0 && open.at(-1)!.level > level) {
      open.pop()
    }
    counts.length = level + 1
    const count = (counts[level] ?? 0) + (name === 'ol' ? 1 : 0)
    counts[level] = count
    const last = open.at(-1)
    if (last?.level !== level || last.list.localName !== name) {
      const next = list.ownerDocument.createElement(name)
      if (name === 'ol') {
        next.setAttribute('type', TYPES[level % TYPES.length]!)
        next.setAttribute('start', `${count}`)
      }
      if (last?.level === level) {
        last.list.after(next)
        open.pop()
      } else if (last) {
        last.list.lastElementChild!.append(next)
      } else {
        list.before(next)
      }
      open.push({ list: next, level })
    }
    if (kind.endsWith('checked')) {
      point.prepend(kind === 'checked' ? '☑ ' : '☐ ')
    }
    open.at(-1)!.list.append(point)
  }
  list.remove()
}
