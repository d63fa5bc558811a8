/*
 * Builds the client settings at the start from defaults and saved values and puts them into the
 * state tree in one update. Data that older versions kept among the settings is split off on the
 * way: links are noted one by one, and tags go to the global_tags collection. The persistent
 * settings have to be in the state before this runs, since the defaults depend on their document
 * locations.
 */
import { mergeWith } from 'lodash-es'
import { database } from '#/database/database'
import { batchifyDatabaseUpdate } from '#/database/writes/batchedUpdates'
import { Category } from '#/foundations/documents/documentEnums'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { getDefaultClientState } from '#/store/state/defaultState'
import { globalState } from '#/store/state/globalState'
import type { ClientState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'
import { noteLink, type UnsavedLink } from '#/store/unsavedLinks'

export {
  fixBadDocumentLocationsValue,
  VALID_DOCUMENT_LOCATIONS_VALUES,
} from '#/store/settings/documentLocations'

const logger = makeLogger('ombrelSettings')

/** How old versions kept an account's tags: among the settings of the device, by id. */
interface LegacyTag {
  name: string
  docsCount?: number
  highlightsCount?: number
  count?: number
  created: number
}

/** The settings of this device as some earlier version saved them. */
export type SavedClientState = Partial<ClientState> & {
  allTags?: Record<string, LegacyTag>
  unsavedLinks?: UnsavedLink[]
}

/** Installs what this device saved over the defaults; from then on every change is saved. */
export async function initClientData(saved: SavedClientState | null | undefined): Promise<void> {
  // Neither waits for the other, and the promise resolves when both are done. If the import of
  // tags fails, this rejects although the settings may already be in place.
  await Promise.all([installClientState(saved), importLegacyTags(saved?.allTags)])
}

async function installClientState(saved: SavedClientState | null | undefined): Promise<void> {
  const { documentLocations } = globalState.getState().persistent.settings
  const defaults = getDefaultClientState({
    documentLocations: fixBadDocumentLocationsValue(documentLocations),
  })
  // Later sources win, and a missing saved state is skipped. Saved null replaces a default,
  // undefined does not. By position, ['a'] over ['x', 'y'] would give ['a', 'y']. Naming allTags
  // and unsavedLinks here keeps them out of client.
  const { allTags, unsavedLinks, ...client } = mergeWith({}, defaults, saved, (_, value) =>
    // A list is one choice: merged by position it would be nobody's.
    Array.isArray(value) ? value : undefined,
  ) as ClientState & SavedClientState
  // Fills in only a list that is null or undefined; an empty one is a saved choice and stays
  // empty.
  client.ombrelSettings.mobile.longFormInterfaceOnByDefaultList ??= [Category.EPUB]

  unsavedLinks?.forEach(noteLink)
  await updateState(
    (state) => {
      // The settings and the loaded flag change in one update, so the flag is never true while the
      // bare defaults are still in place.
      state.client = client
      state.clientStateLoaded = true
    },
    { eventName: 'client-settings-updated', isUndoable: false, userInteraction: null },
  )
}

async function importLegacyTags(legacyTags: Record<string, LegacyTag> | undefined): Promise<void> {
  if (!legacyTags) {
    return
  }
  const tags: GlobalTag[] = []
  for (const [id, legacyTag] of Object.entries(legacyTags)) {
    const { cleanTagName, validationError } = cleanAndValidateTagName(legacyTag.name)
    // A refused name costs only that tag: it is logged and skipped, and the loop goes on.
    if (validationError || !cleanTagName) {
      logger.warn('Invalid tag name', { validationError: String(validationError) })
      continue
    }
    tags.push({
      id,
      name: cleanTagName,
      totalCount: legacyTag.count ?? 0,
      firstClassDocumentsCount: legacyTag.docsCount ?? 0,
      highlightsCount: legacyTag.highlightsCount ?? 0,
      lastAssignedAt: legacyTag.created,
    })
  }
  // Written in one call after the loop, even with an empty list when every name was refused.
  await batchifyDatabaseUpdate({
    args: [tags, {}],
    collectionName: 'global_tags',
    func: database.collections.global_tags.bulkUpsert,
  })
}
