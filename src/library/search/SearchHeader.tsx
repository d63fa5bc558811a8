/*
 * Draws the search field with its Cancel button, the line that sums up the result, the loading bar
 * and a notice about incomplete results. Text and result live in the search object, and the focus
 * in the parent, which gets told of each focus and blur. So the header only reports what happens,
 * and the screen decides what to show below.
 */
import type { RefObject } from 'react'
import { Keyboard, StyleSheet, type TextInput, TouchableOpacity, View } from 'react-native'
import type { DocumentSearch } from '#/library/search/useDocumentSearch'
import { LoadingBar } from '#/ui/progress/LoadingBar'
import { SearchBar } from '#/ui/text/SearchBar'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface SearchHeaderProps {
  search: DocumentSearch
  /**
   * Owned by the screen, which focuses the field through it when the tab is pressed.
   */
  fieldRef: RefObject<TextInput | null>
  /**
   * Kept by the screen, as the choice of its body depends on it too.
   */
  isFieldFocused: boolean
  onFieldFocusChanged: (isFocused: boolean) => void
}

export function SearchHeader({
  search: {
    searchQuery,
    setSearchQuery,
    searchAgain,
    executedSearchQuery,
    searchResult,
    isLoadingSearchResults,
    contentIndexingMessage,
  },
  fieldRef,
  isFieldFocused,
  onFieldFocusChanged,
}: SearchHeaderProps) {
  const styles = useStyleWithTheme(makeStyles)
  // Both steps are needed to get back to the home page: it shows only with an empty text and a
  // field without focus. Dismissing the keyboard blurs the field, which reports the change through
  // onBlur.
  const cancel = () => {
    setSearchQuery('')
    Keyboard.dismiss()
  }
  // The line of results names the executed text: while "owls" is being searched, it still says
  // what was found for "owl". Its number is the total, which can be higher than the number of rows
  // loaded so far. Submitting calls searchAgain, as the text itself hasn't changed by then.
  return (
    <>
      <View style={styles.header}>
        <View style={styles.row}>
          <View style={styles.field}>
            <SearchBar
              ref={fieldRef}
              searchQuery={searchQuery}
              setSearchQuery={setSearchQuery}
              placeHolder="Search your Library"
              showCancel={false}
              onSubmit={searchAgain}
              onFocus={() => onFieldFocusChanged(true)}
              onBlur={() => onFieldFocusChanged(false)}
            />
          </View>
          {isFieldFocused ? (
            <TouchableOpacity role="button" onPress={cancel}>
              <ThemedText size={17} style={styles.cancel}>
                Cancel
              </ThemedText>
            </TouchableOpacity>
          ) : null}
        </View>
        {searchResult && searchResult.rows.length > 0 ? (
          <ThemedText secondary size={13} numberOfLines={1} style={styles.resultsLine}>
            {searchResult.totalCount} Results for "{executedSearchQuery}"
          </ThemedText>
        ) : null}
        <LoadingBar loading={isLoadingSearchResults} />
      </View>
      {contentIndexingMessage ? (
        <View role="status" style={styles.message}>
          <ThemedText size={13}>{contentIndexingMessage}</ThemedText>
        </View>
      ) : null}
    </>
  )
}

/**
 * The row has a fixed height and the field takes the width that is left, so Cancel can come and go
 * without moving what is below.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    header: { borderBottomWidth: 1, borderBottomColor: theme.borderSecondaryAlpha },
    row: {
      height: 50,
      paddingHorizontal: 16,
      gap: 12,
      flexDirection: 'row',
      alignItems: 'center',
    },
    field: { flex: 1 },
    cancel: { color: theme.textInteractive },
    resultsLine: { paddingHorizontal: 16, paddingBottom: 8 },
    message: {
      paddingHorizontal: 16,
      paddingVertical: 8,
      backgroundColor: theme.uAlphaBlue200,
    },
  })
