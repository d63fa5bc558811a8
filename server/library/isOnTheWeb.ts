import { parseUrl } from '../../src/foundations/text/parseUrl'

/** Not a letter, a file that only its owner can open, or a post that has no page but its feed. */
export const isOnTheWeb = (url: string): boolean =>
  /^https?:/.test(url) &&
  parseUrl(url) !== undefined &&
  !/\/ombrel\/document_raw_content\/|#post-[\da-f]{16}$/.test(url)
