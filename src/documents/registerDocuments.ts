/*
 * Connects the document code to the layers below it and picks up work that an earlier run left
 * behind. Methods and callbacks are registered at once, while the work itself waits for state. Old
 * pictures go once the persistent state is loaded; saving links, uploads, feeds and tag renaming
 * go on only when the account is known as well.
 */
import { tellUnfinishedRun } from '#/documents/bulk/bulkRunner'
import { loadImageDataUrls } from '#/documents/chunks'
import { resumeSavingLinks } from '#/documents/create/createDocumentFromUrl'
import { resumeUploads } from '#/documents/create/uploadFiles'
import { resumeAwaitingFeeds } from '#/documents/feeds/feeds'
import { removeDeletedPictures } from '#/documents/highlights/deletedPictures'
import { leaveMissingLocations } from '#/documents/locations'
import { resumeRenamingTags } from '#/documents/tags/tags'
import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import { findAccountOfNotes } from '#/store/accountNote'
import { globalState } from '#/store/state/globalState'
import { registerForegroundMethods } from '#/syncing/foreground/foregroundMethods'
import { fitDocumentsToLocations } from '#/syncing/foreground/persistentState'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'

const logger = makeLogger('registerDocuments')

/** Called once at start-up: what lower rooms call of this one, and what it does when the library is there. */
export function registerDocuments(): void {
  registerForegroundMethods({ loadImagesAsDataUrlsFromManifest: loadImageDataUrls })
  fitDocumentsToLocations.register(leaveMissingLocations)
  foregroundGate.once(BackgroundPortalEvent.PersistentStateLoaded, () => {
    // Not awaited, and a failure is only logged, so the start goes on without it.
    removeDeletedPictures().catch((error) => {
      logger.warn('Could not remove old pictures', { error: String(error) })
    })
  })
  const stop = globalState.subscribe(
    // After a sign-in, the profile comes only behind the library.
    (state) => state.clientStateLoaded && findAccountOfNotes(state) !== undefined,
    () => {
      // Unsubscribes first, so that the steps below run once, even if the condition turns false
      // and true again later.
      stop()
      // Tried here whatever the connection is. The subscription below repeats it whenever the app
      // becomes both online and active; its listener also hears the change to false, which
      // `canSave` filters out.
      resumeSavingLinks()
      void resumeUploads()
      resumeAwaitingFeeds()
      void resumeRenamingTags()
      tellUnfinishedRun()
      globalState.subscribe(
        ({ isOnline, mobileAppState }) => isOnline && mobileAppState === 'active',
        (canSave) => canSave && resumeSavingLinks(),
      )
    },
  )
}
