/*
 * Hands the search code to the registries through which other code calls it; nothing is indexed or
 * opened here.
 */
import { populateMetadataSearchMiddleware } from '#/database/upperRoomCalls'
import { documentSearchEngine } from '#/search/documentSearchEngine'
import { populateMetadataSearchMiddleware as followLibrary } from '#/search/indexMiddleware'
import { registerForegroundMethods } from '#/syncing/foreground/foregroundMethods'

/** Gives the rooms below their way to the index. Called once, at start-up. */
export function registerSearch(): void {
  populateMetadataSearchMiddleware.register(followLibrary)
  registerForegroundMethods({
    // Arrow functions call each method on the engine itself, so that it keeps its "this".
    searchInit: () => documentSearchEngine.init(),
    searchUpsertDocuments: (documents, docsToOnlyUpdate) =>
      documentSearchEngine.upsertDocuments(documents, docsToOnlyUpdate),
    searchDestroy: () => documentSearchEngine.destroy(),
  })
}
