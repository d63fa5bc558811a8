export interface Share {
  /** Not every browser has a share sheet. */
  canShareText(): boolean
  /** The system's share sheet for a text, or for the address alone. Resolves false when dismissed. */
  shareText(content: { text?: string; url?: string; title?: string }): Promise<boolean>
  /** The system's share sheet for one of the app's files; a browser saves it instead. */
  shareFile(uri: string, options: { mimeType: string; title?: string }): Promise<void>
}
