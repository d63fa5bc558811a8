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
  const picture = canvas.toDataURL('image/jpeg', 0.8)
  if (!viewer.getPageView(pageNumber - 1).canvas) {
    // The pictures of a scan would stay in memory at their full size.
    page.cleanup()
  }
  return picture
}
