/*
 * Shows the Home tab: a header, the given cards and a row of documents for each chosen view, or a
 * hint when none is chosen. Rows become active one after another: each reports that its query
 * ended, failed or took too long, and that lets the next one start. The counter behind this lives
 * in a hook of its own, and a loading bar stays at the foot until the last row may start. One
 * scroll value, written by the scroller, drives the headers and the visibility of the bar for the
 * playing document.
 */
import { useNavigation } from '@react-navigation/native'
import {
  type ComponentProps,
  type ReactNode,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react'
import {
  Animated,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  TouchableOpacity,
  View,
} from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import {
  CurrentlyReadingDocumentBar,
  useShouldRenderCurrentlyReadingBar,
} from '#/lists/CurrentlyReadingDocumentBar'
import { useFilteredViewsInHome } from '#/lists/home/homeConfiguration'
import { ViewRow } from '#/lists/home/ViewRow'
import { useNewScrollValue } from '#/lists/ListScrollValueContext'
import { useOpenListedDocument } from '#/lists/listedDocument'
import { openFilteredView } from '#/lists/tabs/openFilteredView'
import { useBarVisibility } from '#/lists/tabs/useBarVisibility'
import { useNavigationBarColors } from '#/lists/tabs/useNavigationBarColors'
import { useRefresh } from '#/lists/useRefresh'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { HomeActionsButton } from '#/ui/header/headerButtons'
import { PageHeader } from '#/ui/header/PageHeader'
import { PageSubHeader } from '#/ui/header/PageSubHeader'
import { useListScrollingDown } from '#/ui/header/useListScrollingDown'
import { HomeIcon } from '#/ui/icons/icons'
import { PullToRefresh } from '#/ui/list/PullToRefresh'
import { LoadingBar } from '#/ui/progress/LoadingBar'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/window/useMobileLoggedInRootContainerNavBarHeight'

/** A row that takes longer to look up its documents holds up the next one no more. */
const MAX_WAIT_FOR_ROW_MS = 1000

/** The saved views that were put on Home, a row of covers each, below the `cards`. */
export function Home({ cards }: { cards: ReactNode }) {
  const styles = useStyleWithTheme(makeStyles)
  const views = useFilteredViewsInHome()
  // While another tab is shown no row is active, so rows also stop their timers. The counter keeps
  // its value, and the rows already let through become active together on return.
  const isTabActive = globalState(({ mobileActiveTab }) => mobileActiveTab === 'home')
  const navBarHeight = useMobileLoggedInRootContainerNavBarHeight()
  // Has to be the same object for the scroller that writes it and the headers and bar that follow
  // it.
  const scrollValue = useNewScrollValue()
  const { barStyle, showForFocus } = useBarVisibility(useListScrollingDown(scrollValue, false))
  useNavigationBarColors()

  const { startedRows, finishRow } = useRowStarts()
  // `startedRows` is the highest index that may be active, not a number of rows. With four views
  // the last one may start at 3. With one view or none this is true from the first render, so no
  // loading bar appears.
  const areAllRowsStarted = startedRows >= views.length - 1
  const { openView, openDocument } = useOpeners()

  return (
    <QVSafeAreaView style={styles.screen}>
      <PageHeader title="Home" listScrollValue={scrollValue} maxScroll={17}>
        <HomeActionsButton />
      </PageHeader>
      {views.length === 0 ? (
        <>
          {cards}
          <EmptyHome />
        </>
      ) : (
        <HomeScroller scrollValue={scrollValue}>
          <PageSubHeader title="Home" listScrollValue={scrollValue} />
          {cards}
          <View style={styles.rows}>
            {views.map((view, index) => (
              <HomeRow
                key={view.id}
                view={view}
                index={index}
                isActive={isTabActive && index <= startedRows}
                onFinished={finishRow}
                onOpenView={openView}
                onOpenDocument={openDocument}
              />
            ))}
          </View>
          {areAllRowsStarted ? <ConfigureHomeButton /> : null}
        </HomeScroller>
      )}
      {areAllRowsStarted ? null : (
        <View style={[styles.foot, { bottom: navBarHeight }]}>
          <LoadingBar loading />
        </View>
      )}
      <Animated.View
        style={[styles.foot, barStyle, { bottom: navBarHeight - 1 }]}
        pointerEvents="box-none"
        onFocus={showForFocus}
      >
        <PlayingDocumentBar />
      </Animated.View>
    </QVSafeAreaView>
  )
}

/** Rows look up their documents one after the other, so that the first ones are there at once. */
function useRowStarts() {
  // Starts at 0, so the first row needs nobody to finish before it.
  const [startedRows, setStartedRows] = useState(0)
  // Frames asked for but not yet run, kept so that they can be cancelled on unmount. A ref, since
  // a change here needs no render.
  const frames = useRef(new Set<number>())
  // Keeps its identity between renders; a new one would change `finish` in each row and restart
  // its timer.
  const finishRow = useCallback((index: number) => {
    const frame = requestAnimationFrame(() => {
      frames.current.delete(frame)
      // A row can finish twice, by its timer and by its query, and rows can finish out of order.
      // Taking the larger value keeps the counter from going back: at 3, a late report of row 0
      // gives max(3, 1) = 3.
      setStartedRows((current) => Math.max(current, index + 1))
    })
    frames.current.add(frame)
  }, [])
  // Nothing to do on mount. The cleanup stops frames that would set state after Home is gone.
  useEffect(
    () => () => {
      for (const frame of frames.current) {
        cancelAnimationFrame(frame)
      }
    },
    [],
  )
  return { startedRows, finishRow }
}

/**
 * The callbacks go down to ViewRow, which is memoized, so `openView` is only made anew when the
 * navigation or the locations change.
 */
function useOpeners() {
  const navigation = useNavigation()
  const documentLocations = useDocumentLocations()
  const openView = useCallback(
    (view: FilteredView) =>
      openFilteredView({
        type: 'home',
        documentLocations,
        navigation,
        previousViewName: 'Home',
        view,
      }),
    [navigation, documentLocations],
  )
  return { openView, openDocument: useOpenListedDocument() }
}

/**
 * Takes `index` and `onFinished` for itself and passes the rest to ViewRow, which knows nothing of
 * the order of rows.
 */
function HomeRow({
  index,
  onFinished,
  ...row
}: ComponentProps<typeof ViewRow> & { index: number; onFinished: (index: number) => void }) {
  const { isActive } = row
  const finish = useCallback(() => onFinished(index), [onFinished, index])
  // The wait begins when the row becomes active, not when it is mounted, or all rows would time
  // out together. Becoming inactive clears the timer, and the next activation begins a full wait
  // again. A query that ends earlier leaves the timer running, which does no harm as finishing
  // twice changes nothing.
  useEffect(() => {
    if (!isActive) {
      return
    }
    const timer = setTimeout(finish, MAX_WAIT_FOR_ROW_MS)
    return () => clearTimeout(timer)
  }, [finish, isActive])
  // An error counts as finished too, so that one failing view doesn't make the others wait for the
  // timeout.
  return <ViewRow {...row} onQueryEnded={finish} onQueryError={finish} />
}

function HomeScroller({
  scrollValue,
  children,
}: {
  scrollValue: Animated.Value
  children: ReactNode
}) {
  const { isRefreshing, refresh } = useRefresh()
  // Added to the padding at the end, so that the last row and the button can be scrolled clear of
  // the navigation bar. The extra 30 is space below them.
  const navBarHeight = useMobileLoggedInRootContainerNavBarHeight()
  return (
    <ScrollView
      scrollEventThrottle={16}
      contentContainerStyle={{ paddingBottom: navBarHeight + 30 }}
      refreshControl={<PullToRefresh refreshing={isRefreshing} onRefresh={refresh} />}
      onScroll={({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        scrollValue.setValue(nativeEvent.contentOffset.y)
      }
    >
      {children}
    </ScrollView>
  )
}

/**
 * Stands outside the scroller, where `flex: 1` lets it fill the height left under the cards and
 * centre its content.
 */
function EmptyHome() {
  const styles = useStyleWithTheme(makeStyles)
  const { iconDisabled } = useTheme()
  return (
    <View style={styles.empty}>
      <SvgIcon svg={HomeIcon} color={iconDisabled} width={80} height={80} />
      <ThemedText secondary style={styles.emptyText}>
        Selected filtered views will appear here
      </ThemedText>
      <ConfigureHomeButton />
    </View>
  )
}

/**
 * Shown in the empty state and below the rows. There it waits until the last row may start, so it
 * isn't offered while the loading bar is still up.
 */
function ConfigureHomeButton() {
  const styles = useStyleWithTheme(makeStyles)
  const { textInteractive } = useTheme()
  return (
    <TouchableOpacity
      role="button"
      style={styles.configure}
      onPress={() => void setMobileSubmenuOpen(SubMenu.ConfigureHome, true)}
    >
      <ThemedText style={[styles.configureText, { color: textInteractive }]}>
        Configure Home
      </ThemedText>
    </TouchableOpacity>
  )
}

/**
 * Both hooks are called before the condition, as hooks must run in the same order on every render.
 * The bar needs a player that is on and a document to show.
 */
function PlayingDocumentBar() {
  const isPlayerOn = useTrackPlayerState() !== TrackPlayerState.Off
  const hasDocument = useShouldRenderCurrentlyReadingBar()
  return isPlayerOn && hasDocument ? <CurrentlyReadingDocumentBar /> : null
}

/**
 * `foot` takes its `bottom` from the caller, as the height of the navigation bar is only known
 * while rendering.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: theme.backgroundPrimary, userSelect: 'none' },
    rows: { marginTop: 24, gap: 16 },
    foot: { position: 'absolute', width: '100%' },
    empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 28 },
    emptyText: { fontSize: 15, lineHeight: 21, textAlign: 'center' },
    configure: {
      alignSelf: 'center',
      marginTop: 12,
      paddingHorizontal: 16,
      paddingVertical: 8,
      borderRadius: 20,
      backgroundColor: theme.buttonPrimaryDefaultColor,
    },
    configureText: { fontSize: 15, fontWeight: '500' },
  })
