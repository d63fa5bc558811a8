/*
 * Offers a search bar over the open document and moves through the matches. The sheet chooses
 * between a search in the PDF and one in the page; both supply the same Search object to one
 * shared bar. The bar alternates between typing and results: a search starts shortly after typing
 * ends, not at each letter. For the page, the count and progress come back as events from the
 * content frame, and each change of the count or the chosen index brings that match into view.
 */
import { useEffect, useState } from 'react'
import { Keyboard, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useLiveValueRef } from '#/foundations/hooks'
import { DisplayTheme, SubMenu } from '#/foundations/screenEnums'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { getCounterText, getOccurrenceAfter, type Search } from '#/reading/panels/find/occurrences'
import { type ShownPdf, useShownPdf } from '#/reading/pdf/shownPdf'
import { useFindInPdf } from '#/reading/pdf/useFindInPdf'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { IconButton } from '#/ui/IconButton'
import { ChevronDownIcon, ChevronUpIcon, ClearIcon, SearchIcon } from '#/ui/icons/icons'
import { Spinner } from '#/ui/progress/Spinner'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetActionButton } from '#/ui/sheet/BottomSheetActionButton'
import { keepFieldFocus, shouldBlurOnSubmit } from '#/ui/text/keepFieldFocus'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

/** How far below the top of the page a match is brought; the player stands over a transcript. */
const SCROLL_OFFSET = 300
/**
 * Chosen by `isYoutubeVideo` and handed to the page with each new query.
 */
const SCROLL_OFFSET_OF_VIDEOS = 50
/** The page has its new size by then. */
const LAYOUT_DELAY_MS = 50
/**
 * The listeners build up state from single events, so a missed one would leave it wrong: without
 * "finished", for instance, the spinner would go on turning.
 */
const TOLD_ONCE = { evenWhenInactive: true }

const close = () => void setMobileSubmenuOpen(SubMenu.Search, false)

/** Finds words in the open document, which stays in reach behind the bar. */
export function SearchInDocSheet({ isYoutubeVideo }: { isYoutubeVideo: boolean }) {
  const theme = useTheme()
  const pdf = useShownPdf()
  // Held here rather than in the bar because the height of the sheet depends on it: 45 while
  // typing, 56 with the results.
  const [isTyping, setIsTyping] = useState(true)
  return (
    <BottomSheet
      isOpen={useMobileSubmenuOpen(SubMenu.Search)}
      onClose={close}
      openHeight={isTyping ? 45 : 56}
      followsOpenHeight
      label="Find in document"
      allowDocumentScrolling
      disablePanHandlers
      showGrabber={false}
      shadow
      style={theme.type === DisplayTheme.Dark && { backgroundColor: theme.backgroundPrimary }}
    >
      {pdf ? (
        <FindInPdf isTyping={isTyping} setIsTyping={setIsTyping} pdf={pdf} />
      ) : (
        <FindInPage
          isTyping={isTyping}
          setIsTyping={setIsTyping}
          scrollOffset={isYoutubeVideo ? SCROLL_OFFSET_OF_VIDEOS : SCROLL_OFFSET}
        />
      )}
    </BottomSheet>
  )
}

interface FindBarProps {
  isTyping: boolean
  setIsTyping: (isTyping: boolean) => void
}

/**
 * A component of its own, so that the PDF hook runs only while there is a PDF; a hook cannot be
 * called conditionally within the sheet.
 */
const FindInPdf = ({ pdf, ...bar }: FindBarProps & { pdf: ShownPdf }) => (
  <FindBar {...bar} search={useFindInPdf(pdf.gate)} />
)

function FindInPage({ scrollOffset, ...bar }: FindBarProps & { scrollOffset: number }) {
  const [isSearching, setIsSearching] = useState(false)
  // Starts as exhaustive with no matches, the same state that each new search returns to.
  const [{ count, isExhaustive }, setFound] = useState({ count: 0, isExhaustive: true })
  const [index, setIndex] = useState(0)
  // An effect that does nothing but clean up: the page's search is reset when this component goes,
  // be it that the bar is unmounted or that a PDF takes its place.
  useEffect(() => () => void contentFrame.findInDocumentReset(), [])
  useContentFrameEventListener('find-in-document-started', () => setIsSearching(true), TOLD_ONCE)
  useContentFrameEventListener('find-in-document-finished', () => setIsSearching(false), TOLD_ONCE)
  useContentFrameEventListener('find-in-document-occurrence-count-updated', setFound, TOLD_ONCE)
  // Matches found later can lie before the chosen one. Moving the index along keeps the same match
  // chosen: with index 4, three insertions at 2 give 7, while index 1 stays as it is.
  useContentFrameEventListener(
    'find-in-document-occurrences-inserted',
    (inserted) =>
      setIndex((current) => (current >= inserted.at ? current + inserted.count : current)),
    TOLD_ONCE,
  )

  const showOccurrence = () => {
    // Guards the first render and each fresh search, when index 0 points to no match yet.
    if (count > 0) {
      void contentFrame.findInDocumentGoToOccurrence(index)
    }
  }
  // The one place that reacts to a new index or count, so neither stepping nor counting needs to
  // scroll by itself.
  useEffect(showOccurrence, [index, count])
  const { width, height } = useWindowDimensions()
  // The timer below fires later than the render that set it; the ref lets it use the index and
  // count of that moment.
  const latestShowOccurrence = useLiveValueRef(showOccurrence)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is laid out anew for each size
  useEffect(() => {
    // Brings the match back into view after a rotation or resize. It also runs once after
    // mounting, which does nothing as long as there are no matches.
    const timer = setTimeout(() => latestShowOccurrence.current(), LAYOUT_DELAY_MS)
    return () => clearTimeout(timer)
  }, [width, height])

  const search: Search = {
    count,
    index,
    isExhaustive,
    isSearching,
    start(query) {
      // Index and count are both cleared before the page is asked. Otherwise a new search with the
      // same count and index would leave the effect above with unchanged dependencies, and its
      // first match would not be shown.
      setIndex(0)
      setFound({ count: 0, isExhaustive: true })
      void contentFrame.findInDocumentInit(query, scrollOffset)
    },
    // Only sets the index; the effect on it does the scrolling.
    step: (step) => setIndex(getOccurrenceAfter(index, step, count)),
  }
  return <FindBar {...bar} search={search} />
}

