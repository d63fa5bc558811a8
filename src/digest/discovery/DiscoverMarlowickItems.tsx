/*
 * Shows the picks in a list that loads further pages as its end comes near, and saves a pick when
 * its button is pressed. The hook for the picks owns the pages and their loading state, while
 * useSaving owns the addresses that read as saved; the two meet in renderItem, where a row learns
 * its state by its target_url. The foot of the list shows one thing at a time: a failure before a
 * spinner, and a spinner before the note that the list is empty.
 */
import { useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { FlatList, StyleSheet, TouchableOpacity, View } from 'react-native'
import { MarlowickItem } from '#/digest/discovery/MarlowickItem'
import { useMarlowickItems } from '#/digest/discovery/useMarlowickItems'
import { createDocumentFromUrl } from '#/documents/create/createDocumentFromUrl'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { SeparatorIcon } from '#/ui/icons/icons'
import { Spinner } from '#/ui/progress/Spinner'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText, ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** The latest picks of the curated reading list, each saved with one tap. */
export function DiscoverMarlowickItems() {
  const navigation = useNavigation()
  const { backgroundElevated } = useTheme()
  // A top inset of 20 still gives 35 of padding, and one of 59 gives 59. The bottom inset goes
  // inside the scrolled content, so that the last row can be scrolled clear of it.
  const { top, bottom } = useSafeAreaInsets()
  const { savedUrls, addItemToOmbrel } = useSaving()
  const {
    items,
    hasNext,
    hasFailed,
    isInitialLoading,
    isLoadingNextPage,
    currentPage,
    setCurrentPage,
    retry,
  } = useMarlowickItems({ isEnabled: true, initialCurrentPage: 1, pageSize: 1 })
  const fetchMore = () => {
    // The list can report its end again while a page is on its way. Before the first answer
    // hasNext is false, so nothing is skipped then either. After a failure the number has to stay,
    // because retry fetches the current page.
    if (hasNext && !hasFailed && !isLoadingNextPage) {
      setCurrentPage(currentPage + 1)
    }
  }

  return (
    <View
      style={[
        styles.screen,
        { backgroundColor: backgroundElevated, paddingTop: Math.max(top, 35) },
      ]}
    >
      <BottomSheetTopRow rightButtonText="Done" onRightButtonPress={() => navigation.goBack()}>
        <SheetThemedText role="heading" size={17} style={styles.title}>
          Latest Marlowick
        </SheetThemedText>
      </BottomSheetTopRow>
      <FlatList
        data={items}
        keyExtractor={({ target_url }) => target_url}
        renderItem={({ item }) => (
          <MarlowickItem
            item={item}
            isAlreadyAdded={savedUrls.includes(item.target_url)}
            addItemToOmbrel={addItemToOmbrel}
          />
        )}
        ItemSeparatorComponent={Separator}
        ListFooterComponent={
          <View style={styles.foot}>
            {hasFailed ? (
              <Failure onRetry={retry} />
            ) : isInitialLoading || isLoadingNextPage ? (
              <Spinner size={60} />
            ) : items.length === 0 ? (
              <ThemedText secondary>There are no picks yet</ThemedText>
            ) : null}
          </View>
        }
        onEndReached={fetchMore}
        onEndReachedThreshold={2}
        // Each item holds a web view.
        windowSize={7}
        contentContainerStyle={[styles.content, { paddingBottom: bottom }]}
      />
    </View>
  )
}

/** An item reads as saved at once, and no longer if that fails. */
function useSaving() {
  // Starts empty with each mount and holds the target_url of picks added since.
  const [savedUrls, setSavedUrls] = useState<string[]>([])
  // Relies on there being at least one location; the message after saving takes its name from the
  // first.
  const firstLocation = useDocumentLocations()[0]!
  const { navigateToDocById } = useDocumentNavigation()
  // Keeps its identity until the location or the navigation function changes. A new function at
  // each render would make all memoised rows draw again.
  const addItemToOmbrel = useCallback(
    async (url: string) => {
      // Comes before the request, so that the button is already disabled while the saving runs.
      setSavedUrls((urls) => [...urls, url])
      const id = await createDocumentFromUrl({
        url,
        source: 'Marlowick discovery',
        toastContent: `Link saved to ${getUIFriendlyNameForDocumentLocation(firstLocation)}`,
        buttonText: 'Open',
        onButtonClick: (docId) => void navigateToDocById(docId),
      })
      // No id means that nothing was saved. The filter works on the latest list, so addresses
      // added meanwhile stay: with a and b added, a failure of a leaves b, and the button of a can
      // be pressed again.
      if (!id) {
        setSavedUrls((urls) => urls.filter((it) => it !== url))
      }
    },
    [firstLocation, navigateToDocById],
  )
  return { savedUrls, addItemToOmbrel }
}

function Separator() {
  const { iconFaint } = useTheme()
  return <SvgIcon svg={SeparatorIcon} color={iconFaint} style={styles.separator} />
}

/**
 * Stands below the rows, so pages that have already come stay readable. Pressing the button clears
 * the failure, which brings the spinner back and starts the request anew.
 */
function Failure({ onRetry }: { onRetry: () => void }) {
  const { textInteractive } = useTheme()
  return (
    <>
      <ThemedText secondary size={15}>
        The picks could not be loaded
      </ThemedText>
      <TouchableOpacity role="button" style={styles.retry} onPress={onRetry}>
        <ThemedText size={15} style={[styles.title, { color: textInteractive }]}>
          Try again
        </ThemedText>
      </TouchableOpacity>
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  title: { fontWeight: '500' },
  // On a tablet, lines stay as long as they are read well.
  content: { width: '100%', maxWidth: 680, alignSelf: 'center' },
  separator: { alignSelf: 'center', marginVertical: 8 },
  foot: { alignItems: 'center', paddingVertical: 32 },
  retry: { padding: 16 },
})
