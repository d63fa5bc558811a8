import { TouchManager } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { container, getPageView, viewer } from '#/pdf-frame/viewer'

const MOST_ZOOM = 8
/** While the fingers move, the pictures that are there are stretched. */
const DRAWING_DELAY_MS = 300
const WHEEL_STEP = 1.002

/** At which the page is as wide as the window. */
function getFittingScale(page: number): number {
  const { width, scale } = getPageView(page)!
  return (container.clientWidth / width) * scale
}

export function fitToWidth(page = viewer.currentPageNumber): void {
  viewer.currentScale = getFittingScale(page)
}

export function allowZooming(): void {
  // The viewer rounds its scale, and would lose the small steps of slow fingers.
  let wanted = viewer.currentScale
  const zoom = (factor: number, origin: number[]) => {
    const fitting = getFittingScale(viewer.currentPageNumber)
    const least = Math.min(fitting, viewer.currentScale)
    wanted = Math.min(Math.max(wanted * factor, least), fitting * MOST_ZOOM)
    if (wanted === fitting) {
      fitToWidth()
    } else {
      const scaleFactor = wanted / viewer.currentScale
      viewer.updateScale({ scaleFactor, origin, drawingDelay: DRAWING_DELAY_MS })
    }
  }

  // The manager tells of places on the screen, the viewer wants them in the window.
  let corner = [0, 0]
  container.addEventListener(
    'touchstart',
    ({ touches: [touch] }) => {
      corner = [touch!.screenX - touch!.clientX, touch!.screenY - touch!.clientY]
      wanted = viewer.currentScale
    },
    { capture: true, passive: true },
  )
  new TouchManager({
    container,
    onPinching: (origin: number[], before: number, now: number) =>
      zoom(
        now / before,
        origin.map((value, axis) => value - corner[axis]!),
      ),
    signal: new AbortController().signal,
  } as never)
  container.addEventListener(
    'wheel',
    (event) => {
      if (event.ctrlKey) {
        event.preventDefault()
        zoom(WHEEL_STEP ** -event.deltaY, [event.clientX, event.clientY])
      }
    },
    { passive: false },
  )

  let width = container.clientWidth
  new ResizeObserver(() => {
    if (container.clientWidth > 0 && container.clientWidth !== width) {
      viewer.currentScale *= container.clientWidth / width
      wanted = viewer.currentScale
      width = container.clientWidth
    }
  }).observe(container)
}
