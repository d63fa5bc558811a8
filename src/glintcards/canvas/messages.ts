import type { GlintcardThemeVariant } from '#/glintcards/themes/themeTypes'
import type { GlintcardAspectRatio, GlintcardFont } from '#/store/settings/glintcardEnums'

/** All that the app and the canvas page say to each other. Everything travels as JSON. */

export interface GlintcardHighlight {
  id: string
  title?: string | null
  author?: string | null
  /** Markdown, in which `OWN_ASTERISK` stands for the asterisks of the text. */
  text: string
  cover_image_url?: string | null
}

/** The page's global functions. */
export interface CanvasPage {
  initCanvasWebview(): void
  /** A request that a newer one overtakes is dropped without an answer. */
  drawHighlightOnCanvas(
    highlight: GlintcardHighlight,
    variant: GlintcardThemeVariant,
    canvasWidth: number,
    ratio: GlintcardAspectRatio,
    isDarkMode: boolean,
    font: GlintcardFont,
    requestNumber: number,
  ): void
}

export type DrawingFailure = 'noText' | 'notDrawn'

export type GlintcardCanvasMessage =
  | { action: 'glintcard:canvas_ready' }
  | { action: 'glintcard:highlight_rendered'; requestNumber: number; imgSrc: string }
  | { action: 'glintcard:highlight_failed'; requestNumber: number; failure: DrawingFailure }