function FindBar({ isTyping, setIsTyping, search }: FindBarProps & { search: Search }) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const [query, setQuery] = useState('')

  // The flag lives in the sheet and may be false from an earlier use, so each newly mounted bar
  // sets it back to typing.
  useEffect(() => setIsTyping(true), [setIsTyping])
  useEffect(() => {
    // Putting the keyboard away leaves the field its focus, pressing its search key does not.
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', () => setIsTyping(true)),
      Keyboard.addListener('keyboardDidHide', () => setIsTyping(false)),
    ]
    // Without the removal, the listeners of a bar that is gone would go on changing the sheet's
    // state.
    return () => {
      for (const subscription of subscriptions) {
        subscription.remove()
      }
    }
  }, [setIsTyping])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the search begins once the typing has ended
  useEffect(() => {
    // Submitting, losing focus and the keyboard's hiding can all report the end of typing. The
    // effect depends on the flag alone, so together they start one search.
    if (isTyping) {
      return
    }
    // Typing again within the delay clears the timer, and the search for the unfinished query does
    // not start.
    const timer = setTimeout(() => search.start(query), LAYOUT_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isTyping])

  // While typing, the bar shows a button that empties the field, or closes the sheet if the field
  // is empty already. Afterwards it shows "Done", the counter and, if there are matches, the two
  // arrows. The counter stays blank while a search is running without a match, so that no result
  // is announced too early.
  return (
    <View {...keepFieldFocus} style={styles.bar}>
      {isTyping ? null : (
        <BottomSheetActionButton text="Done" onPress={close} style={styles.done} />
      )}
      <View style={styles.field}>
        <SvgIcon svg={SearchIcon} color={theme.iconTertiary} width={16} height={16} />
        <SheetThemedTextInput
          autoFocus
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="search"
          placeholder="Find on page..."
          value={query}
          onChangeText={(text) => {
            setQuery(text)
            // Editing counts as typing even if no keyboard or focus event comes with it. This
            // hides the counter, which belongs to the previous query.
            setIsTyping(true)
          }}
          blurOnSubmit={shouldBlurOnSubmit()}
          onSubmitEditing={() => setIsTyping(false)}
          onFocus={() => setIsTyping(true)}
          onBlur={() => setIsTyping(false)}
          style={styles.input}
        />
        {search.isSearching ? <Spinner size={16} /> : null}
        {isTyping ? (
          <IconButton
            secondary
            aria-label="Clear"
            style={styles.clear}
            onPress={() => (query ? setQuery('') : close())}
          >
            <SvgIcon svg={ClearIcon} color={theme.iconTertiary} width={20} height={20} />
          </IconButton>
        ) : (
          <SheetThemedText tertiary size={17} role="status">
            {search.isSearching && search.count === 0 ? '' : getCounterText(search)}
          </SheetThemedText>
        )}
      </View>
      {!isTyping && search.count > 0
        ? STEPS.map(({ label, icon, step }) => (
            <IconButton
              key={label}
              aria-label={label}
              style={styles.step}
              onPress={() => search.step(step)}
            >
              <SvgIcon svg={icon} color={theme.iconSecondary} />
            </IconButton>
          ))
        : null}
    </View>
  )
}

/**
 * Declared below the bar that uses it, which works because it is read when rendering, after the
 * module has loaded. The steps are the offsets handed to `search.step`.
 */
const STEPS = [
  { label: 'Previous', icon: ChevronUpIcon, step: -1 },
  { label: 'Next', icon: ChevronDownIcon, step: 1 },
] as const

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    bar: { width: '100%', height: 45, flexDirection: 'row', alignItems: 'center', paddingRight: 8 },
    done: { lineHeight: 20 },
    field: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      height: 36,
      marginLeft: 8,
      paddingHorizontal: 10,
      borderRadius: 9,
      backgroundColor: theme.uAlpha200,
    },
    input: {
      flex: 1,
      minWidth: 0,
      padding: 0,
      marginHorizontal: 8,
      fontSize: 17,
      backgroundColor: 'transparent',
    },
    clear: { paddingVertical: 8, paddingHorizontal: 0 },
    step: { paddingHorizontal: 8, paddingVertical: 10 },
  })
