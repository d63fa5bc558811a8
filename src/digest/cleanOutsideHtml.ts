import type { Category } from '#/foundations/documents/documentEnums'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'

/** For pages that are only looked at: they do without embedded players, which bring scripts of their own. */
export const cleanOutsideHtml = (html: string, category: Category): string =>
  qvSanitizeHtml(html, category).replace(/<\/?embed\b[^>]*>/g, '')
