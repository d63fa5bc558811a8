import { sortBy, sortedIndexBy } from 'lodash-es'
import { type RefObject, useLayoutEffect } from 'react'
import type { View } from 'react-native'
import { noteNewPlace } from '#/ui/list/drawnCells'

const getIndex = (cell: HTMLElement): number => Number(cell.dataset['index'])

/** Screen readers and the Tab key go by the document, where a cell that is used again keeps its place. */
export function useCellOrder(cell: RefObject<View | null>, index: number): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies(index): a cell that is used again has another place
  useLayoutEffect(() => {
    const element = cell.current as HTMLElement | null
    if (element?.parentElement) {
      putInOrder(element.parentElement)
      noteNewPlace(element)
    }
  }, [cell, index])
}

function putInOrder(holder: HTMLElement): void {
  const cells = [...holder.children] as HTMLElement[]
  if (cells.every((cell, place) => place === 0 || getIndex(cells[place - 1]!) < getIndex(cell))) {
    return
  }
  // Inserted anew, a card's web page would be loaded from the beginning.
  const move = (holder.moveBefore ?? holder.insertBefore).bind(holder)
  const steady = new Set(findSteadyCells(cells))
  let next: HTMLElement | null = null
  for (const cell of sortBy(cells, getIndex).reverse()) {
    if (!steady.has(cell)) {
      move(cell, next)
    }
    next = cell
  }
}

interface Link {
  cell: HTMLElement
  before?: Link | undefined
}

/** As many as stand in order already, with the one that has the focus: moved, it would lose it. */
function findSteadyCells(cells: HTMLElement[]): HTMLElement[] {
  const focused = cells.findIndex((cell) => cell.contains(document.activeElement))
  const isOnRightSide = (cell: HTMLElement, place: number) =>
    focused === -1 ||
    Math.sign(getIndex(cell) - getIndex(cells[focused]!)) === Math.sign(place - focused)
  /** Of the rows in order so far, the lowest that ends each length. */
  const ends: Link[] = []
  for (const cell of cells.filter(isOnRightSide)) {
    const length = sortedIndexBy(ends, { cell }, (it) => getIndex(it.cell))
    ends[length] = { cell, before: ends[length - 1] }
  }
  const steady: HTMLElement[] = []
  for (let link = ends.at(-1); link; link = link.before) {
    steady.push(link.cell)
  }
  return steady
}
