/*
 * Holds the looks of the designer's sheet, its carousel pages, its options and its share menu.
 * Colours are fixed or come from the dark theme, in keeping with a sheet that is dark in both app
 * themes.
 */
import { StyleSheet } from 'react-native'
import { DARK_THEME } from '#/ui/themes/themes'

const BLACK = '#000000'
const ITEM_SIZE = 40
/**
 * The distance from one variant to the next. An item of 40 gets a margin of (55 - 40) / 2 = 7.5 at
 * both sides, so a change here moves the items without resizing them.
 */
export const VARIANT_PITCH = 55

/**
 * `as const` keeps the literal types; as plain strings the values wouldn't fit the style types
 * after spreading.
 */
const centered = { alignItems: 'center', justifyContent: 'center' } as const

/**
 * `layer` names no edges, so the centring of `page` places the spinner and the frame over the
 * middle of the picture. `hiddenPage` is transparent rather than taken out of the layout, so its
 * web view keeps a size to draw in.
 */
export const GlintcardModalStyles = StyleSheet.create({
  topRow: { backgroundColor: BLACK, borderTopLeftRadius: 12, borderTopRightRadius: 12 },
  title: { fontWeight: '500' },
  ground: { width: '100%', backgroundColor: BLACK },
  body: { justifyContent: 'space-between' },
  themeName: { textAlign: 'center', paddingVertical: 16 },

  page: { flex: 1, ...centered },
  hiddenPage: { ...StyleSheet.absoluteFill, opacity: 0, pointerEvents: 'none' },
  fill: { flex: 1 },
  layer: { position: 'absolute' },
  frame: { pointerEvents: 'none', borderWidth: 1, borderColor: DARK_THEME.borderSecondaryAlpha },
  failure: { textAlign: 'center', paddingHorizontal: 32 },

  options: { height: 150, minHeight: 120, flexShrink: 1, justifyContent: 'flex-end' },
  row: { height: 60, flexDirection: 'row', ...centered },
  toolbar: { justifyContent: 'space-evenly' },
  tool: { width: 60, height: 60, gap: 4, ...centered },
  dot: { width: 4, height: 4, borderRadius: 2, backgroundColor: DARK_THEME.iconInteractive },
  inert: { opacity: 0.2 },
  variants: { alignSelf: 'stretch' },
  variantsContent: { alignItems: 'center' },
  menuItem: {
    width: ITEM_SIZE,
    height: ITEM_SIZE,
    marginHorizontal: (VARIANT_PITCH - ITEM_SIZE) / 2,
    borderRadius: 4,
    borderWidth: 2,
    borderColor: DARK_THEME.borderSecondary,
    ...centered,
  },
  selected: { borderColor: DARK_THEME.iconInteractive },
  swatch: { width: 32, height: 32, borderRadius: 2, overflow: 'hidden' },
  fontSample: { color: '#FFFFFF', fontSize: 24 },
  outline: { borderWidth: 1.5, borderRadius: 2 },

  shareMenu: {
    position: 'absolute',
    top: 4,
    right: 12,
    width: 200,
    borderRadius: 12,
    backgroundColor: DARK_THEME.backgroundElevated,
    boxShadow: '0 4px 16px rgba(0, 0, 0, 0.5)',
  },
  shareItem: {
    height: 48,
    paddingHorizontal: 16,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
})
