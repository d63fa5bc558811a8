/*
 * Offers one button that subscribes or unsubscribes, depending on what is stored for the
 * document's feed or sender. One hook gathers the feed match and the sender's state into a
 * Subscription, and the other turns that into the action of a press, with getSubscriptionStep
 * choosing the branch. Subscribing takes effect at once. Unsubscribing first asks, and on consent
 * removes the subscription and then leaves the document.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, TouchableOpacity } from 'react-native'
import { addFeed, removeFeed } from '#/documents/feeds/feeds'
import {
  removeDocsFromTheSameEmailAddress,
  toggleEmailSubscription,
} from '#/documents/reading/viewFlags'
import { makeLogger } from '#/foundations/logger'
import { showAlert } from '#/platform/alerts'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { getSenderAddress } from '#/reading/panels/actions/emailView'
import { findFeedOfDocument } from '#/reading/panels/info/feedOfDocument'
import type { InfoDocument } from '#/reading/panels/info/infoFields'
import {
  generateEmailWarningMessage,
  getSubscriptionStep,
  messageCopy,
  type Subscription,
} from '#/reading/panels/info/subscription'
import { globalState } from '#/store/state/globalState'
import { inTab } from '#/ui/routes'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

const logger = makeLogger('SubscribeButton')
const FROM_SIDEBAR = { userInteraction: 'sidebar-button-click' }

/** Begins or ends what brings documents like this one: a feed, or the mails of a sender. */
export function SubscribeButton({ doc }: { doc: InfoDocument }) {
  const styles = useStyleWithTheme(makeStyles)
  const subscription = useSubscription(doc)
  const press = useToggleSubscription(subscription)
  const { possibleRss, storedFeedId, senderAddress, isSubscribedToSender } = subscription
  // Just an explicit false hides the button; a document without email data, or without the flag,
  // counts as one that can be subscribed to.
  const canSubscribe = doc.source_specific_data?.email?.can_subscribe !== false
  if (!canSubscribe || !(possibleRss || senderAddress)) {
    return null
  }
  // The press returns a promise that nothing awaits, so a failure is caught and logged here
  // instead of becoming an unhandled rejection.
  return (
    <TouchableOpacity
      role="button"
      style={styles.button}
      onPress={() =>
        press().catch((error) => logger.error('Could not change a subscription', { error }))
      }
    >
      <ThemedText size={15} style={styles.action}>
        {storedFeedId || isSubscribedToSender ? 'Unsubscribe' : 'Subscribe'}
      </ThemedText>
      <ThemedText secondary size={13} numberOfLines={1}>
        {possibleRss?.name || possibleRss?.url || doc.author}
      </ThemedText>
    </TouchableOpacity>
  )
}

function useSubscription(doc: InfoDocument): Subscription {
  const storedFeeds = globalState(({ persistent }) => persistent.rssFeeds)
  const feedsOfSites = globalState(({ possibleRssFeeds }) => possibleRssFeeds)
  const senderAddress = getSenderAddress(doc)
  // An empty address gives false without a lookup, and a sender with no entry counts as not
  // subscribed.
  const isSubscribedToSender = globalState(({ persistent }) =>
    Boolean(senderAddress && persistent.emailSubscriptions?.[senderAddress]?.subscribed),
  )
  // The feeds may be absent from the store, while the search for a match needs an object to go
  // through.
  return {
    ...findFeedOfDocument(doc, { storedFeeds: storedFeeds ?? {}, feedsOfSites }),
    senderAddress,
    isSubscribedToSender,
  }
}

function useToggleSubscription(subscription: Subscription): () => Promise<void> {
  const navigation = useNavigation()
  const { navigateAwayFromDoc } = useDocumentNavigation()
  const { possibleRss, storedFeedId, senderAddress } = subscription
  /** The documents go with the subscription, this one too. */
  const leave = () => {
    // Read when leaving, not when rendering, so it is the tab that is active after the question
    // was answered.
    if (globalState.getState().mobileActiveTab === 'search') {
      navigation.navigate(...inTab('Search', 'DocumentSearchContainer'))
    }
    navigateAwayFromDoc()
  }
  const askToRemove = (message: string, remove: () => void) =>
    showAlert('Remove Subscription?', message, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Remove',
        style: 'destructive',
        // The removal is started before the navigation, and neither happens on Cancel.
        onPress: () => {
          remove()
          leave()
        },
      },
    ])

  return async () => {
    switch (getSubscriptionStep(subscription)) {
      case 'add-feed':
        // The assertion relies on getSubscriptionStep answering 'add-feed' just when there is a
        // possibleRss; 'remove-feed' relies on storedFeedId in the same way.
        await addFeed(possibleRss!, FROM_SIDEBAR)
        break
      case 'subscribe-to-sender':
        // The second argument is the state before the press: false here, true where the sender is
        // removed.
        await toggleEmailSubscription(senderAddress, false, FROM_SIDEBAR)
        break
      case 'remove-feed':
        askToRemove(messageCopy.removeFeedWarningText, () =>
          removeFeed(storedFeedId!, FROM_SIDEBAR),
        )
        break
      case 'remove-sender':
        // Ends the subscription and also removes the documents that came from the address; the two
        // calls are started together, and leaving waits for neither.
        askToRemove(generateEmailWarningMessage(senderAddress), () => {
          void toggleEmailSubscription(senderAddress, true, FROM_SIDEBAR)
          void removeDocsFromTheSameEmailAddress(senderAddress)
        })
        break
    }
  }
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      gap: 2,
      paddingVertical: 8,
      paddingHorizontal: 16,
      borderRadius: 12,
      backgroundColor: theme.buttonSecondaryDefaultColor,
    },
    action: { fontWeight: '500' },
  })
