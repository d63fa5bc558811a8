import { isExtension } from '#/foundations/build/environmentFlags'

/** Resolves after that many milliseconds; without any, at the next animation frame. */
export function delay(ms = 0): Promise<void> {
  return new Promise((resolve) => {
    if (ms === 0 && !isExtension && typeof requestAnimationFrame === 'function') {
      requestAnimationFrame(() => resolve())
    } else {
      setTimeout(resolve, ms)
    }
  })
}
