/*
 * Draws a settings row with minus and plus buttons that step through a list of sizes. It keeps no
 * state: a press works out the next size from currentSize and keys and hands it to onChange, and
 * the row changes once its owner passes a new currentSize and displayValue.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { getNextTshirtSizeFromKeys } from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'
import { MinusIcon } from '#/settings/settingsIcons'
import { AddIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SettingsButtonBase } from '#/ui/settings-rows/SettingsButtonBase'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface ReadingSettingSizePickerProps {
  /**
   * The order matters, since a step moves along this list and takes no account of what a size
   * stands for.
   */
  keys: readonly TshirtSize[]
  settingName: string
  /**
   * Shown as given, so units and names are up to the caller.
   */
  displayValue: string
  currentSize: TshirtSize
  /** Also called at either end, where the size stays. */
  onChange: (size: TshirtSize) => void
  icon: Drawing
  /** "+" goes to the key before. */
  reverse?: boolean
}

export function ReadingSettingSizePicker({
  keys,
  settingName,
  displayValue,
  currentSize,
  onChange,
  icon,
  reverse = false,
}: ReadingSettingSizePickerProps) {
  const theme = useTheme()
  // The step is -1 for minus and 1 for plus; reverse flips the sign, so plus then sends -1. The
  // label joins verb and name, as in 'Increase font size', because the button itself holds only an
  // icon.
  const stepButton = (verb: string, sign: Drawing, step: number) => (
    <TouchableOpacity
      role="button"
      aria-label={`${verb} ${settingName.toLowerCase()}`}
      style={[styles.button, { backgroundColor: theme.uAlpha300 }]}
      onPress={() =>
        onChange(
          getNextTshirtSizeFromKeys({ keys, currentSize, direction: reverse ? -step : step }),
        )
      }
    >
      <SvgIcon svg={sign} width={20} height={20} color={theme.iconPrimary} />
    </TouchableOpacity>
  )
  return (
    <SettingsButtonBase title={settingName} icon={icon} size="medium" containerStyle={styles.row}>
      <SheetThemedText secondary size={17} aria-live="polite">
        {displayValue}
      </SheetThemedText>
      <View style={styles.buttons}>
        {stepButton('Decrease', MinusIcon, -1)}
        {stepButton('Increase', AddIcon, 1)}
      </View>
    </SettingsButtonBase>
  )
}

/**
 * The hidden overflow lets the rounded corners of buttons clip the two square ones inside.
 */
const styles = StyleSheet.create({
  row: { paddingRight: 8 },
  buttons: { flexDirection: 'row', gap: 1, marginLeft: 12, borderRadius: 8, overflow: 'hidden' },
  button: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
})
