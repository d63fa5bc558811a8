/** Not a letter, a file that only its owner can open, or a post that has no page but its feed. */
export const isOnTheWeb = (url: string): boolean =>
  /^https?:/.test(url) &&
  URL.canParse(url) &&
  !/\/ombrel\/document_raw_content\/|#post-[\da-f]{16}$/.test(url)
