/*
 * Saves, changes and removes views in the persistent state, and asks the server to add a view that
 * somebody else shares. A change goes through updateState first; jobs for the public copies are
 * queued after it, and a toast gets the user event that the write returned. Which copies need a
 * job is found out during the write for an update, and from a snapshot taken before it for a
 * removal. The variants that don't wait pass their failures to the log.
 */
import { get, pick } from 'lodash-es'
import { queueJob } from '#/documents/create/queueJob'
import {
  removeFilteredViewFromState,
  saveFilteredViewToState,
} from '#/documents/persistentStateMutators'
import { toastSuccess } from '#/documents/toastSuccess'
import { JobType } from '#/foundations/documents/documentEnums'
import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { runSave } from '#/foundations/network/runningSaves'
import type { FilteredView, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { toastFailedRequest } from '#/store/toastFailedRequest'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'

/** Saved views. The public copy of a shared one, its bundle, is kept in step by server jobs. */

type Options = StateUpdateOptionsWithoutEventName & { showToast?: boolean }

const logger = makeLogger('filteredViews')
const logFailure = (error: unknown) =>
  logger.error('Could not change a view', { error: String(error) })

/**
 * An update takes over these fields alone. Others that it carries, such as created or rssFolderId,
 * are dropped without a word.
 */
const CHANGEABLE_FIELDS = [
  'name',
  'description',
  'icon',
  'query',
  'sortRules',
  'splitBy',
  'isUnpinned',
  'showCountBadge',
  'sharedAsBundle',
  'extraData',
] as const satisfies (keyof FilteredView)[]

/**
 * Paths for lodash's get, so the dotted one reaches into extraData. A change of any other field
 * queues no job.
 */
const FIELDS_SHOWN_BY_BUNDLE = ['name', 'description', 'extraData.bundleCoverImageURL']

async function updateBundles(viewIds: Iterable<string>, enabled: boolean): Promise<void> {
  // One job after the other: if queueing one fails, the rest are not queued and the caller gets
  // the error.
  for (const viewId of viewIds) {
    await queueJob({
      jobType: JobType.UpdateBundle,
      jobArguments: { filtered_view_id: viewId, enabled },
      options: { userInteraction: 'click' },
    })
  }
}

export async function saveFilteredView(
  view: Omit<FilteredView, 'id'>,
  pathname: string,
  { showToast = true, ...options }: Options,
): Promise<string> {
  // Made here and not by the caller, who gets it back as the result.
  const id = ulid().toLowerCase()
  const { userEvent } = await updateState(
    (state) => saveFilteredViewToState(state, { ...view, id }, pathname),
    { ...options, eventName: 'filtered-view-saved' },
  )
  if (showToast) {
    toastSuccess('Filtered view saved', userEvent)
  }
  return id
}

export type FilteredViewChanges = Partial<FilteredView> & { id: string }

/** A view that is left without a query is removed, unless a feed folder owns it. */
export async function updateFilteredViews(
  views: FilteredViewChanges[],
  { showToast = false, ...options }: Options,
): Promise<void> {
  const idsOfChangedBundles = new Set<string>()
  const { userEvent } = await updateState(
    (state) => {
      for (const view of views) {
        // Only an empty string counts as no query. An update that leaves the query out has
        // undefined here and goes on to the merge below. The folder, too, is looked up in the
        // update and not in the stored view.
        if (view.query === '' && !view.rssFolderId) {
          removeFilteredViewFromState(state, view.id)
          continue
        }
        const { filteredViews = {} } = state.persistent
        const oldView = filteredViews[view.id]
        if (!oldView) {
          // Deleted on another device while its sheet was open here.
          continue
        }
        // pick copies the keys that the update has, even with the value undefined. So { splitBy:
        // undefined } overwrites the old split, while an update without that key keeps it.
        const newView = { ...oldView, ...pick(view, CHANGEABLE_FIELDS) } as FilteredView
        if (!newView.splitBy) {
          delete newView.splitBy
        }
        // Compares the view before and after, so a rename to the same name queues nothing.
        // Switching sharedAsBundle on or off alone queues nothing here either.
        if (
          newView.sharedAsBundle &&
          FIELDS_SHOWN_BY_BUNDLE.some((path) => get(oldView, path) !== get(newView, path))
        ) {
          idsOfChangedBundles.add(view.id)
        }
        filteredViews[view.id] = newView
      }
    },
    { ...options, eventName: 'filtered-view-updated' },
  )
  if (showToast) {
    toastSuccess('Filtered view updated', userEvent)
  }
  await updateBundles(idsOfChangedBundles, true)
}

/** Does not wait for the write. If it fails, the person is told. */
export function updateFilteredView(view: FilteredViewChanges, options: Options): void {
  updateFilteredViews([view], options).catch(logFailure)
}

export async function removeFilteredViews(
  viewIds: string[],
  { showToast = false, ...options }: Options,
): Promise<void> {
  // Taken before the write, because the folder and the sharing flag of the removed views are still
  // needed afterwards.
  const { filteredViews = {} } = globalState.getState().persistent
  const presentIds = viewIds.filter((id) => filteredViews[id])
  const singleViewText = filteredViews[viewIds[0]!]?.rssFolderId
    ? 'Folder deleted'
    : 'Filtered view removed'

  const { userEvent } = await updateState(
    (state) => {
      for (const viewId of presentIds) {
        removeFilteredViewFromState(state, viewId)
      }
    },
    { ...options, eventName: 'filtered-view-removed' },
  )
  await updateBundles(
    presentIds.filter((id) => filteredViews[id]!.sharedAsBundle),
    false,
  )
  if (showToast) {
    toastSuccess(
      viewIds.length === 1 ? singleViewText : `${viewIds.length} filtered views removed`,
      userEvent,
    )
  }
}

/** Does not wait for the write. If it fails, the person is told. */
export function removeFilteredView(viewId: string, options: Options): void {
  // The options come last, so a caller can still switch the toast off.
  removeFilteredViews([viewId], { showToast: true, ...options }).catch(logFailure)
}

export interface AddedBundle {
  /**
   * Null when the answer lacks the header.
   */
  filterViewId: string | null
  publicName: string
}

/** Adds somebody else's shared view to the account. The id comes from a link. */
export async function addBundle(bundleId: string): Promise<AddedBundle | undefined> {
  try {
    // Encoding leaves these two as they are, and they would lead to another address.
    if (bundleId === '.' || bundleId === '..') {
      // Thrown inside the try, so it ends in the same toast as a refused request, but nothing is
      // sent.
      throw new Error('No bundle has this id')
    }
    const url = `${getServerBaseUrl()}/ombrel/add_bundle/${encodeURIComponent(bundleId)}?should_redirect=false`
    const { headers } = await runSave(() => requestWithAuth(url, { credentials: 'include' }))
    const filterViewId = headers.get('x-ombrel-filter-view-id')
    // The name arrives percent-encoded: 'My%20view' becomes 'My view'. Without the header it is an
    // empty string.
    const publicName = decodeURIComponent(headers.get('x-ombrel-bundle-public-name') ?? '')
    createToast({ content: 'Bundle added.', category: 'success' })
    // Not awaited: the caller gets its result without waiting for the poll.
    void background.pollLatestState(20)
    return { filterViewId, publicName }
  } catch (error) {
    toastFailedRequest('Failed to add bundle', error, { bundleId })
    return undefined
  }
}
