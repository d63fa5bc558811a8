/** Enough for any screen, however small the drawing says it is. */
const LONGEST_SIDE = 2000

/** The drawing as a PNG on white paper, both in base64. */
export async function paintDrawing(svg: string): Promise<string> {
  const image = new Image()
  image.src = `data:image/svg+xml;base64,${svg}`
  await image.decode()
  const { naturalWidth, naturalHeight } = image
  const scale = LONGEST_SIDE / Math.max(naturalWidth, naturalHeight)
  const canvas = document.createElement('canvas')
  canvas.width = naturalWidth * scale
  canvas.height = naturalHeight * scale
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL().split(',')[1]!
}
