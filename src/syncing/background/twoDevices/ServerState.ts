import { deepClone } from 'fast-json-patch'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { applyPatchWithFallback } from '#/syncing/background/stateSyncer/applyPatchWithFallback'
import { isHeld } from '#/syncing/values/mergeValues'

interface Documents {
  documents: Record<string, Document>
}

/**
 * The server as it will be when the next event reaches it. Of documents, it has those that have changed there
 * since the last pull; the others are as the device knew them.
 */
export class ServerState<State extends Documents = Documents> {
  /** `neighbours`: the highlights beside those that have changed, as the device knows them. */
  constructor(
    readonly state: State,
    private readonly neighbours: Record<string, Document> = {},
  ) {}

  get documents(): Record<string, Document> {
    return this.state.documents
  }

  /** Where to look for the longer highlight that one was merged into. */
  get possibleHeirs(): Record<string, Document> {
    return { ...this.neighbours, ...this.documents }
  }

  /** Takes in what is going to be sent, and gives it back. */
  apply(patch: JsonPatchOperation[]): JsonPatchOperation[] {
    for (const operation of patch) {
      if (operation.op !== 'test' && isHeld(this.state, operation.path) && this.fits(operation)) {
        this.applyToRecord(operation)
      }
    }
    return patch
  }

  /** The server makes no list for a place in it. */
  private fits({ path }: JsonPatchOperation): boolean {
    const [, listPath] = /^(.+)\/(-|\d+)$/.exec(path) ?? []
    return !listPath || getValueAt(this.state, listPath) !== undefined
  }

  /** On a copy of the document or member: the pull that brought it may be needed again. */
  private applyToRecord(operation: JsonPatchOperation): void {
    const [recordPath, ofDocument, key = ''] = /^\/(documents\/)?([^/]+)/.exec(operation.path)!
    const before = getValueAt(this.state, recordPath)
    const changed = before === undefined ? {} : { [key]: deepClone(before) }
    const path = operation.path.replace('/documents/', '/')
    applyPatchWithFallback(changed, [{ ...operation, path }])
    Object.assign(ofDocument ? this.documents : this.state, changed)
  }
}
