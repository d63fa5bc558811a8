export interface Clipboard {
  /** Empty when the clipboard holds no text, or the person keeps it from the app. */
  readClipboardText(): Promise<string>
  writeClipboardText(text: string): Promise<void>
  /** A PNG, as base64 text. */
  writeClipboardImage(base64: string): Promise<void>
}
