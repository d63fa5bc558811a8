import { getPdf, viewer } from '#/pdf-frame/viewer'

export async function getThumbnail(pageNumber: number, width: number): Promise<string> {
  const page = await getPdf().getPage(pageNumber)
  const rotation = (page.rotate + viewer.pagesRotation) % 360
  const whole = page.getViewport({ scale: 1, rotation })
  // A page like a till roll would need a canvas of any height.
  const scale = width / Math.max(whole.width, whole.height / 2)
  const viewport = page.getViewport({ scale, rotation })
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(viewport.width)
  canvas.height = Math.ceil(viewport.height)
  await page.render({ canvas, viewport }).promise
  showAsPages(canvas)
  const picture = canvas.toDataURL('image/jpeg', 0.8)
  if (!viewer.getPageView(pageNumber - 1).canvas) {
    // The pictures of a scan would stay in memory at their full size.
    page.cleanup()
  }
  return picture
}

/** What the styles do to the pages on the screen is no part of a picture that leaves the frame. */
function showAsPages(canvas: HTMLCanvasElement): void {
  const filter = getComputedStyle(document.documentElement).getPropertyValue('--picture-filter')
  if (filter) {
    const context = canvas.getContext('2d')!
    context.resetTransform()
    context.globalCompositeOperation = 'copy'
    context.filter = filter
    context.drawImage(canvas, 0, 0)
  }
}
