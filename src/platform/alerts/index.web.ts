import { findWayOut } from './findWayOut'
import {
  afterQuiet,
  getTouchedSpot,
  noteTouchAt,
  SECOND_TOUCH_MS,
  SLOW_TOUCH_MS,
  SLOWEST_TOUCH_MS,
} from './secondTouch'
import type { SetAlertColorScheme, ShowAlert } from './types'

const DIALOG_STYLE =
  'border:0;border-radius:14px;padding:20px;max-width:min(320px,85vw);white-space:pre-wrap;' +
  'overflow-wrap:anywhere;font:15px/1.4 system-ui,sans-serif'
const BUTTON_STYLE =
  'display:block;width:100%;padding:10px;margin-top:8px;border:0;border-radius:8px;' +
  'font:inherit;font-weight:600;cursor:pointer'

const COLORS = {
  light: { text: '#1f2023', destructive: '#c62828', dialog: '#fff', button: '#f0f0f2' },
  dark: { text: '#e8eaed', destructive: '#ff8a80', dialog: '#26292e', button: '#393d44' },
}
let colors = COLORS.light

export const setAlertColorScheme: SetAlertColorScheme = (scheme) => {
  colors = COLORS[scheme]
}

export const showAlert: ShowAlert = (title, message, buttons = [{ text: 'OK' }]) => {
  const dialog = document.createElement('dialog')
  dialog.style.cssText = `${DIALOG_STYLE};color:${colors.text};background:${colors.dialog}`
  dialog.setAttribute('role', 'alertdialog')
  dialog.setAttribute('aria-label', title)

  const heading = document.createElement('strong')
  heading.textContent = title
  const text = document.createElement('div')
  text.textContent = message ?? ''
  dialog.append(heading, text)

  const close = (onPress?: () => void) => {
    dialog.close()
    dialog.remove()
    onPress?.()
  }
  const wayOut = findWayOut(buttons)
  const leave = () => {
    if (wayOut) close(wayOut.onPress)
  }

  for (const { text: label, style, onPress } of buttons) {
    const button = document.createElement('button')
    button.textContent = label
    button.style.cssText = `${BUTTON_STYLE};background:${colors.button}`
    button.style.color = style === 'destructive' ? colors.destructive : colors.text
    button.onclick = () => close(onPress)
    dialog.append(button)
  }

  dialog.oncancel = (event) => {
    event.preventDefault()
    leave()
  }
  dialog.onkeydown = (event) => {
    // Left to the browser, a second Escape closes any dialog without a word.
    if (event.key === 'Escape') dialog.oncancel?.(event)
    // A key that is still held has answered the question before.
    else if (event.repeat && event.key !== 'Tab') event.preventDefault()
  }
  dialog.onmousedown = (event) => {
    // The field that gets the focus back would have lost its caret. Words can still be selected.
    if (event.target !== heading && event.target !== text) event.preventDefault()
  }
  // Its answer may bring up the next question.
  dialog.onpointerdown = ({ clientX, clientY }) => noteTouchAt(clientX, clientY)
  dialog.onclick = (event) => {
    if (event.target === dialog) leave()
  }
  const isForGood = buttons.some(({ style }) => style === 'destructive')
  coverTouchedSpot(dialog, isForGood ? SLOWEST_TOUCH_MS : SLOW_TOUCH_MS)
  document.body.append(dialog)
  dialog.showModal()
  // A hurried second touch belongs to the control that asks, and gives no answer.
  dialog.inert = true
  afterQuiet(SECOND_TOUCH_MS, () => {
    dialog.inert = false
    dialog.querySelector('button')?.focus()
  })
}

/** A slow second touch gives no answer either; all other places can be touched by then. */
function coverTouchedSpot(dialog: HTMLElement, duration: number): void {
  const cover = document.createElement('div')
  cover.style.position = 'fixed'
  for (const [side, length] of Object.entries(getTouchedSpot())) {
    cover.style.setProperty(side, `${length}px`)
  }
  dialog.append(cover)
  afterQuiet(duration, () => cover.remove())
}
