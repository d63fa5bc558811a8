import { getDirection } from '#/foundations/text/getDirection'
import {
  AUTHOR_TEXT_HEIGHT,
  AUTHOR_TOP_MARGIN,
  BOTTOM_MARGIN,
  HYPER_HIGHLIGHT_X_PADDING,
  MAX_FONT_SIZE,
  PIXEL_RATIO,
  SECONDARY_FONT,
  TEXT_OFFSET_X,
  TITLE_BOTTOM_MARGIN,
  TITLE_TEXT_HEIGHT,
  TOP_MARGIN,
} from '#/glintcards/canvas/constants'
import type { GlintcardHighlight } from '#/glintcards/canvas/messages'
import {
  type HighlightTextBlock,
  LINE_BREAK,
  listDirections,
  scanAllHighlightTextBlocks,
  scanForTextBlocks,
} from '#/glintcards/canvas/textBlocks'
import { getThemePropertyWithDarkMode, type TwinKey } from '#/glintcards/themes/darkMode'
import type { GlintcardColor, GlintcardThemeVariant } from '#/glintcards/themes/themeTypes'
import type { GlintcardFont } from '#/store/settings/glintcardEnums'

const LANDSCAPE = 16 / 9
const LANDSCAPE_MARGIN = 16
const MIN_FONT_SIZE = 5
/** Rather a picture in another font than none. */
const FONT_PATIENCE_MS = 5000

export class NoTextError extends Error {}

