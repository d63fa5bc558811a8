import type { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Font } from '#/foundations/screenEnums'
import type { Theme } from '#/ui/themes/themes'

/** How the reading page looks: the reader's settings and the view that the page is for. */
export interface WebviewStyleProps {
  /** Size of the window in pixels. */
  deviceWidth: number
  deviceHeight: number
  isDigestView: boolean
  isEmailOriginalView: boolean
  isPaginatedMode: boolean
  isPDFDigestPreview: boolean
  isYoutubeVideo: boolean
  font: Font
  /** Books only. */
  areEpubOriginalStylesEnabled: boolean
  marginTop: number
  isHighContrast: boolean
  /** In pixels. */
  horizontalMargin: number
  /** In pixels. */
  fontSize: number
  /** A multiple of the font size. */
  lineHeight: number
  shouldJustifyText: boolean
  isRtl: boolean
  theme: Theme
  isTablet: boolean
  platformOS: string
}

/** What the header above the text says about the document. */
export interface DocForHtml {
  id?: Document['id']
  triage_status?: Document['triage_status']
  title: string
  author: string
  timeToRead?: string
  publishedDateFormatted: string
  summary?: string
  isAISummary: boolean
  nameOrDomain: string
  category: Category
  languageCode?: string
  image: string
  faviconUrl?: string | null
}

/** Which rules clean the content before it enters the page. */
export interface SanitizationOptions {
  category: Category
  isOriginalEmailView: boolean
  showEnhancedYouTubeTranscript: boolean
}
