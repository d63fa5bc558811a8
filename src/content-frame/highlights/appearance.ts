/*
 * Keeps which highlight is activated, which is hovered and which icons each one has, and writes
 * this to the drawn elements as classes. Changes of activation and hover go through update, which
 * stores the new ids and then redraws the highlights concerned; a change of icons redraws its own
 * highlight directly. Because the state is held by id and not in the elements, showAppearance can
 * restore it on elements that were just created.
 */
import { compact, isEqual, uniq } from 'lodash-es'
import { classList, isImageElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { getHighlightElementsForId } from '#/content-frame/highlights/highlightElements'
import { highlightMarkup } from '#/content-frame/highlights/markup'
import {
  isHighlightResizeWaitingForRender,
  markResizeStatus,
  showResizeHandlesOf,
  tellPlaceOfResizeHandles,
} from '#/content-frame/highlights/resizing'
import type { HighlightIcon } from '#/content-frame/messages'

/** What is kept here belongs to the highlight, also while it isn't drawn. */

let idOfActivatedHighlight: string | null = null
let idOfHoveredHighlight: string | null = null
const iconsOfHighlights = new Map<string, Record<HighlightIcon, boolean>>()

const { highlightClassName, imageHighlightClassName } = highlightMarkup

/** Also to be called when the highlight was drawn anew. */
export function showAppearance(id: string | null): void {
  const icons = id ? iconsOfHighlights.get(id) : undefined
  for (const element of getHighlightElementsForId(id)) {
    const set = (name: string, isSet: boolean) => classList[isSet ? 'add' : 'remove'](element, name)
    // A picture has an active class of its own, but shares the hover and icon classes with text.
    const activeName = isImageElement(element) ? imageHighlightClassName : highlightClassName
    set(`${activeName}--active`, id === idOfActivatedHighlight)
    set(`${highlightClassName}--hover`, id === idOfHoveredHighlight)
    set(`${highlightClassName}--has-note`, icons?.note ?? false)
    set(`${highlightClassName}--has-tag`, icons?.tag ?? false)
  }
  markResizeStatus()
  if (id && id === idOfActivatedHighlight) {
    tellPlaceOfResizeHandles(id)
  }
}

function update(activated: string | null, hovered: string | null): void {
  const changed = [idOfActivatedHighlight, idOfHoveredHighlight]
  if (isEqual(changed, [activated, hovered])) {
    return
  }
  // Stored before the redraw, because showAppearance compares each id with these two.
  idOfActivatedHighlight = activated
  idOfHoveredHighlight = hovered
  // Old and new ids, each once: when activation goes from a to b while b is hovered, a loses its
  // active class and b gains one, with a single redraw each.
  for (const id of new Set([...changed, activated, hovered])) {
    showAppearance(id)
  }
  showResizeHandlesOf(uniq(compact([activated, hovered])))
}

export const getIdOfActivatedHighlight = (): string | null => idOfActivatedHighlight

export const onHighlightActivated = (id: string): void => update(id, idOfHoveredHighlight)

export const onHighlightDeactivated = (): void => update(null, idOfHoveredHighlight)

export const onHighlightHovered = (id: string | null): void => update(idOfActivatedHighlight, id)

export function updateIcons(id: string, icons: Record<HighlightIcon, boolean>): void {
  // Compared before the map is overwritten. Unknown icons count as none, so a first report without
  // note and tag doesn't count as a change.
  const isChanged = !isEqual(icons, iconsOfHighlights.get(id) ?? { note: false, tag: false })
  iconsOfHighlights.set(id, icons)
  showAppearance(id)
  // Icons of a highlight that isn't drawn take no room in the text, so nothing has moved.
  if (isChanged && getHighlightElementsForId(id).length > 0) {
    portalGate.emit('content-moved')
  }
}

/** One that was only resized comes back at once, and is still the active one then. */
export function forgetFocusOf(ids: readonly string[]): void {
  const keepUnlessRemoved = (id: string | null) =>
    id && ids.includes(id) && !isHighlightResizeWaitingForRender(id) ? null : id
  update(keepUnlessRemoved(idOfActivatedHighlight), keepUnlessRemoved(idOfHoveredHighlight))
}

export function resetAppearance(): void {
  // Cleared first, so that the redraw in update finds no icons for the highlights that lose their
  // focus.
  iconsOfHighlights.clear()
  update(null, null)
}
