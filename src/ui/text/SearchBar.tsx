/*
 * Draws a search field whose text belongs to the caller: typing and both buttons go through
 * setSearchQuery, and the new searchQuery decides whether the buttons show. Clearing empties the
 * text and leaves the focus alone, while cancelling also puts the keyboard away and reports a
 * blur.
 */
import type { Ref } from 'react'
import { Keyboard, StyleSheet, TextInput, TouchableOpacity, View } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { IconButton } from '#/ui/IconButton'
import { ClearIcon, SearchIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

interface SearchBarProps {
  searchQuery: string
  setSearchQuery: (query: string) => void
  placeHolder?: string
  /**
   * Allows the cancel button; it still shows only while there is a text.
   */
  showCancel?: boolean
  autoFocus?: boolean
  onSubmit?: () => void
  onFocus?: () => void
  /**
   * Runs when the field loses the focus, and on cancel even if the focus was gone before.
   */
  onBlur?: () => void
  /**
   * Leads to the text field itself, so a caller can focus it.
   */
  ref?: Ref<TextInput>
}

/**
 * The haptic is started and not waited for, so it doesn't delay what follows.
 */
const tap = () => void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)

/** A search field. Its buttons are there while it holds a text. */
export function SearchBar({
  searchQuery,
  setSearchQuery,
  placeHolder = 'Search',
  showCancel = true,
  autoFocus = false,
  onSubmit,
  onFocus,
  onBlur,
  ref,
}: SearchBarProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  // The text counts, not the focus: an empty field with the cursor in it has no buttons, and a
  // single space brings them up.
  const isActive = searchQuery !== ''

  const clear = () => {
    tap()
    setSearchQuery('')
  }
  // The keyboard goes first, then clear gives the tap and empties the text, and the caller hears
  // of the blur last, after it was asked to empty the query.
  const cancel = () => {
    Keyboard.dismiss()
    clear()
    onBlur?.()
  }

  // The field gives up 20% of the bar exactly when the cancel button appears, whose own width is
  // 20%. Both depend on the same condition and have to change together.
  return (
    <View style={styles.bar}>
      <View style={[styles.field, { width: isActive && showCancel ? '80%' : '100%' }]}>
        <SvgIcon svg={SearchIcon} color={theme.iconSecondary} width={20} height={20} />
        <TextInput
          ref={ref}
          style={styles.input}
          value={searchQuery}
          onChangeText={setSearchQuery}
          placeholder={placeHolder}
          placeholderTextColor={theme.textPlaceholder}
          maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
          autoFocus={autoFocus}
          autoCapitalize="none"
          onSubmitEditing={onSubmit}
          onFocus={() => {
            // The tap comes with the focus, however the field got it.
            tap()
            onFocus?.()
          }}
          onBlur={() => onBlur?.()}
        />
        {isActive ? (
          <IconButton
            {...HEADER_BUTTON_TOUCH}
            secondary
            style={styles.clear}
            onPress={clear}
            aria-label="Clear"
          >
            <SvgIcon svg={ClearIcon} color={theme.iconTertiary} width={20} height={20} />
          </IconButton>
        ) : null}
      </View>
      {isActive && showCancel ? (
        <TouchableOpacity role="button" style={styles.cancel} onPress={cancel}>
          <ThemedText style={styles.cancelText}>Cancel</ThemedText>
        </TouchableOpacity>
      ) : null}
    </View>
  )
}

/**
 * The clear button is as high as the field, 36, and as wide as its icon, 20. Its paddings are set
 * to 0 because any would take room from the icon.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    bar: {
      width: '100%',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-evenly',
    },
    field: {
      height: 36,
      borderRadius: 9,
      paddingLeft: 9,
      flexDirection: 'row',
      alignItems: 'center',
      backgroundColor: theme.uAlpha200,
    },
    input: {
      ...interfaceFont,
      flex: 1,
      // A browser gives a field a width of its own, below which it would push the rest aside.
      minWidth: 0,
      height: '100%',
      marginLeft: 10,
      paddingVertical: 2,
      color: theme.text,
      fontSize: 17,
    },
    clear: { height: 36, width: 20, marginRight: 8, paddingVertical: 0, paddingHorizontal: 0 },
    cancel: { height: 36, width: '20%', alignItems: 'center', justifyContent: 'center' },
    cancelText: { color: theme.textInteractive, fontSize: 17 },
  })
