import { type RefObject, useEffect, useMemo, useRef } from 'react'
import type { View } from 'react-native'

const CONTROLS = 'a[href], button, input, textarea, select, iframe, [tabindex]'

/** Of several that lie over each other, the last has the keys. */
const holders: HTMLElement[] = []

/** While active, the focus is in the view and the Tab key goes round in it; then it goes back. */
export function useHeldFocus(view: RefObject<View | null>, isActive: boolean): void {
  const opener = useFocusBefore(isActive)
  useEffect(() => {
    const holder = view.current as HTMLElement | null
    if (!isActive || !holder) {
      return
    }
    holders.push(holder)
    holder.tabIndex = -1
    holder.style.outline = 'none'
    if (!holder.contains(document.activeElement)) {
      takeFocus(holder)
    }
    const onKeyDown = (event: KeyboardEvent) => {
      // An alert holds the focus by itself.
      const hasKeys = holders.at(-1) === holder && !document.querySelector('dialog[open]')
      if (event.key === 'Tab' && hasKeys) {
        keepTabInside(holder, event)
      } else if (event.key === 'Enter' && hasKeys && event.repeat && !isField(event.target)) {
        // What was pressed may take a moment to close.
        event.preventDefault()
      }
    }
    document.addEventListener('keydown', onKeyDown, true)
    return () => {
      document.removeEventListener('keydown', onKeyDown, true)
      holders.splice(holders.indexOf(holder), 1)
      const focused = document.activeElement
      if (focused === document.body || holder.contains(focused)) {
        giveFocusBack(opener)
      }
    }
  }, [view, isActive, opener])
}

/** When being away ends, the focus is where it was before. */
export function useFocusReturn(isAway: boolean): void {
  const before = useFocusBefore(isAway)
  const left = useRef(before)
  useEffect(() => {
    if (!isAway && holders.length === 0) {
      giveFocusBack(left.current)
    }
    left.current = before
  }, [isAway, before])
}

/**
 * An open page has the keys whenever nothing else does: no field, no sheet and no button that was reached
 * by key. Of several frames in the view the last lies in front.
 */
export function useKeysInPage(view: RefObject<View | null>, pageId: string | undefined): void {
  useEffect(() => {
    const frames = (view.current as HTMLElement | null)?.querySelectorAll('iframe')
    const frame = pageId && frames?.[frames.length - 1]
    if (!frame) {
      return
    }
    const takeKeys = () => {
      const { activeElement } = document
      const isFree = activeElement === document.body || activeElement?.closest('[inert]')
      if (isFree && holders.length === 0 && document.hasFocus()) {
        takeFocus(frame)
      }
    }
    takeKeys()
    // What has the focus next isn't known before. The Tab key leads somewhere itself, and into a page only after a
    // while: who gives that the focus meanwhile takes the keys from it.
    let timer: ReturnType<typeof setTimeout> | undefined
    let isLed = false
    const onKeyDown = ({ key }: KeyboardEvent) => {
      isLed = key === 'Tab'
      setTimeout(() => (isLed = false))
    }
    const onFocusOut = () => {
      clearTimeout(timer)
      timer = isLed ? undefined : setTimeout(takeKeys)
    }
    // Only keys and screen readers need a place among the buttons, and they press them without a pointer. It comes
    // first: a sheet gives the focus back to who has it now.
    const onClick = ({ pointerType }: PointerEvent) => {
      const isOnButton = document.activeElement?.matches('button, [role=button]')
      if (pointerType && isOnButton && holders.length === 0) {
        takeFocus(frame)
      }
    }
    document.addEventListener('keydown', onKeyDown, true)
    document.addEventListener('focusout', onFocusOut)
    document.addEventListener('click', onClick, true)
    return () => {
      document.removeEventListener('keydown', onKeyDown, true)
      document.removeEventListener('focusout', onFocusOut)
      document.removeEventListener('click', onClick, true)
      clearTimeout(timer)
      frame.blur()
    }
  }, [view, pageId])
}

/** Read while drawing: by the time of an effect, a field may have taken the focus by itself. */
const useFocusBefore = (isActive: boolean) =>
  useMemo(() => (isActive ? notePlace(document.activeElement as HTMLElement) : null), [isActive])

interface FocusPlace {
  element: HTMLElement | null
  /** The cells of the list in which it stands, and which of them holds it. */
  cells?: Element | null
  index: number
}

function notePlace(element: HTMLElement | null): FocusPlace {
  const cell = element?.closest<HTMLElement>('[data-index]')
  return { element, cells: cell?.parentElement, index: Number(cell?.dataset['index']) }
}

/**
 * A finger may still be down on the control that loses the focus, as on a row that was held. Hearing of
 * that, the platform would give the touch up, and the rest of it would press what has come beneath.
 */
function takeFocus(element: HTMLElement): void {
  const keepQuiet = (event: Event) => event.stopPropagation()
  window.addEventListener('blur', keepQuiet, true)
  element.focus({ preventScroll: true })
  window.removeEventListener('blur', keepQuiet, true)
}

const isField = (target: EventTarget | null) => (target as Element).matches('input, textarea')

function giveFocusBack(place: FocusPlace | null): void {
  window.addEventListener('keydown', passOverHeldKey, true)
  const element = place?.element
  if (element && !element.isConnected) {
    focusNextRow(place)
  } else if (element && !isField(element)) {
    // A field would bring the keyboard of a touch screen up again.
    element.focus({ preventScroll: true })
    // What was done in between may take the row out of its list only now.
    const onFocusOut = () =>
      setTimeout(() => {
        if (!element.isConnected && document.activeElement === document.body) {
          focusNextRow(place)
        }
      })
    element.addEventListener('focusout', onFocusOut, { once: true })
  }
}

/** What closes may do so while the key that was pressed in it is still down. It presses nothing beneath. */
function passOverHeldKey(event: KeyboardEvent): void {
  if (!event.repeat) {
    window.removeEventListener('keydown', passOverHeldKey, true)
  } else if (event.key !== 'Tab') {
    event.preventDefault()
    event.stopPropagation()
  }
}

/** The row that has taken the place of one that has left, or else the last. */
function focusNextRow({ cells, index }: FocusPlace): void {
  const rows = [...(cells?.children ?? [])] as HTMLElement[]
  const next = rows.find((row) => Number(row.dataset['index']) === index) ?? rows.at(-1)
  next?.querySelector<HTMLElement>(CONTROLS)?.focus({ preventScroll: true })
}

function keepTabInside(holder: HTMLElement, event: KeyboardEvent): void {
  const controls = [...holder.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    (it) => it.tabIndex >= 0 && it.offsetParent && !it.closest(':disabled, [inert]'),
  )
  if (event.shiftKey) {
    controls.reverse()
  }
  const focused = document.activeElement
  if (focused === holder || focused === controls.at(-1) || !holder.contains(focused)) {
    event.preventDefault()
    controls[0]?.focus()
  }
}
