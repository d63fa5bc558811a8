/*
 * Renders round buttons for the feed list on screen: mark everything as seen, delete what was
 * seen, and open the list as a digest. The first two take the documents of the list before they
 * ask, and carry the resulting query through the alert to the bulk action, so what arrives while
 * the question is open stays untouched. Deletion asks a second time if a taken document has
 * annotations. The digest button takes no documents and passes the filter query on to another
 * route.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { containsAtLeastOneDocumentWithAnnotation } from '#/database/documentLookups'
import { deleteAllDocumentsInList, markDocumentsAsOpenOrUnopen } from '#/documents/bulk/bulkActions'
import { takeDocuments } from '#/documents/bulk/takeList'
import { getFeed } from '#/documents/stateGetters'
import { excludeDocsWithAnnotations, mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { Haptics } from '#/foundations/haptics'
import { Spacing } from '#/foundations/layout/spacing'
import { DisplayTheme } from '#/foundations/screenEnums'
import type { MangoQuery, MangoSelector } from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { getFilterQueryOnScreen } from '#/store/lists/focusedList'
import { globalState } from '#/store/state/globalState'
import { DigestIcon, SeenIcon, TrashIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { useTheme, useThemeType } from '#/ui/theming'

/** What floats at the edges of the feed's lists. */

const BY_TAP = { userInteraction: 'tap' }

interface RoundButtonProps {
  label: string
  icon: Drawing
  color: string
  backgroundColor: string
  onPress: () => void
}

function RoundButton({ label, icon, color, backgroundColor, onPress }: RoundButtonProps) {
  return (
    <View style={[styles.pill, { backgroundColor }]}>
      <TouchableOpacity
        role="button"
        aria-label={label}
        style={styles.button}
        onPress={() => {
          // Not awaited, so the action doesn't wait for the haptics.
          void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
          onPress()
        }}
      >
        <SvgIcon svg={icon} color={color} />
      </TouchableOpacity>
    </View>
  )
}

/** What the list on screen holds now: an answer to a question about it changes nothing else. */
async function takeListOnScreen(selector?: MangoSelector): Promise<MangoQuery | undefined> {
  // Read at the moment of the press rather than subscribed to, as the query is needed just once.
  const query = globalState.getState().listOnScreen?.mangoQuery
  // The spread keeps the other fields of the query, while its selector is joined with the caller's
  // condition, if there is one. With no list on screen the result is undefined, and both callers
  // then stop without an alert.
  return query
    ? takeDocuments({
        ...query,
        selector: mangoSelectorCombinators.$and([selector, query.selector]),
      })
    : undefined
}

export function MarkFeedAsSeenButton() {
  const theme = useTheme()
  return (
    <RoundButton
      label="Mark all as seen"
      icon={SeenIcon}
      color={theme.iconInverse}
      backgroundColor={theme.bgInteractive}
      onPress={() => void askToMarkAsSeen()}
    />
  )
}

/**
 * Takes the documents first and asks afterwards, so markAll works on what the list held at the
 * press, however long the alert stays open.
 */
async function askToMarkAsSeen(): Promise<void> {
  const docQuery = await takeListOnScreen()
  if (!docQuery) {
    return
  }
  const markAll = () =>
    void markDocumentsAsOpenOrUnopen({ docQuery, markAsOpen: true, options: BY_TAP })
  showAlert('Mark all as seen?', 'Are you sure you want to mark all feed items as seen?', [
    { text: 'Mark all as seen', onPress: markAll },
    { text: 'Cancel' },
  ])
}

export function DeleteSeenFeedButton() {
  const theme = useTheme()
  const isDark = useThemeType() === DisplayTheme.Dark
  return (
    <RoundButton
      label="Delete all seen items"
      icon={TrashIcon}
      color={theme.iconDanger}
      backgroundColor={isDark ? theme.red20 : theme.red97}
      onPress={() => void askToDeleteSeen()}
    />
  )
}

/**
 * First step of the deletion: narrows the list to documents that have been opened, takes them and
 * asks. The same query goes on to deleteSeen once the destructive button is pressed; Cancel drops
 * it.
 */
async function askToDeleteSeen(): Promise<void> {
  // What was marked as unseen stays in the list until that is refreshed.
  const query = await takeListOnScreen({ 'localOnly.indexFields.firstOpenedAtExists': true })
  if (!query) {
    return
  }
  showAlert(
    'Delete all seen items?',
    "Are you sure you want to delete all seen items? If you've tagged, annotated, or highlighted any items, you'll be given an opportunity to skip those.",
    [
      { text: 'Cancel' },
      { text: 'Delete all', style: 'destructive', onPress: () => void deleteSeen(query) },
    ],
  )
}

/**
 * Second step: looks for annotations among the taken documents. If there are none, they are
 * deleted without another question. Otherwise nothing happens until a choice is made: Delete all
 * uses the query as it is, Skip the one without annotated documents. Of seven taken documents with
 * three annotated, Skip deletes four.
 */
async function deleteSeen(query: MangoQuery): Promise<void> {
  const deleteAll = (docQuery: MangoQuery) =>
    void deleteAllDocumentsInList({ docQuery, options: BY_TAP })
  if (!(await containsAtLeastOneDocumentWithAnnotation(query))) {
    deleteAll(query)
    return
  }
  showAlert(
    'Some documents have annotations',
    'If you want to delete ALL seen items, even if they have annotations, choose Delete all. If you want to delete every seen item except for those with annotations, choose Skip.',
    [
      { text: 'Delete all', style: 'destructive', onPress: () => deleteAll(query) },
      { text: 'Skip', onPress: () => deleteAll(excludeDocsWithAnnotations(query)) },
      { text: 'Cancel' },
    ],
  )
}

/** Shows the unseen documents of the list one by one. */
export function FeedDigestButton({
  digestTitle,
  feedId,
}: {
  digestTitle?: string
  feedId?: string
}) {
  const theme = useTheme()
  const navigation = useNavigation()
  // Subscribed to, so that a press uses the filter of the list now on screen.
  const filterQuery = globalState(getFilterQueryOnScreen)
  // With no filter query the route opens without parameters. An absent or empty digestTitle gives
  // way to the name of the feed, and a feed without a name, or none found, to "Feed".
  const open = () =>
    navigation.navigate(
      'FeedDigest',
      filterQuery
        ? {
            canGoBack: false,
            digestView: true,
            filterQuery,
            digestTitle: digestTitle || getFeed(feedId)?.name || 'Feed',
            isFilteredView: true,
          }
        : undefined,
    )
  return (
    <RoundButton
      label="Open as digest"
      icon={DigestIcon}
      color={theme.iconInverse}
      backgroundColor={theme.bgInteractive}
      onPress={open}
    />
  )
}

/**
 * A padding of 4 around a button of at least 28 makes the pill at least 36 high. At that size the
 * radius of 28 is more than half the height, so the ends are fully round.
 */
const styles = StyleSheet.create({
  pill: {
    padding: 4,
    borderRadius: 28,
    marginHorizontal: Spacing.baseHorizontalMargin,
    marginBottom: 10,
    overflow: 'hidden',
    zIndex: 1,
  },
  button: { minWidth: 28, minHeight: 28, alignItems: 'center', justifyContent: 'center' },
})
