/*
 * Searches for feeds while the person types and shows each as a row that subscribes or
 * unsubscribes when pressed. The text goes two ways: to the throttled request for suggestions,
 * and, trimmed, to a check whether it is itself the address of a feed. Each row is matched against
 * the stored subscriptions, so its mark follows the store and not the press. Closing the sheet
 * searches for an empty text, which clears the field, the suggestions and pending requests
 * together.
 */
import { useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { addFeed, removeFeed } from '#/documents/feeds/feeds'
import { notEmpty } from '#/foundations/documents/documentPredicates'
import { getFeedAddresses } from '#/foundations/feedAddresses'
import { useThrottle } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import type { SuggestedFeed } from '#/foundations/stateTypes'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'
import { identifyFeed } from '#/foundations/text/identifyFeed'
import { hideLogin } from '#/foundations/text/urls'
import { FeedImage } from '#/library/feeds/FeedImage'
import { isValidRssUrl } from '#/library/feeds/isValidRssUrl'
import { messageCopy } from '#/reading/panels/info/subscription'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'
import { AddCircleIcon, CheckCircleIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { confirm } from '#/ui/sheet/confirm'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SearchBar } from '#/ui/text/SearchBar'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('SubscribeToFeedSheet')
/**
 * With both leading and trailing calls on, the first letter asks at once, and further typing asks
 * at most once in this time, the last call with the newest text.
 */
const SEARCH_INTERVAL_MS = 500
const BY_TAP = { userInteraction: 'tap' }

const close = () => void setMobileSubmenuOpen(SubMenu.SubscribeToFeed, false)

/** Finds feeds by name or address and subscribes to them. */
export function SubscribeToFeedSheet() {
  const windowHeight = useWindowHeight()
  const [searchText, setSearchText] = useState('')
  const suggestions = useSuggestions()
  const subscriptions = useSubscriptionIds()
  // Both must change together: the field shows the text, and the suggestions have to belong to it.
  const search = (text: string) => {
    setSearchText(text)
    suggestions.findFor(text)
  }
  // Keyboards put a blank behind a word that they suggest.
  const address = searchText.trim()
  // A typed address gets a row of its own, unless a suggestion has exactly that address; the feed
  // would then stand in the list twice.
  const isAddressItself =
    isValidRssUrl(address) && !suggestions.feeds.some(({ url }) => url === address)
  return (
    <TitledSheet
      sheet={SubMenu.SubscribeToFeed}
      title="Add feed"
      openHeight={400}
      scrollAllowance={windowHeight - 450}
      onClose={() => search('')}
    >
      <View style={styles.search}>
        <SearchBar
          autoFocus
          searchQuery={searchText}
          setSearchQuery={search}
          placeHolder="Enter feed name or URL"
          showCancel={false}
        />
      </View>
      {searchText ? (
        <List>
          {isAddressItself ? (
            <FeedRow
              url={address}
              subscriptionId={subscriptions[identifyFeed(address)]}
              onSubscribed={close}
            />
          ) : null}
          {suggestions.feeds.map(({ id, url, name, image_url }) => (
            <FeedRow
              key={id}
              suggestionId={id}
              url={url}
              name={name}
              imageUrl={image_url}
              subscriptionId={subscriptions[id] ?? subscriptions[identifyFeed(url)]}
            />
          ))}
        </List>
      ) : (
        <View style={styles.help}>
          <SheetThemedText tertiary style={styles.helpText}>
            Add a feed by either searching for its title or by directly entering its RSS or Twitter
            list URL.
          </SheetThemedText>
          <SheetThemedText tertiary style={styles.helpText}>
            Moving over from another feed reader? Upload its OPML file with “Add document” in your
            Library.
          </SheetThemedText>
        </View>
      )}
    </TitledSheet>
  )
}

/**
 * Keeps the suggestions for the newest text. Requests are numbered as they start, and an answer
 * counts only if no later request has started and the text hasn't been emptied since.
 */
function useSuggestions() {
  const [feeds, setFeeds] = useState<SuggestedFeed[]>([])
  const newestRequest = useRef(0)
  const request = useThrottle(
    async (text: string) => {
      newestRequest.current += 1
      // Keeps this call's own number, while the ref moves on. If request 1 answers after request 2
      // has started, it compares 1 with 2 and its answer is dropped.
      const number = newestRequest.current
      try {
        const found = await background.getRssSuggestions(text)
        // A slow answer to an earlier text says nothing any more.
        if (number === newestRequest.current) {
          setFeeds(found)
        }
      } catch (error) {
        // What is shown stays; the next letter asks again.
        logger.warn('No feed suggestions', { error })
      }
    },
    SEARCH_INTERVAL_MS,
    { leading: true, trailing: true },
  )
  const findFor = (text: string) => {
    if (text) {
      void request(text)
      return
    }
    // Emptying the text has to stop two things: cancel drops a call that the throttle still holds
    // back, and the raised number makes a request already under way ignore its answer. Without
    // both, old suggestions could come back after the list is cleared.
    request.cancel()
    newestRequest.current += 1
    setFeeds([])
  }
  return { feeds, findFor }
}

/** By the server's id of the feed, which a new subscription has yet to get, and by its addresses. */
function useSubscriptionIds(): Record<string, string> {
  const feeds = globalState(({ persistent }) => persistent.rssFeeds)
  return useMemo(
    () =>
      Object.fromEntries(
        Object.entries(feeds ?? {}).flatMap(([id, feed]) =>
          [feed.db_feed_id, ...getFeedAddresses(feed)].filter(notEmpty).map((key) => [key, id]),
        ),
      ),
    [feeds],
  )
}

interface FeedRowProps {
  url: string
  /**
   * Absent for an address that was typed. The feed is then added by its address alone, without
   * db_feed_id.
   */
  suggestionId?: string
  name?: string
  imageUrl?: string
  /** Absent while there is none. */
  subscriptionId?: string
  /**
   * Called as soon as the request has been started, without waiting for the outcome. The typed
   * address uses it to close the sheet, while suggestions leave it out so that more feeds can be
   * added.
   */
  onSubscribed?: () => void
}

/**
 * The name falls back to the domain, and to the whole address if that comes out empty. The default
 * applies only when no name is passed: a suggestion with an empty name keeps it.
 */
function FeedRow({
  url,
  suggestionId,
  name = getDomainToShow(url) || url,
  imageUrl,
  subscriptionId,
  onSubscribed,
}: FeedRowProps) {
  const theme = useTheme()
  const subscribe = async () => {
    try {
      // Spreading undefined adds nothing, so db_feed_id is left out entirely when there is no
      // suggestion id.
      await addFeed(
        { url, ...(suggestionId && { db_feed_id: suggestionId }) },
        { ...BY_TAP, toastContent: 'Feed added' },
      )
    } catch (error) {
      logger.error('Could not subscribe', { error })
      createToast({ content: 'The feed could not be added', category: 'error' })
    }
  }
  const press = () => {
    // A typed address has passed this check before its row appears, so here it matters for the
    // suggestions, whose addresses come from outside.
    if (!isValidRssUrl(url)) {
      createToast({ content: 'Please, enter a valid URL', category: 'error' })
    } else if (subscriptionId) {
      // Removing waits for the person's consent, as the call sits in the callback of the question.
      // Adding needs none.
      confirm('Remove Subscription?', messageCopy.removeFeedWarningText, () =>
        removeFeed(subscriptionId, BY_TAP),
      )
    } else {
      void subscribe()
      onSubscribed?.()
    }
  }
  return (
    <ListItem
      role="checkbox"
      aria-checked={Boolean(subscriptionId)}
      aria-label={name}
      height={66}
      style={[
        styles.row,
        { backgroundColor: subscriptionId ? theme.uAlphaBlue300 : theme.uAlpha200 },
      ]}
      onPress={press}
    >
      <FeedImage url={imageUrl} size={32} />
      <View style={styles.texts}>
        <SheetThemedText numberOfLines={1} ellipsizeMode="tail" style={styles.name}>
          {name}
        </SheetThemedText>
        <SheetThemedText tertiary numberOfLines={1} ellipsizeMode="tail" style={styles.url}>
          {hideLogin(url)}
        </SheetThemedText>
      </View>
      <SvgIcon
        svg={subscriptionId ? CheckCircleIcon : AddCircleIcon}
        color={subscriptionId ? theme.iconInteractive : theme.iconSecondary}
      />
    </ListItem>
  )
}

const styles = StyleSheet.create({
  search: { paddingTop: 16 },
  help: { paddingVertical: 24, gap: 20 },
  helpText: { fontSize: 15, lineHeight: 20, textAlign: 'center' },
  row: { paddingHorizontal: 12 },
  texts: { flex: 1, marginHorizontal: 12 },
  name: { fontSize: 17, lineHeight: 22 },
  url: { fontSize: 15, lineHeight: 20 },
})
