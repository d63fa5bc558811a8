export function getSelectedRanges(selection: Selection | null | undefined): Range[] {
  return Array.from({ length: selection?.rangeCount ?? 0 }, (_, index) =>
    selection!.getRangeAt(index),
  )
}

/** Nothing also when only a caret stands in the text. */
export function getFirstRangeFromSelectionIfNotEmpty(
  selection: Selection | null | undefined,
): Range | null {
  const [range] = getSelectedRanges(selection)
  return range && !range.collapsed ? range : null
}

const describeSelection = () => {
  const range = getFirstRangeFromSelectionIfNotEmpty(getSelection())
  return range && [range.startContainer, range.startOffset, range.endContainer, range.endOffset]
}

type Description = ReturnType<typeof describeSelection>

let handledSelection: Description = null
let ownSelection: Description = null

/** What the page selected by itself, or has told the app of, is no news when it changes to that. */
export function markSelectionAsHandled(): void {
  handledSelection = describeSelection()
}

const isSelected = (described: Description): boolean =>
  describeSelection()?.every((part, index) => part === described?.[index]) ?? true

export const isSelectionHandled = (): boolean => isSelected(handledSelection)

export const isSelectionMadeByPage = (): boolean => isSelected(ownSelection)

/** A browser may keep only the first of several ranges. */
export function setSelectedRanges(selection: Selection, ranges: Range[]): void {
  selection.removeAllRanges()
  for (const range of ranges) {
    selection.addRange(range)
  }
  markSelectionAsHandled()
  ownSelection = handledSelection
}

export const isAnythingSelected = (): boolean => getSelection()?.isCollapsed === false

/** Also with the handle of a highlight. Whoever does so wants the text to stay where it is. */
export const isChoosingText = (): boolean =>
  isAnythingSelected() || document.querySelector('[data-resize-status]') !== null

export function clearSelection(): void {
  getSelection()?.removeAllRanges()
}
