/*
 * Draws the toolbar of the design sheet and the row of choices that belongs to the open tool.
 * Which tool is open is local state; the choices themselves live in the store. Each row reads them
 * through the state hook and passes that state on to the actions hook, so a press changes the
 * store and the row renders again with the new selection.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import {
  ScrollView,
  type StyleProp,
  Text,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native'
import { SvgXml } from 'react-native-svg'
import { ALWAYS_FROM_LEFT } from '#/foundations/layout/sides'
import { useGlintcardActions, useGlintcardState } from '#/glintcards/glintcardHooks'
import { GlintcardModalStyles as styles, VARIANT_PITCH } from '#/glintcards/modal/styles'
import { getThemePropertyWithDarkMode } from '#/glintcards/themes/darkMode'
import { GlintcardAspectRatio, GlintcardFont } from '#/store/settings/glintcardEnums'
import { AppearanceIcon, FullScreenIcon, ImageIcon, MoonIcon, SunIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { DARK_THEME } from '#/ui/themes/themes'

/**
 * ThemeVariant is 0 and so falsy: compare an id with ===, never test it for truth.
 */
enum GlintcardModalSubmenu {
  ThemeVariant = 0,
  Font = 1,
  Ratio = 2,
}

const SCROLL_DELAY_MS = 20

/**
 * The order here is the order in the toolbar. The rows can be named before they are defined
 * because function declarations are hoisted; as const arrow functions they would throw when the
 * module loads.
 */
const SUBMENUS = [
  { id: GlintcardModalSubmenu.ThemeVariant, label: 'Colors', icon: ImageIcon, Row: VariantRow },
  { id: GlintcardModalSubmenu.Font, label: 'Font', icon: AppearanceIcon, Row: FontRow },
  { id: GlintcardModalSubmenu.Ratio, label: 'Shape', icon: FullScreenIcon, Row: RatioRow },
]

/** The toolbar, and above it the choices of the tool that is open. */
export function DesignOptions() {
  // Undefined means that no tool is open. Pressing the open tool again returns to that.
  const [openId, setOpenId] = useState<GlintcardModalSubmenu>()
  // The whole entry, not its id, so the check below holds for id 0 as well.
  const open = SUBMENUS.find(({ id }) => id === openId)
  return (
    <View style={styles.options}>
      <View style={styles.row}>{open ? <open.Row /> : null}</View>
      <View style={[styles.row, styles.toolbar]}>
        {SUBMENUS.map(({ id, label, icon }) => (
          <TouchableOpacity
            key={id}
            role="button"
            aria-label={label}
            aria-expanded={id === openId}
            style={styles.tool}
            onPress={() => setOpenId(id === openId ? undefined : id)}
          >
            <SvgIcon
              svg={icon}
              color={id === openId ? DARK_THEME.iconInteractive : DARK_THEME.iconSecondary}
            />
            <MenuSelectedIndicator active={id === openId} />
          </TouchableOpacity>
        ))}
      </View>
    </View>
  )
}

/**
 * The dark mode switch and the swatches of the current theme. If the stored theme is unknown, the
 * theme is undefined while the variants come from the first one, so the switch is disabled and the
 * swatches still show.
 */
function VariantRow() {
  const state = useGlintcardState()
  const { isDarkMode, currentThemeVariants: variants, currentThemeVariantIndex: selected } = state
  const {
    currentGlintcardTheme: theme,
    selectVariant,
    setDarkMode,
    setLightMode,
  } = useGlintcardActions(state)
  const list = useRef<ScrollView>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another theme has another list
  useEffect(() => {
    // The one before stays in view, to go back to.
    const x = Math.max(0, selected - 1) * VARIANT_PITCH
    // The list is keyed by theme, so it may have been mounted just now, and the scroll waits a
    // moment. With the variant at index 3 selected it goes to two pitches; 0 and -1 both give the
    // start.
    const timer = setTimeout(() => list.current?.scrollTo({ x }), SCROLL_DELAY_MS)
    // A newer selection, another theme or a closed row cancels the pending scroll.
    return () => clearTimeout(timer)
  }, [selected, theme])

  return (
    <>
      <TouchableOpacity
        role="button"
        aria-label={isDarkMode ? 'Light mode' : 'Dark mode'}
        disabled={!theme?.hasDarkMode}
        style={styles.tool}
        onPress={isDarkMode ? setLightMode : setDarkMode}
      >
        <View style={!theme?.hasDarkMode && styles.inert}>
          <SvgIcon svg={isDarkMode ? SunIcon : MoonIcon} color={DARK_THEME.iconPrimary} />
        </View>
      </TouchableOpacity>
      <ScrollView
        key={theme?.id}
        ref={list}
        horizontal
        showsHorizontalScrollIndicator={false}
        style={[styles.variants, ALWAYS_FROM_LEFT, { maxWidth: variants.length * VARIANT_PITCH }]}
        contentContainerStyle={styles.variantsContent}
      >
        {variants.map((variant, index) => {
          // A function that returns SVG text, or nothing; the plain colour fills the swatch only
          // when there is none.
          const preview = getThemePropertyWithDarkMode(variant, 'previewImageUrl', isDarkMode)
          const backgroundColor = getThemePropertyWithDarkMode(variant, 'previewColor', isDarkMode)
          return (
            <MenuItem
              key={variant.id}
              label={variant.id.replaceAll('-', ' ')}
              isSelected={index === selected}
              onPress={() => selectVariant(variant.id)}
            >
              <View style={[styles.swatch, !preview && { backgroundColor }]}>
                {preview ? <SvgXml xml={preview()} width="100%" height="100%" /> : null}
              </View>
            </MenuItem>
          )
        })}
      </ScrollView>
    </>
  )
}

