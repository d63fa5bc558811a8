/** On e-ink every frame of a movement leaves a trace, so the page can do without any. */

const STILL_CLASS = 'is-still'

export function setIsStill(isStill: boolean): void {
  document.documentElement.classList.toggle(STILL_CLASS, isStill)
}

export const isStill = (): boolean => document.documentElement.classList.contains(STILL_CLASS)
