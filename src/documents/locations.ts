import { difference, intersection, isEqual } from 'lodash-es'
import type { DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { updateDocumentLocationOfDoc } from '#/documents/documentMutators'
import { followLater } from '#/documents/followingDocuments'
import { DOCUMENT_IS_GONE } from '#/documents/goneDocument'
import { getLocationLink } from '#/documents/locationLink'
import { updateFilteredViewInState } from '#/documents/persistentStateMutators'
import { addTagToDocObject, removeTagFromDocObject } from '#/documents/tags/tagRecords'
import { addTag } from '#/documents/tags/tags'
import {
  type DocumentMutator,
  type DocumentOperationOptions,
  updateDocument,
  updateDocuments,
} from '#/documents/updateDocument'
import { isFirstClassDocumentQuery, makeDocsWithTagNameQuery } from '#/filters-compiler/selectors'
import {
  shortListQuery,
  shortListQueryWhenShortlistLocationIsEnabled,
  shortListTag,
} from '#/filters-compiler/viewConstants'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { MangoQuery, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { accountNote } from '#/store/accountNote'
import {
  fixBadDocumentLocationsValue,
  VALID_DOCUMENT_LOCATIONS_VALUES,
} from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { type CollectiveChange, DOCUMENT_MOVED_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('locations')

const getEnabledLocations = (): DocumentLocation[] =>
  fixBadDocumentLocationsValue(globalState.getState().persistent.settings.documentLocations)

export type UpdateDocumentLocationOptions = DocumentOperationOptions & {
  dontShowToast?: boolean
  /** Also writes a document that is there already, which makes it the last one moved. */
  dontShowToastIfSameDocumentLocation?: boolean
  /** Where the person saw it. What has moved it since has told of that, and keeps its "Undo". */
  shownLocation?: Document['triage_status']
  beforeStateUpdate?: () => Promise<void>
}

export async function updateDocumentLocation(
  docId: string,
  location: DocumentLocation,
  {
    dontShowToast = false,
    dontShowToastIfSameDocumentLocation = false,
    shownLocation = location,
    beforeStateUpdate,
    ...options
  }: UpdateDocumentLocationOptions,
): Promise<DatabaseUpdateResult<Document | null> | undefined> {
  if (isDevOrTest && !getEnabledLocations().includes(location)) {
    throw new Error(`Can't move document to ${location} because it's not an enabled location`)
  }
  const shouldShowToast = Boolean(options.userInteraction) && !dontShowToast
  const doc = await database.collections.documents.findOne(docId)
  if (!doc) {
    // Another device has deleted it while it was open here.
    if (shouldShowToast) {
      createToast({ content: DOCUMENT_IS_GONE, category: 'error' })
    }
    throw new Error("Document doesn't exist in database")
  }

  const locationName = getUIFriendlyNameForDocumentLocation(location)
  if (doc.triage_status === location && !dontShowToastIfSameDocumentLocation) {
    if (shouldShowToast && shownLocation === location) {
      createToast({ content: `Already in ${locationName}`, category: 'error' })
    }
    return undefined
  }

  await beforeStateUpdate?.()
  const result = await updateDocument(docId, (it) => updateDocumentLocationOfDoc(it, location), {
    ...options,
    eventName: DOCUMENT_MOVED_EVENT_NAME,
  })
  if (shouldShowToast) {
    createToast({
      content: `Moved to ${locationName}`,
      category: 'success',
      link: getLocationLink(location),
      linkTooltipContent: `Go to ${locationName}`,
      undoableUserEventId: result.userEvent?.id,
    })
  }
  return result
}

/** The shortlist is a location or a tag, as the library is configured. */
export async function addToShortlist(
  { id }: Pick<Document, 'id'>,
  options: DocumentOperationOptions,
): Promise<DatabaseUpdateResult<Document | null> | undefined> {
  if (getEnabledLocations().includes(DocumentLocation.Shortlist)) {
    return updateDocumentLocation(id, DocumentLocation.Shortlist, options)
  }
  const { userEvent } = await addTag(id, shortListTag, options)
  const result = await updateDocumentLocation(id, DocumentLocation.Later, {
    ...options,
    correlationId: userEvent?.correlationId,
    dontShowToast: true,
  })
  createToast({
    content: 'Added to Shortlist',
    category: 'success',
    link: `/filter/${shortListQuery}`,
    linkTooltipContent: 'Go to shortlist',
    undoableUserEventId: userEvent?.id,
  })
  return result
}

export interface DocumentLocationsUpdateDescription {
  kind: CollectiveChange<'switch'>
  fromDocumentLocation: DocumentLocation
  toDocumentLocation: DocumentLocation
  /** Only from a dry run. */
  count?: number
}

interface DocumentLocationsUpdateAction {
  query: MangoQuery
  action: DocumentMutator
  description: DocumentLocationsUpdateDescription
}

/** Both conditions, as the indexes begin with them: at each start the library is asked for what hardly ever is there. */
const makeLocationQuery = (location: DocumentLocation): MangoQuery => ({
  selector: { ...isFirstClassDocumentQuery, triage_status: location },
})

/** What a switch of configuration does to documents. They keep their place in the sort order. */
export function getDocumentLocationsUpdateActions(
  currentLocations: DocumentLocation[],
  newLocations: DocumentLocation[],
): DocumentLocationsUpdateAction[] {
  const isAdded = (location: DocumentLocation) =>
    newLocations.includes(location) && !currentLocations.includes(location)
  const isRemoved = (location: DocumentLocation) =>
    currentLocations.includes(location) && !newLocations.includes(location)
  const { Later, New, Shortlist } = DocumentLocation
  const actions: DocumentLocationsUpdateAction[] = []

  if (isRemoved(New)) {
    actions.push({
      query: makeLocationQuery(New),
      action: (doc) => updateDocumentLocationOfDoc(doc, Later, false),
      description: {
        kind: 'move-from-document-location-to-document-location',
        fromDocumentLocation: New,
        toDocumentLocation: Later,
      },
    })
  }
  if (isAdded(Shortlist)) {
    actions.push({
      query: {
        selector: { triage_status: Later, ...makeDocsWithTagNameQuery(shortListTag).selector },
      },
      action: (doc) => {
        updateDocumentLocationOfDoc(doc, Shortlist, false)
        removeTagFromDocObject(doc, shortListTag)
      },
      description: {
        kind: 'move-to-shortlist-location-and-remove-tag',
        fromDocumentLocation: Later,
        toDocumentLocation: Shortlist,
      },
    })
  } else if (isRemoved(Shortlist)) {
    actions.push({
      query: makeLocationQuery(Shortlist),
      action: (doc) => {
        addTagToDocObject(doc, shortListTag)
        updateDocumentLocationOfDoc(doc, Later, false)
      },
      description: {
        kind: 'move-from-shortlist-location-and-add-tag',
        fromDocumentLocation: Shortlist,
        toDocumentLocation: Later,
      },
    })
  }
  return actions
}

/** What the library had before a switch that its documents have yet to follow: the app may end meanwhile. */
const getSwitchNote = () => accountNote<{ locationsBefore: DocumentLocation[] }>('locationsSwitch')

const getShortlistQuery = (locations: DocumentLocation[]): string =>
  locations.includes(DocumentLocation.Shortlist)
    ? shortListQueryWhenShortlistLocationIsEnabled
    : shortListQuery

/** Switches the library's locations; a dry run only counts the documents that would change. */
export async function runDocumentLocationsUpdateActions({
  isDryRun,
  newDocumentLocations,
  options,
}: {
  isDryRun: boolean
  newDocumentLocations: DocumentLocation[]
  options: StateUpdateOptionsWithoutEventName
}): Promise<DocumentLocationsUpdateDescription[]> {
  const currentLocations = getEnabledLocations()
  const actions = getDocumentLocationsUpdateActions(currentLocations, newDocumentLocations)

  if (isDryRun) {
    return Promise.all(
      actions.map(async ({ description, query }) => ({
        ...description,
        count: await database.collections.documents.count(query),
      })),
    )
  }

  getSwitchNote().write({ locationsBefore: currentLocations })
  await updateState(
    (state) => {
      state.persistent.settings.documentLocations = newDocumentLocations
      const hadShortlist = currentLocations.includes(DocumentLocation.Shortlist)
      const hasShortlist = newDocumentLocations.includes(DocumentLocation.Shortlist)
      if (hadShortlist !== hasShortlist) {
        updateFilteredViewInState({
          state,
          viewId: 'shortlist',
          updates: { query: getShortlistQuery(newDocumentLocations) },
          shouldErrorIfItDoesntExist: false,
        })
      }
    },
    { ...options, eventName: 'document-locations-setting-updated' },
  )
  await moveDocuments(actions, { userInteraction: 'tap' })
  getSwitchNote().write(null)
  return actions.map(({ description }) => description)
}

/** One after the other: what the first step moves may have to be found by the second. */
async function moveDocuments(
  actions: DocumentLocationsUpdateAction[],
  options: DocumentOperationOptions,
): Promise<void> {
  for (const { action, description, query } of actions) {
    const move: DocumentMutator = (doc) => {
      // Somebody may have moved it since it was found.
      if (doc.triage_status === description.fromDocumentLocation) {
        action(doc)
      }
    }
    await updateDocuments(query, move, {
      ...options,
      eventName: description.kind,
      logLevelIfNothingFound: 'off',
      errorMessageIfNothingFound: false,
    })
  }
}

/** Two devices' switches may leave the view with the query for the Shortlist's other form. A person's own stays. */
async function fitShortlistView(locations: DocumentLocation[]): Promise<void> {
  const present = globalState.getState().persistent.filteredViews?.['shortlist']?.query
  const query = getShortlistQuery(locations)
  const queries = [shortListQuery, shortListQueryWhenShortlistLocationIsEnabled]
  if (present !== query && queries.includes(present ?? '')) {
    await updateState(
      (state) => updateFilteredViewInState({ state, viewId: 'shortlist', updates: { query } }),
      { eventName: 'shortlist-view-fitted', isUndoable: false, userInteraction: null },
    )
  }
}

/**
 * What comes out of the Trash, or from a device that has not heard of the switch, may be in a location
 * that the library no longer has. No list would show it. A device that hears of the switch may have tagged
 * more for the Shortlist, which is a location now.
 */
export async function leaveMissingLocations(
  locationsBefore: string[] = getEnabledLocations(),
): Promise<void> {
  const locations = getEnabledLocations()
  const unfinished = getSwitchNote().read()
  await fitShortlistView(locations)
  const known = fixBadDocumentLocationsValue(locationsBefore)
  const added = difference(locations, intersection(known, unfinished?.locationsBefore ?? known))
  await moveDocuments(
    getDocumentLocationsUpdateActions(
      difference(Object.values(DocumentLocation), added),
      locations,
    ),
    { isUndoable: false, userInteraction: null },
  )
  if (unfinished) {
    getSwitchNote().write(null)
  }
}

/** Does not wait for the documents to be moved. */
export function updateDocumentLocationsSetting(
  newDocumentLocations: DocumentLocation[],
  options: StateUpdateOptionsWithoutEventName,
): void {
  if (!VALID_DOCUMENT_LOCATIONS_VALUES.some((it) => isEqual(it, newDocumentLocations))) {
    throw new Error('Invalid configuration')
  }
  followLater(
    runDocumentLocationsUpdateActions({ isDryRun: false, newDocumentLocations, options }),
  ).catch((error) => {
    logger.error('The documents did not follow the new locations', { error })
  })
}
