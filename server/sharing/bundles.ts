import type { FilteredView } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { Change } from '../records/recordStore'
import type { ServerContext } from '../serverContext'

/** What others get of a view that its owner shares. */
export type Bundle = Pick<FilteredView, 'name' | 'description' | 'query' | 'extraData'>

/** There from the start, so that adding one can be tried. */
const ownBundles: Record<string, Bundle> = {
  'weekend-reads': {
    name: 'Weekend Reads ☕',
    description: 'Everything that wants a quiet morning.',
    query: 'feed:false AND minutes__gt:5',
  },
}

export function findBundle(server: ServerContext, id: string): Bundle | undefined {
  return (
    server.store.table<Bundle>('bundles').get(id) ??
    (Object.hasOwn(ownBundles, id) ? ownBundles[id] : undefined)
  )
}

/**
 * Brings the public copy in line with the view, or withdraws it. Several accounts may have a view of the
 * same id: it is the address of the first that is shared.
 */
export function updateBundle(
  server: ServerContext,
  library: Library,
  viewId: string,
  isShared: boolean,
): void {
  const view = library.state.filteredViews?.[viewId]
  const owner = server.store.table<string>('bundleOwners').get(viewId)
  if (owner && owner !== library.accountId) {
    throw new Error('Another account shares a view of this id.')
  }
  if (isShared && view) {
    const { name, description, query, extraData } = view
    server.store.write([
      ['bundles', viewId, { name, description, query, extraData }],
      ['bundleOwners', viewId, library.accountId],
    ])
  } else if (owner || view) {
    server.store.write([
      ['bundles', viewId],
      ['bundleOwners', viewId],
    ])
  }
}

export function withdrawBundlesOf(server: ServerContext, accountId: string): void {
  server.store.write(
    [...server.store.table<string>('bundleOwners')]
      .filter(([, owner]) => owner === accountId)
      .flatMap(([id]): Change[] => [
        ['bundles', id],
        ['bundleOwners', id],
      ]),
  )
}