/** Draws a highlight, as large as fits, between the title and the author of its document. */
export class CanvasImageGenerator {
  readonly context: CanvasRenderingContext2D
  readonly canvasHeight: number
  readonly maxTextWidth: number
  primaryFontSize = 10

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly theme: GlintcardThemeVariant,
    readonly highlight: GlintcardHighlight,
    readonly canvasWidth: number,
    readonly ratio: number,
    readonly isDarkMode: boolean,
    readonly currentFont: GlintcardFont,
  ) {
    if (!canvas) {
      throw new Error('No canvas found')
    }
    const context = canvas.getContext('2d')
    if (!context) {
      throw new Error('No canvas context found')
    }
    this.context = context
    this.canvasHeight = canvasWidth / ratio
    this.maxTextWidth = canvasWidth - 2 * TEXT_OFFSET_X
  }

  get titleBottomMargin(): number {
    return this.ratio === LANDSCAPE ? LANDSCAPE_MARGIN : TITLE_BOTTOM_MARGIN
  }

  get authorTopMargin(): number {
    return this.ratio === LANDSCAPE ? LANDSCAPE_MARGIN : AUTHOR_TOP_MARGIN
  }

  get titleSectionHeight(): number {
    return TOP_MARGIN + TITLE_TEXT_HEIGHT + this.titleBottomMargin
  }

  get authorSectionHeight(): number {
    return BOTTOM_MARGIN + AUTHOR_TEXT_HEIGHT + this.authorTopMargin
  }

  get minimumCharactersPerLine(): number {
    const { length } = this.highlight.text
    return length < 50 ? 0 : length < 150 ? 15 : 20
  }

  private get bodyHeight(): number {
    return this.canvasHeight - this.titleSectionHeight - this.authorSectionHeight
  }

  /** Gives a PNG as a data address. */
  async renderHighlightOnCanvas(): Promise<string> {
    const [background] = await Promise.all([this.loadBackground(), this.loadFonts()])
    this.resetCanvas()
    this.primaryFontSize = this.findOptimalFontSize()
    const font = this.getPrimaryFontStyle(this.primaryFontSize)
    const blocks = scanAllHighlightTextBlocks(
      this.canvas,
      this.highlight.text,
      this.maxTextWidth,
      font,
    )
    this.fillBackgroundOnCanvas()
    this.setCanvasFillStyle()
    if (background) {
      // It was made for this shape.
      this.context.drawImage(background, 0, 0, this.canvasWidth, this.canvasHeight)
    }
    this.drawHighlight(blocks)
    return this.canvas.toDataURL('image/png')
  }

  private async loadBackground(): Promise<HTMLImageElement | undefined> {
    const address = this.property('backgroundImageUrl')
    if (typeof address !== 'string') {
      return undefined
    }
    return new Promise((resolve, reject) => {
      const image = new Image()
      image.crossOrigin = 'anonymous'
      image.onload = () => resolve(image)
      image.onerror = () => reject(new Error('The background could not be loaded'))
      image.src = address
    })
  }

  /** A canvas waits for no font, and a font has a file for each script and slant. */
  private async loadFonts(): Promise<void> {
    const { text, title, author } = this.highlight
    const slants = text.includes('*') ? [false, true] : [false]
    const loading = Promise.allSettled([
      document.fonts.load(SECONDARY_FONT, `${title}${author}e.`),
      ...slants.map((italic) =>
        document.fonts.load(this.getPrimaryFontStyle(MAX_FONT_SIZE, false, italic), `${text}M`),
      ),
    ])
    await Promise.race([loading, new Promise((resolve) => setTimeout(resolve, FONT_PATIENCE_MS))])
  }

  private property<Key extends TwinKey>(key: Key): GlintcardThemeVariant[Key] {
    return getThemePropertyWithDarkMode(this.theme, key, this.isDarkMode)
  }

  getPrimaryFontStyle(size: number, bold = false, italic = false): string {
    const family = this.theme.fontOverrides?.[this.currentFont] || this.currentFont
    return `${bold ? 'bold' : italic ? '500 italic' : '500'} ${size}px ${family}`
  }

  /** The height of a line. */
  getPrimaryTextHeightOnCanvas(size: number): number {
    const { font } = this.context
    this.context.font = this.getPrimaryFontStyle(size)
    const { height } = this.measureTextWidth('MMMM')
    this.context.font = font
    return height * CanvasImageGenerator.computeLineHeight(size)
  }

  static computeLineHeight(size: number): number {
    const rounded = Math.round(size)
    return rounded <= 16 ? 2 : rounded <= 30 ? 1.9 : 1.7
  }

  /** Of the ink, not of the advance. */
  measureTextWidth(text: string): { width: number; height: number } {
    const box = this.context.measureText(text)
    return {
      width: box.actualBoundingBoxLeft + box.actualBoundingBoxRight,
      height: box.actualBoundingBoxAscent + box.actualBoundingBoxDescent,
    }
  }

  findOptimalFontSize(): number {
    const height = this.bodyHeight - 24 / this.ratio
    const coarse = this.fontSizeLoopHelper(height, 1, MAX_FONT_SIZE)
    return this.fontSizeLoopHelper(height, 0.1, coarse + 1, coarse) - 0.1
  }

  /**
   * The size one step below the first that is too large. A layout is costly, so the sizes are halved,
   * not walked; but range by range, since a text gets lower again where its lines move closer together.
   */
  fontSizeLoopHelper(height: number, step: number, largestSize: number, fittingSize = 0): number {
    if (height <= 0) {
      return MIN_FONT_SIZE - step
    }
    const ranges = new Map<number, number[]>()
    let size = MIN_FONT_SIZE + step
    for (; size <= largestSize; size += step) {
      const factor = CanvasImageGenerator.computeLineHeight(size)
      ranges.set(factor, [...(ranges.get(factor) ?? []), size])
    }
    const sizes = [...ranges.values()].find((range) => !this.fits(range.at(-1)!, height))
    if (!sizes) {
      return size - step
    }
    let low = Math.max(
      0,
      sizes.findIndex((other) => other > fittingSize),
    )
    let high = sizes.length - 1
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.fits(sizes[middle]!, height)) {
        low = middle + 1
      } else {
        high = middle
      }
    }
    return sizes[high]! - step
  }

  private fits(size: number, height: number): boolean {
    const { text } = this.highlight
    const font = this.getPrimaryFontStyle(size)
    const blocks = scanForTextBlocks(this.canvas, text, this.maxTextWidth, font)
    const lines = countLines(blocks)
    // The short lines of a list or a poem are no sign of letters that are too large.
    const ownLines = 1 + blocks.filter((block) => block.text.startsWith(LINE_BREAK)).length
    // Only a word that is too wide for any line gets there.
    const edge = this.maxTextWidth + this.context.measureText('M').width
    return (
      lines > 0 &&
      blocks.every(({ endX }) => endX < edge) &&
      (lines === ownLines || text.length / lines >= this.minimumCharactersPerLine) &&
      this.getPrimaryTextHeightOnCanvas(size) * lines < height
    )
  }

  resetCanvas(): void {
    this.canvas.width = this.canvasWidth * PIXEL_RATIO
    this.canvas.height = this.canvasHeight * PIXEL_RATIO
    this.context.setTransform(PIXEL_RATIO, 0, 0, PIXEL_RATIO, 0, 0)
  }

  fillBackgroundOnCanvas(): void {
    for (const color of ['#FFFFFF', this.property('backgroundColor')]) {
      this.fillWith(color)
      this.context.fillRect(0, 0, this.canvasWidth, this.canvasHeight)
    }
  }

  setCanvasFillStyle(): void {
    this.fillWith(this.property('textColor'))
  }

  private fillWith(color: GlintcardColor, width = this.canvasWidth, height = this.canvasHeight) {
    const { context } = this
    context.fillStyle = CanvasImageGenerator.generateGradientOrColor(context, color, width, height)
  }

  static generateGradientOrColor(
    context: CanvasRenderingContext2D,
    value: GlintcardColor,
    width: number,
    height: number,
  ): string | CanvasGradient {
    if (typeof value === 'string') {
      return value
    }
    const angle = ((value.angle ?? 45) * Math.PI) / 180
    const gradient = context.createLinearGradient(
      0,
      0,
      width * Math.cos(angle),
      height * Math.sin(angle),
    )
    for (const { offset, color } of [value.start, value.end]) {
      gradient.addColorStop(offset, color)
    }
    return gradient
  }

  drawHighlight(allBlocks: HighlightTextBlock[]): void {
    if (!allBlocks.some(({ text }) => text.trim())) {
      throw new NoTextError('could not draw highlight')
    }
    const lineHeight = this.getPrimaryTextHeightOnCanvas(this.primaryFontSize)
    // What is too long even in the smallest letters ends early.
    const blocks = allBlocks.filter(
      ({ lineNumber }) => (lineNumber + 1) * lineHeight <= this.bodyHeight,
    )
    if (blocks.length < allBlocks.length) {
      blocks.push({ ...blocks.at(-1)!, text: '…' })
    }
    const top = this.titleSectionHeight + (this.bodyHeight - lineHeight * countLines(blocks)) / 2
    this.drawTitleOnCanvas(this.highlight.title ?? '')
    this.drawAuthorOnCanvas()
    this.drawHighlightBlocksOnCanvas(blocks, top)
  }

  drawTitleOnCanvas(title: string): void {
    this.context.font = SECONDARY_FONT
    let shown = title
    let box = this.measureTextWidth(shown)
    const { height } = box
    while (box.width > this.maxTextWidth) {
      shown = this.shorten(shown, box.width)
      box = this.measureTextWidth(shown)
    }
    const baseline = TOP_MARGIN + height + (TITLE_TEXT_HEIGHT - height) / 4
    this.drawSecondaryText(shown === title ? title : `${shown}...`, box.width, height, baseline)
  }

  drawAuthorOnCanvas(): void {
    this.context.font = SECONDARY_FONT
    const author = this.highlight.author ?? ''
    const { width } = this.context.measureText(author)
    const { height } = this.measureTextWidth(author)
    const shown = width > this.maxTextWidth ? `${this.shorten(author, width)}...` : author
    const baseline = this.canvasHeight - BOTTOM_MARGIN - (AUTHOR_TEXT_HEIGHT - height) / 2
    this.drawSecondaryText(shown, width, height, baseline)
  }

  /** By so many letters as it is too wide; where they are much wider than an "e", by their own width. */
  private shorten(text: string, width: number): string {
    const cut = Math.ceil((width - this.maxTextWidth) / this.context.measureText('e').width)
    const length = cut < text.length ? text.length - cut : (text.length * this.maxTextWidth) / width
    // Half an emoji is no character.
    return text.slice(0, Math.floor(length)).replace(/\p{Surrogate}$/u, '')
  }

  private drawSecondaryText(text: string, width: number, height: number, baseline: number): void {
    const { context } = this
    context.save()
    this.fillWith(this.property('secondaryTextColor'), width, height)
    context.direction = getDirection(text)
    const x = context.direction === 'rtl' ? this.canvasWidth - TEXT_OFFSET_X : TEXT_OFFSET_X
    context.fillText(text, x, baseline, this.maxTextWidth + TEXT_OFFSET_X / 2)
    context.restore()
  }

  drawHighlightBlocksOnCanvas(blocks: HighlightTextBlock[], top: number): void {
    const { context, primaryFontSize: size } = this
    const lineHeight = this.getPrimaryTextHeightOnCanvas(size)
    const leading = lineHeight - lineHeight / CanvasImageGenerator.computeLineHeight(size)
    const bandColor = this.property('textBackgroundColor')
    const directions = listDirections(blocks)

    let x = TEXT_OFFSET_X
    const runs = blocks.map(({ lineNumber, style, text: wholeText }, index) => {
      if (lineNumber !== blocks[index - 1]?.lineNumber) {
        x = TEXT_OFFSET_X
      }
      const font = this.getPrimaryFontStyle(size, style.bold, style.italic)
      context.font = font
      let text = wholeText
      if (x === TEXT_OFFSET_X) {
        text = wholeText.trimStart()
        // Code and verses keep their indents; the blank at which a long line was broken is none.
        if (wholeText.startsWith(LINE_BREAK)) {
          const indent = wholeText.slice(LINE_BREAK.length, wholeText.length - text.length)
          x += context.measureText(indent).width
        }
      }
      if (lineNumber !== blocks[index + 1]?.lineNumber) {
        text = text.trimEnd()
      }
      const { width } = context.measureText(text)
      const direction = directions[index]!
      const left = direction === 'rtl' ? this.canvasWidth - x - width : x
      x += width
      return { font, text, direction, width, left, bottom: top + lineHeight * (lineNumber + 1) }
    })

    context.save()
    if (bandColor) {
      // One shape, under all letters: a colour that shines through would be darker where two bands meet.
      context.beginPath()
      for (const { left, width, bottom } of runs.filter(({ text }) => text)) {
        context.rect(
          left - HYPER_HIGHLIGHT_X_PADDING,
          bottom - lineHeight + 2,
          width + 2 * HYPER_HIGHLIGHT_X_PADDING,
          lineHeight - 4,
        )
      }
      context.save()
      context.fillStyle = bandColor
      context.fill()
      context.restore()
    }
    context.textAlign = 'left'
    for (const { font, text, direction, left, bottom } of runs) {
      context.font = font
      context.direction = direction
      context.fillText(text, left, bottom - leading / 2)
    }
    context.restore()
  }
}

const countLines = (blocks: HighlightTextBlock[]) => (blocks.at(-1)?.lineNumber ?? -1) + 1
