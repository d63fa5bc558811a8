/*
 * Lays out a screen with a header, a search field that scrolls along with the list, and rows drawn
 * by the caller. The search is controlled from outside: the caller holds the text, narrows the
 * items and passes both back in. Scrolling feeds two consumers, the hook that keeps rows steady
 * and a shared value that the header follows. Extra children come after the list and so are drawn
 * on top of it.
 */
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { type ReactNode, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNewScrollValue } from '#/lists/ListScrollValueContext'
import { useNavigationBarColors } from '#/lists/tabs/useNavigationBarColors'
import { PageHeader, type PageHeaderProps } from '#/ui/header/PageHeader'
import { ListCell } from '#/ui/list/ListCell'
import { useKeptPlace } from '#/ui/list/useKeptPlace'
import { useOwnTouches } from '#/ui/list/useOwnTouches'
import { useSteadyRows } from '#/ui/list/useSteadyRows'
import { keepFieldFocus } from '#/ui/text/keepFieldFocus'
import { SearchBar } from '#/ui/text/SearchBar'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/**
 * Items need a string id because the list uses it as the row key. It must be unique within `items`
 * and stay the same while the search narrows them, or rows would be mistaken for one another.
 */
interface SearchableListScreenProps<Item extends { id: string }>
  extends Pick<PageHeaderProps, 'canGoBack' | 'previousViewName' | 'leftButton'>,
    Pick<FlashListProps<Item>, 'renderItem'> {
  title: string
  headerButtons: ReactNode
  placeholder: string
  showCancel?: boolean
  /** There is something to search. */
  isSearchable?: boolean
  /**
   * The screen neither stores nor applies this text. It goes to the search bar as it is, so a
   * caller that ignores onSearchTextChanged would have a field that doesn't change.
   */
  searchText: string
  onSearchTextChanged: (text: string) => void
  /** What the search text leaves. */
  items: Item[]
  /** Lies over the list. */
  children?: ReactNode
}

/** A list of things to manage, with a field that narrows it. */
export function SearchableListScreen<Item extends { id: string }>({
  title,
  headerButtons,
  placeholder,
  showCancel = false,
  isSearchable = true,
  searchText,
  onSearchTextChanged,
  items,
  renderItem,
  children,
  ...header
}: SearchableListScreenProps<Item>) {
  const styles = useStyleWithTheme(makeStyles)
  const { settingsBackground } = useTheme()
  const scrollValue = useNewScrollValue()
  const { maintainVisibleContentPosition, onScroll } = useSteadyRows()
  // The caller's renderItem reaches the list through this hook's result, which is spread into
  // FlashList below. Passing renderItem there directly as well could override the hook's one.
  const ownTouches = useOwnTouches({ renderItem })
  // Shared with useKeptPlace, which gets at the mounted list through it. The ref is null until
  // FlashList has mounted.
  const list = useRef<FlashListRef<Item>>(null)
  useKeptPlace(list)
  useNavigationBarColors()
  return (
    <QVSafeAreaView style={styles.screen} {...keepFieldFocus}>
      <PageHeader
        {...header}
        title={title}
        alwaysShowHeaderTitle
        backgroundColor={settingsBackground}
        listScrollValue={scrollValue}
      >
        {headerButtons}
      </PageHeader>
      <FlashList
        ref={list}
        data={items}
        keyExtractor={({ id }) => id}
        {...ownTouches}
        CellRendererComponent={ListCell}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={10}
        maintainVisibleContentPosition={maintainVisibleContentPosition}
        onScroll={(event) => {
          // FlashList takes one onScroll, so both consumers are served here. Dropping this call
          // would leave useSteadyRows without scroll events, and dropping the next would leave the
          // header without the offset.
          onScroll(event)
          scrollValue.setValue(event.nativeEvent.contentOffset.y)
        }}
        contentContainerStyle={styles.content}
        ListHeaderComponent={
          isSearchable ? (
            <View style={styles.search}>
              <SearchBar
                searchQuery={searchText}
                setSearchQuery={onSearchTextChanged}
                placeHolder={placeholder}
                showCancel={showCancel}
              />
            </View>
          ) : null
        }
      />
      {children}
    </QVSafeAreaView>
  )
}

/**
 * The horizontal padding applies to the search field as well, since it is the list's header and
 * scrolls inside the content. The bottom padding lets the last row be scrolled up from the
 * screen's lower edge.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: theme.settingsBackground },
    content: { paddingHorizontal: 16, paddingBottom: 100 },
    search: { paddingVertical: 16 },
  })
