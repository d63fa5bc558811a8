/** Stored queries may be percent-encoded; one that only looks like it is left as it is. */
export function safeDecodeURIComponent(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // A "%" of the query's own.
    return text
  }
}
