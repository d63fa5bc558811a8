import { removeFeeds } from '#/documents/bulk/bulkActions'
import { queueJob } from '#/documents/create/queueJob'
import {
  updateFeedDescriptionFromState,
  updateFeedTitleFromState,
} from '#/documents/persistentStateMutators'
import { toastSuccess } from '#/documents/toastSuccess'
import { JobType } from '#/foundations/documents/documentEnums'
import { getFeedAddresses } from '#/foundations/feedAddresses'
import type {
  RssFeed,
  StateUpdateOptionsWithoutEventName,
  UserEvent,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { globalState } from '#/store/state/globalState'
import { type StateUpdater, updateState } from '#/store/state/updateState'
import { createToast, UNDOABLE_DURATION } from '#/store/toasts'
import { background } from '#/syncing/gates/background'
import { FEED_ADDED_EVENT_NAME } from '#/syncing/steeringEvents'

type Options = StateUpdateOptionsWithoutEventName

export async function updateStateWithToast(
  updater: StateUpdater,
  options: Options & { eventName: string },
  toastContent: string,
): Promise<void> {
  const { userEvent } = await updateState(updater, options)
  toastSuccess(toastContent, userEvent)
}

/** Subscriptions. */

/** The import would fail on a server that does not know the subscription yet, so it waits for that. */
export async function subscribeThenImport(
  updater: StateUpdater,
  { onSentToServer, ...options }: Options & { eventName: string },
  importArguments: Record<string, unknown>,
  onImportFailure?: (subscribing: UserEvent | undefined) => void,
): Promise<UserEvent | undefined> {
  const write = updateState(updater, {
    ...options,
    onSentToServer: async () => {
      onSentToServer?.()
      const { userEvent } = await write
      await queueJob({
        jobType: JobType.RssImport,
        jobArguments: { triggeredByClient: true, ...importArguments },
        options: { ...options, correlationId: options.correlationId ?? userEvent?.correlationId },
        onFailure: onImportFailure && (() => onImportFailure(userEvent)),
      })
      await background.pollLatestState(20)
    },
  })
  return (await write).userEvent
}

export interface NewFeed extends Partial<RssFeed> {
  url: string
}

/** The address is what makes a subscription: a second one to the same gives the first one's id. */
export async function addFeed(
  { id: _id, ...feed }: NewFeed,
  { toastContent = 'Adding newest 5 items...', ...options }: Options & { toastContent?: string },
): Promise<string> {
  const url = feed.url.trim()
  const [presentFeedId] =
    Object.entries(globalState.getState().persistent.rssFeeds ?? {}).find(([, presentFeed]) =>
      getFeedAddresses(presentFeed).includes(url),
    ) ?? []
  if (presentFeedId) {
    createToast({ content: 'You are already subscribed to this feed', category: 'info' })
    return presentFeedId
  }

  const feedId = ulid().toLowerCase()
  await subscribeThenImport(
    ({ persistent }) => {
      persistent.rssFeeds ??= {}
      persistent.rssFeeds[feedId] = { created: Date.now(), ...feed, url } as RssFeed
    },
    { ...options, eventName: FEED_ADDED_EVENT_NAME },
    { only: feedId },
    (subscribing) =>
      createToast({
        content: `No feed was found at ${url}`,
        category: 'error',
        undoableUserEventId: subscribing?.id,
      }),
  )
  createToast({
    content: toastContent,
    category: 'success',
    duration: UNDOABLE_DURATION,
    buttonText: 'Undo',
    onButtonClick: () => removeFeed(feedId, { userInteraction: 'click' }),
  })
  return feedId
}

/** Does not wait for the feed's documents. */
export function removeFeed(feedId: string, options: Options): void {
  void removeFeeds([feedId], options)
}

/** Empty texts leave what is there. */
export const updateFeedDetails = ({
  feedId,
  title,
  description,
  options,
}: {
  feedId: string
  title?: string
  description?: string
  options: Options
}): Promise<void> =>
  updateStateWithToast(
    (state) => {
      if (title) {
        updateFeedTitleFromState({ state, feedId, title })
      }
      if (description) {
        updateFeedDescriptionFromState({ state, feedId, description })
      }
    },
    { ...options, eventName: 'feed-description-updated' },
    'Feed updated',
  )

export const setAreFeedsDocumentCountsIndexing = async (isIndexing: boolean): Promise<void> => {
  await updateState(
    (state) => {
      state.areFeedsDocumentCountsIndexing = isIndexing
    },
    { eventName: 'set-feeds-count-indexing', userInteraction: 'click', isUndoable: false },
  )
}