function FontRow() {
  const state = useGlintcardState()
  const { setSerif, setSansSerif } = useGlintcardActions(state)
  // The face is only for the sample letters. Label and onPress travel on to MenuItem through the
  // rest, and font serves as key and for the comparison with the stored choice.
  return [
    {
      font: GlintcardFont.Serif,
      label: 'Serif',
      face: 'SourceSerif4Roman-DisplayRegular',
      onPress: setSerif,
    },
    {
      font: GlintcardFont.SansSerif,
      label: 'Sans serif',
      face: 'PublicSansRoman-Regular',
      onPress: setSansSerif,
    },
  ].map(({ font, face, ...item }) => (
    <MenuItem key={font} {...item} isSelected={font === state.currentFont}>
      <Text allowFontScaling={false} style={[styles.fontSample, { fontFamily: face }]}>
        Aa
      </Text>
    </MenuItem>
  ))
}

function RatioRow() {
  const state = useGlintcardState()
  const { updateRatio } = useGlintcardActions(state)
  // Width and height are those of the small outline on the button. They don't shape the picture,
  // which gets its proportions from the enum value.
  return [
    { ratio: GlintcardAspectRatio.Square, ratioWidth: 16, ratioHeight: 16 },
    { ratio: GlintcardAspectRatio.Portrait, ratioWidth: 14, ratioHeight: 18 },
    { ratio: GlintcardAspectRatio.Landscape, ratioWidth: 18, ratioHeight: 12 },
  ].map(({ ratio, ...outline }) => (
    <RatioButton
      key={ratio}
      {...outline}
      label={GlintcardAspectRatio[ratio]!}
      selected={ratio === state.aspectRatio}
      onPress={() => updateRatio(ratio)}
    />
  ))
}

interface MenuItemProps {
  label: string
  isSelected: boolean
  onPress: () => void
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/**
 * One choice of a row. A screen reader learns the selection from aria-checked, not from the look.
 * The caller's style comes last and so wins over the selected one.
 */
function MenuItem({ label, isSelected, onPress, style, children }: MenuItemProps) {
  return (
    <TouchableOpacity
      role="radio"
      aria-label={label}
      aria-checked={isSelected}
      hitSlop={7}
      style={[styles.menuItem, isSelected && styles.selected, style]}
      onPress={onPress}
    >
      {children}
    </TouchableOpacity>
  )
}

interface RatioButtonProps extends Pick<MenuItemProps, 'label' | 'onPress'> {
  selected: boolean
  ratioWidth: number
  ratioHeight: number
}

/**
 * The sizes are renamed so that they can go straight into the style object; label and onPress pass
 * through to MenuItem.
 */
function RatioButton({
  selected,
  ratioWidth: width,
  ratioHeight: height,
  ...item
}: RatioButtonProps) {
  const borderColor = selected ? '#FFFFFF' : DARK_THEME.secondaryText
  return (
    <MenuItem {...item} isSelected={selected}>
      <View style={[styles.outline, { width, height, borderColor }]} />
    </MenuItem>
  )
}

/**
 * The dot is hidden by opacity instead of being left out, so it keeps its place and the icon above
 * doesn't move when a tool opens.
 */
function MenuSelectedIndicator({ active }: { active: boolean }) {
  return <View style={[styles.dot, { opacity: active ? 1 : 0 }]} />
}
