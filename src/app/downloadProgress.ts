import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import type { GlobalState } from '#/store/state/stateTree'

type Progress = Pick<
  GlobalState,
  | 'persistentStateLoadingState'
  | 'persistentStateTotalDocumentsToAddCount'
  | 'persistentStateNumberOfDocumentsAdded'
>

/** What the first download of a library is doing; empty when there is nothing to tell. */
export function getLoadingTexts({
  persistentStateLoadingState,
  persistentStateTotalDocumentsToAddCount: total,
  persistentStateNumberOfDocumentsAdded: added,
}: Progress): { title: string; detail: string } {
  const title = 'Setting up Ombrel'
  switch (persistentStateLoadingState) {
    case PersistentStateLoadingState.DownloadingDocuments: {
      const hasBegun = Number.parseInt(total, 10) > 0
      return {
        title,
        detail: hasBegun ? `Downloaded ${total} documents` : 'Downloading your library',
      }
    }
    case PersistentStateLoadingState.AddingDocumentsToDatabase:
      return { title, detail: `Indexed ${added} of ${total} documents` }
    default:
      return { title: '', detail: '' }
  }
}

/** The share of a first download that is written, once its size is known. */
export function getDownloadProgress(total: string, added: number): number | null {
  return total === '0' || total.includes('+') ? null : added / Number.parseInt(total, 10)
}
