/** The name under which a PDF is kept, by its content. */
export function rawFileName(contentId: string): string {
  return `raw ${contentId}`
}
