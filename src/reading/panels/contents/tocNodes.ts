import type { TableOfContentsEntry } from '#/store/state/stateTree'

/** A heading in the tree of headings; its number is the entry's place in the list. */
export interface TocNode {
  item: TableOfContentsEntry
  /** Null at the top. */
  parentIndex: number | null
  hasChildren: boolean
}

/** A heading belongs to the nearest one before it of any higher level; levels may be skipped. */
export function convertTocItemsToNodes(entries: TableOfContentsEntry[]): TocNode[] {
  const nodes: TocNode[] = []
  /** The headings that the current one stands under. */
  const path: number[] = []
  entries.forEach((item, index) => {
    while (path.length > 0 && nodes[path.at(-1)!]!.item.headingLevel >= item.headingLevel) {
      path.pop()
    }
    const parentIndex = path.at(-1) ?? null
    if (parentIndex !== null) {
      nodes[parentIndex]!.hasChildren = true
    }
    nodes.push({ item, parentIndex, hasChildren: false })
    path.push(index)
  })
  return nodes
}

/** From the parent upwards. */
export function getAncestors(nodes: TocNode[], index: number): number[] {
  const ancestors: number[] = []
  let parentIndex = nodes[index]?.parentIndex ?? null
  while (parentIndex !== null) {
    ancestors.push(parentIndex)
    parentIndex = nodes[parentIndex]!.parentIndex
  }
  return ancestors
}

/** The numbers of the headings that no folded branch hides. */
export function getVisibleNodes(nodes: TocNode[], unfolded: ReadonlySet<number>): number[] {
  const isVisible: boolean[] = []
  nodes.forEach(({ parentIndex }, index) => {
    isVisible[index] =
      parentIndex === null || (unfolded.has(parentIndex) && isVisible[parentIndex]!)
  })
  return [...nodes.keys()].filter((index) => isVisible[index])
}
