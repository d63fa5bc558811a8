import { loadImageDataUrls } from '#/documents/chunks'
import { registerForegroundMethods } from '#/syncing/foreground/foregroundMethods'

/** Called once at start-up: what lower rooms call of this one. */
export function registerDocuments(): void {
  registerForegroundMethods({ loadImagesAsDataUrlsFromManifest: loadImageDataUrls })
}
