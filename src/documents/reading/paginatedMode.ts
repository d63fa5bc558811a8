/*
 * Decides whether a document is shown in pages, as a plain function and as a hook. The hook
 * subscribes to the list of categories and hands it to the function, so a component follows
 * changes of the setting; called without the list, the function reads the state once, at the time
 * of the call.
 */
import type { Category } from '#/foundations/documents/documentEnums'
import { isDocumentWithPagination } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { globalState } from '#/store/state/globalState'

type DocumentWithPaginationChoice = Pick<Document, 'category' | 'url' | 'isPaginatedMode'>

/** A document's own choice, else that of its category. */
export function checkIfDocumentIsInPaginatedMode(
  doc: DocumentWithPaginationChoice | null | undefined,
  paginationOnByDefaultList: Category[] = globalState.getState().client.ombrelSettings.mobile
    .paginationOnByDefaultList,
): boolean {
  if (!doc || !isDocumentWithPagination(doc)) {
    return false
  }
  // A stored false counts as a choice, since ?? falls back to the category only for null or
  // undefined.
  return Boolean(doc.isPaginatedMode ?? paginationOnByDefaultList.includes(doc.category))
}

export function useIsDocInPaginatedMode(
  doc: DocumentWithPaginationChoice | null | undefined,
): boolean {
  const paginationOnByDefaultList = globalState(
    (state) => state.client.ombrelSettings.mobile.paginationOnByDefaultList,
  )
  return checkIfDocumentIsInPaginatedMode(doc, paginationOnByDefaultList)
}
