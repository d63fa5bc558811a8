import { omit } from 'lodash-es'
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
import { identifyFeed } from '#/foundations/text/identifyFeed'
import { hideLogin } from '#/foundations/text/urls'
import { ulid } from '#/foundations/ulid'
import { accountNote } from '#/store/accountNote'
import { globalState } from '#/store/state/globalState'
import { type StateUpdater, updateState } from '#/store/state/updateState'
import { createToast, type ToastOptions, UNDOABLE_DURATION } from '#/store/toasts'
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
  onImportEnd?: (hasFailed: boolean) => void,
): Promise<UserEvent | undefined> {
  const write = updateState(updater, {
    ...options,
    onSentToServer: async () => {
      onSentToServer?.()
      const { userEvent } = await write
      const correlationId = options.correlationId ?? userEvent?.correlationId
      await importPosts(importArguments, { ...options, correlationId }, onImportEnd)
    },
  })
  return (await write).userEvent
}

async function importPosts(
  importArguments: Record<string, unknown>,
  options: Options,
  onEnd?: (hasFailed: boolean) => void,
): Promise<void> {
  await queueJob({
    jobType: JobType.RssImport,
    jobArguments: { triggeredByClient: true, ...importArguments },
    options,
    onEnd,
  })
  await background.pollLatestState(20)
}

/** Ids of new feeds that the server has yet to look at. The app may end before it can tell that there is none. */
const awaitedFeeds = () => accountNote<Record<string, true>>('awaitedFeeds')

const endAwaiting = (feedId: string) => awaitedFeeds().write(omit(awaitedFeeds().read(), feedId))

const tellIfMissing = (feedId: string, url: string) => (hasFailed: boolean) => {
  endAwaiting(feedId)
  if (hasFailed && globalState.getState().persistent.rssFeeds?.[feedId]) {
    toastWithRemoval(feedId, {
      content: `No feed was found at ${hideLogin(url)}`,
      category: 'error',
    })
  }
}

const toastWithRemoval = (feedId: string, toast: Pick<ToastOptions, 'content' | 'category'>) =>
  createToast({
    ...toast,
    duration: UNDOABLE_DURATION,
    buttonText: 'Undo',
    onButtonClick: () => removeFeed(feedId, { userInteraction: 'click' }),
  })

/** Asks once more for feeds that were awaited as the app ended. */
export function resumeAwaitingFeeds(): void {
  for (const feedId of Object.keys(awaitedFeeds().read() ?? {})) {
    const feed = globalState.getState().persistent.rssFeeds?.[feedId]
    if (feed) {
      // A subscription that still waits to be sent goes first.
      void importPosts(
        { only: feedId },
        { userInteraction: null, isUndoable: false },
        tellIfMissing(feedId, feed.url),
      )
    } else {
      endAwaiting(feedId)
    }
  }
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
  const identity = identifyFeed(url)
  const [presentFeedId] =
    Object.entries(globalState.getState().persistent.rssFeeds ?? {}).find(([, presentFeed]) =>
      getFeedAddresses(presentFeed).includes(identity),
    ) ?? []
  if (presentFeedId) {
    createToast({ content: 'You are already subscribed to this feed', category: 'info' })
    return presentFeedId
  }

  const feedId = ulid().toLowerCase()
  awaitedFeeds().write({ ...awaitedFeeds().read(), [feedId]: true })
  await subscribeThenImport(
    ({ persistent }) => {
      persistent.rssFeeds ??= {}
      persistent.rssFeeds[feedId] = { created: Date.now(), ...feed, url } as RssFeed
    },
    { ...options, eventName: FEED_ADDED_EVENT_NAME },
    { only: feedId },
    tellIfMissing(feedId, url),
  )
  toastWithRemoval(feedId, { content: toastContent, category: 'success' })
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
