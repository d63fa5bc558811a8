import { buildSettings } from '#/foundations/build/buildSettings'

const helpDocumentUrl = (id: string) => `${buildSettings.blogOrigin}/p/${id}/`

/** Every library holds a copy of each help document and finds it by its address. */
export const ONBOARDING_DOC_URL = helpDocumentUrl(buildSettings.helpDocumentIds.onboarding)
export const FAQ_DOC_URL = helpDocumentUrl(buildSettings.helpDocumentIds.faq)
export const DISCOVER_MARLOWICK_DOC_URL = helpDocumentUrl(
  buildSettings.helpDocumentIds.discoverMarlowick,
)

/** Links that the reading view answers itself when they are tapped. */
export const DISCOVER_MARLOWICK_OMBREL_DOC_URL = `${buildSettings.webAppOrigin}/discover`
export const REPARSE_PARSED_DOC_URL = buildSettings.reparseMarkerUrl

/** Marks the focused element of the reading page. */
export const contentFocusIndicatorFocusedTargetClass = 'js_contentFocusIndicator_focusedTarget'

/** Page size of document lists. */
export const DEFAULT_MANGO_QUERY_LIMIT = 20
/** Rows that a live query keeps beyond its limit, to refill its page without asking storage. */
export const DEFAULT_LIMIT_BUFFER = 10
