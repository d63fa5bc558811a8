/*
 * Builds each theme by spreading flat records over one another, where the later one wins: shadows,
 * palette, translucent tones, then colours by role. The dark theme starts from the finished light
 * one, and the Harrowin themes start from light and dark with some entries replaced. Tables keyed
 * by DisplayTheme then offer them as regular and inverse themes, beside partial overlays for high
 * contrast. getThemeObject in theming.ts picks the table and the entry, and lays the overlay on
 * top. The records are built while the module loads, so each has to stand below those it spreads.
 */
import { DisplayTheme } from '#/foundations/screenEnums'
import { BASE_COLORS } from '#/ui/themes/palette'

/**
 * The themes: constant records that every screen and the reading page draw with. They are shared by
 * reference and never written to, and they stay plain JSON since the page gets a copy.
 */

export interface ThemeShadow {
  shadowColor: string
  /**
   * The one nested object in a shadow. Spreading a theme copies only references, so all the themes
   * hold the same shadows and the same offsets.
   */
  shadowOffset: { width: number; height: number }
  shadowOpacity: number
  shadowRadius: number
  /**
   * Android takes the depth of its shadow from this number, iOS from the offset, opacity and
   * radius above, so a change to one shadow concerns both.
   */
  elevation: number
}

/**
 * Four plain numbers in a row: the compiler won't notice two that are swapped. shadow(6, 0.2,
 * 5.62, 8) falls 6 straight down, since the width stays 0, with opacity 0.2, radius 5.62 and
 * elevation 8.
 */
const shadow = (
  height: number,
  shadowOpacity: number,
  shadowRadius: number,
  elevation: number,
): ThemeShadow => ({
  shadowColor: '#000000',
  shadowOffset: { width: 0, height },
  shadowOpacity,
  shadowRadius,
  elevation,
})

/**
 * All four numbers grow from one step to the next. The dark themes don't replace these, so a
 * change here shows in every theme.
 */
const SHADOWS = {
  shadow100: shadow(1, 0.15, 1, 1),
  shadow200: shadow(2, 0.17, 2.54, 3),
  shadow300: shadow(6, 0.2, 5.62, 8),
  shadow400: shadow(12, 0.23, 12.81, 16),
}

/**
 * One tint per family, with only the opacity rising: uAlpha grows by 0.03 a step, from 0.03 at 100
 * to 0.15 at 500. The ground shows through, so the same tone works on different backgrounds. Some
 * roles below refer to these, so a new uAlpha200 also changes iconFaint, borderTertiaryAlpha and
 * buttonSecondaryDefaultColor, besides the ground of the text fields.
 */
const LIGHT_ALPHAS = {
  uAlpha100: 'rgba(28, 52, 76, 0.03)',
  uAlpha200: 'rgba(28, 52, 76, 0.06)',
  uAlpha300: 'rgba(28, 52, 76, 0.09)',
  uAlpha400: 'rgba(28, 52, 76, 0.12)',
  uAlpha500: 'rgba(28, 52, 76, 0.15)',
  uAlphaRed200: 'rgba(219, 60, 47, 0.08)',
  uAlphaBlue200: 'rgba(55, 110, 242, 0.08)',
  uAlphaBlue300: 'rgba(55, 110, 242, 0.13)',
  uAlphaNeutral200: 'rgba(60, 76, 92, 0.06)',
}

/**
 * The type asks for every light key, so a forgotten one fails to compile; otherwise the light tone
 * would show through from the theme that the dark one is spread over. The dark tones are much
 * stronger under the same name: uAlpha200 is 0.28 here and 0.06 in light. uAlpha600 exists only
 * here.
 */
const DARK_ALPHAS: Record<keyof typeof LIGHT_ALPHAS | 'uAlpha600', string> = {
  uAlpha100: 'rgba(84, 102, 120, 0.2)',
  uAlpha200: 'rgba(84, 102, 120, 0.28)',
  uAlpha300: 'rgba(84, 102, 120, 0.36)',
  uAlpha400: 'rgba(84, 102, 120, 0.44)',
  uAlpha500: 'rgba(84, 102, 120, 0.53)',
  uAlpha600: 'rgba(84, 102, 120, 0.62)',
  uAlphaRed200: 'rgba(240, 104, 92, 0.16)',
  uAlphaBlue200: 'rgba(115, 157, 245, 0.14)',
  uAlphaBlue300: 'rgba(115, 157, 245, 0.22)',
  uAlphaNeutral200: 'rgba(163, 172, 183, 0.1)',
}

/**
 * The keys of this record are the list of roles: one that is added here becomes part of Theme and
 * has to get a dark value too. Not all of them are colours; there are also a blend mode, filters
 * and a transition, so a value must be a string but needn't be a colour. backgroundPrimary,
 * backgroundElevated and settingsBackground have to stay six-digit hex colours, or themes.test.ts
 * fails. Where two digits are appended to a palette colour they are its alpha: 20 is 32 of 255,
 * about 13%, which works only on a six-digit colour.
 */
const LIGHT_SEMANTIC_COLORS = {
  text: BASE_COLORS.neutral20,
  textInverse: BASE_COLORS.neutral100,
  secondaryText: BASE_COLORS.neutral45,
  textTertiary: BASE_COLORS.neutral60,
  textError: BASE_COLORS.red50,
  textPlaceholder: BASE_COLORS.neutral65,
  textDisabled: BASE_COLORS.neutral75,
  textInteractive: BASE_COLORS.blue50,
  toastText: BASE_COLORS.neutral95,
  toastButtonText: BASE_COLORS.neutral100,

  bgCanvas: BASE_COLORS.neutral95,
  bgInteractive: BASE_COLORS.blue50,
  backgroundPrimary: BASE_COLORS.neutral100,
  backgroundSecondary: BASE_COLORS.neutral97,
  backgroundTertiary: BASE_COLORS.neutral95,
  backgroundElevated: BASE_COLORS.neutral100,
  backgroundBackdrop: BASE_COLORS.black,
  settingsBackground: BASE_COLORS.neutral100,
  dailyReviewBackground: BASE_COLORS.neutral97,
  currentlyReadingBackground: BASE_COLORS.neutral100,
  toastBackground: BASE_COLORS.neutral10,
  tagBackgroundColor: BASE_COLORS.neutral90,
  listItemBackground: LIGHT_ALPHAS.uAlphaNeutral200,
  pdfDigestBackground: BASE_COLORS.neutral100,
  annotationBarPopoverDeleteButtonBackground: BASE_COLORS.red97,

  borderPrimary: BASE_COLORS.neutral80,
  borderSecondary: BASE_COLORS.neutral90,
  borderSecondaryAlpha: LIGHT_ALPHAS.uAlpha300,
  borderTertiaryAlpha: LIGHT_ALPHAS.uAlpha200,
  documentRowItemSeparator: BASE_COLORS.neutral95,

  buttonNeutralSubtleBackground: 'rgba(97, 108, 119, 0.14)',
  buttonNeutralSubtleIcon: BASE_COLORS.neutral45,
  buttonAccentSubtleBackground: 'rgba(55, 110, 242, 0.1)',
  buttonAccentSubtleColor: BASE_COLORS.blue50,
  buttonPrimaryDefaultColor: 'rgba(55, 110, 242, 0.12)',
  buttonPrimaryDefaultColorInverse: 'rgba(255, 255, 255, 0.16)',
  buttonSecondaryDefaultColor: LIGHT_ALPHAS.uAlpha200,
  switchButton: BASE_COLORS.neutral100,
  digestNavButton: BASE_COLORS.purple40,
  inboxTabBarSelection: LIGHT_ALPHAS.uAlpha400,
  activityIndicatorColor: BASE_COLORS.darkGrey,
  progressBarBackground: BASE_COLORS.indigo40,
  progressBarScrollBackground: BASE_COLORS.neutral65,

  iconDanger: BASE_COLORS.red50,
  iconFaint: LIGHT_ALPHAS.uAlpha200,
  iconPlaceholder: BASE_COLORS.neutral70,
  iconPrimary: BASE_COLORS.neutral20,
  iconSecondary: BASE_COLORS.neutral45,
  iconTertiary: BASE_COLORS.neutral60,
  iconInteractive: BASE_COLORS.blue50,
  iconDisabled: BASE_COLORS.neutral70,
  iconInverse: BASE_COLORS.neutral97,

  ombrelBackground: BASE_COLORS.neutral97,
  ombrelBackgroundOpaque: BASE_COLORS.neutral97,
  selection: 'rgba(55, 110, 242, 0.25)',
  ttsIndicator: 'rgba(55, 110, 242, 0.25)',
  teleprompt: BASE_COLORS.blue50,
  findInDocumentHighlight: 'rgba(55, 110, 242, 0.22)',
  findInDocumentHighlightActive: BASE_COLORS.yellow300,

  ttsMixBlendMode: 'normal',
  chunkLoadingSpinnerFilter: '',
  nextChunkArrowFilter:
    'brightness(0) saturate(100%) invert(42%) sepia(23%) saturate(261%) hue-rotate(169deg) brightness(91%) contrast(84%);',

  // What follows is for other clients of the same accounts: nothing of this app draws with it.
  // Highlights have their colours in `reading-page/styles/colours.css`, the notebook and the PDF view.
  textXP: BASE_COLORS.orange70,
  readingTitleText: BASE_COLORS.neutral05,
  highlightTextColor: 'black',
  infoMetadataTitle: BASE_COLORS.neutral45,
  infoMetadataValue: BASE_COLORS.neutral20,
  bgBlurred: '#FFFFFFE0',
  playbackControlsBg: BASE_COLORS.neutral100,
  infoCountBackground: BASE_COLORS.neutral95,
  ombrelHeaderBorder: BASE_COLORS.neutral90,
  inboxDropShadow: 'rgba(28, 52, 76, 0.12)',
  corvalenLogo: BASE_COLORS.black,
  ombrelOverlay: 'rgba(16, 22, 29, 0.4)',
  ombrelSettingsMenuGradientColor: `${BASE_COLORS.indigo40}20`,
  pageShadow: 'rgba(28, 52, 76, 0.18)',
  pageBorderBackground: BASE_COLORS.neutral90,
  pageScrollBackground: BASE_COLORS.neutral97,
  highlightColorTop: 'rgba(255, 223, 93, 0.45)',
  highlightColorBottom: 'rgba(250, 205, 60, 0.6)',
  ttsTransition: 'transform 0.3s, width 0.3s, top 0.3s',
}

/**
 * Takes the keys from the light record but widens the values to string, so that the dark one may
 * differ. A key can be left out of the dark record only by naming it in the Omit there; any other
 * gap is a compile error.
 */
type SemanticColors = Record<keyof typeof LIGHT_SEMANTIC_COLORS, string>

/** `iconDanger` and `ttsTransition` keep their light values. */
const DARK_SEMANTIC_COLORS: Omit<SemanticColors, 'iconDanger' | 'ttsTransition'> = {
  text: BASE_COLORS.neutral95,
  textInverse: BASE_COLORS.neutral20,
  secondaryText: BASE_COLORS.neutral65,
  textTertiary: BASE_COLORS.neutral50,
  textError: BASE_COLORS.red60,
  textPlaceholder: BASE_COLORS.neutral45,
  textDisabled: BASE_COLORS.neutral40,
  textInteractive: BASE_COLORS.blue70,
  toastText: BASE_COLORS.neutral20,
  toastButtonText: BASE_COLORS.blue50,

  bgCanvas: BASE_COLORS.neutral00,
  bgInteractive: BASE_COLORS.blue70,
  backgroundPrimary: BASE_COLORS.neutral05,
  backgroundSecondary: BASE_COLORS.neutral10,
  backgroundTertiary: BASE_COLORS.neutral15,
  backgroundElevated: BASE_COLORS.neutral10,
  backgroundBackdrop: BASE_COLORS.black,
  settingsBackground: BASE_COLORS.neutral00,
  dailyReviewBackground: BASE_COLORS.neutral05,
  currentlyReadingBackground: BASE_COLORS.neutral15,
  toastBackground: BASE_COLORS.neutral100,
  tagBackgroundColor: BASE_COLORS.neutral30,
  listItemBackground: DARK_ALPHAS.uAlphaNeutral200,
  pdfDigestBackground: BASE_COLORS.neutral10,
  annotationBarPopoverDeleteButtonBackground: BASE_COLORS.red20,

  borderPrimary: BASE_COLORS.neutral20,
  borderSecondary: BASE_COLORS.neutral15,
  borderSecondaryAlpha: DARK_ALPHAS.uAlpha300,
  borderTertiaryAlpha: DARK_ALPHAS.uAlpha200,
  documentRowItemSeparator: BASE_COLORS.neutral00,

  buttonNeutralSubtleBackground: 'rgba(163, 172, 183, 0.2)',
  buttonNeutralSubtleIcon: BASE_COLORS.neutral80,
  buttonAccentSubtleBackground: 'rgba(115, 157, 245, 0.18)',
  buttonAccentSubtleColor: BASE_COLORS.blue70,
  buttonPrimaryDefaultColor: 'rgba(115, 157, 245, 0.2)',
  buttonPrimaryDefaultColorInverse: 'rgba(55, 110, 242, 0.12)',
  buttonSecondaryDefaultColor: DARK_ALPHAS.uAlpha200,
  switchButton: BASE_COLORS.neutral100,
  digestNavButton: BASE_COLORS.purple60,
  inboxTabBarSelection: DARK_ALPHAS.uAlpha400,
  activityIndicatorColor: BASE_COLORS.white,
  progressBarBackground: BASE_COLORS.purple50,
  progressBarScrollBackground: BASE_COLORS.neutral50,

  iconFaint: BASE_COLORS.neutral30,
  iconPlaceholder: BASE_COLORS.neutral45,
  iconPrimary: BASE_COLORS.neutral95,
  iconSecondary: BASE_COLORS.neutral70,
  iconTertiary: BASE_COLORS.neutral45,
  iconInteractive: BASE_COLORS.blue70,
  iconDisabled: BASE_COLORS.neutral40,
  iconInverse: BASE_COLORS.neutral20,

  ombrelBackground: BASE_COLORS.neutral00,
  ombrelBackgroundOpaque: BASE_COLORS.neutral00,
  selection: 'rgba(115, 157, 245, 0.35)',
  ttsIndicator: 'rgba(115, 157, 245, 0.35)',
  teleprompt: BASE_COLORS.blue50,
  findInDocumentHighlight: 'rgba(115, 157, 245, 0.35)',
  findInDocumentHighlightActive: 'rgba(235, 195, 0, 0.6)',

  ttsMixBlendMode: 'normal',
  chunkLoadingSpinnerFilter: 'invert(1)',
  nextChunkArrowFilter:
    'brightness(0) saturate(100%) invert(68%) sepia(12%) saturate(300%) hue-rotate(171deg) brightness(91%) contrast(90%);',

  // Drawn with by nothing here, as above.
  textXP: BASE_COLORS.orange70,
  readingTitleText: BASE_COLORS.neutral20,
  highlightTextColor: 'white',
  infoMetadataTitle: BASE_COLORS.neutral65,
  infoMetadataValue: BASE_COLORS.neutral95,
  bgBlurred: '#10161DE0',
  playbackControlsBg: BASE_COLORS.neutral10,
  infoCountBackground: BASE_COLORS.neutral20,
  ombrelHeaderBorder: BASE_COLORS.neutral15,
  inboxDropShadow: 'rgba(0, 0, 0, 0.5)',
  corvalenLogo: BASE_COLORS.white,
  ombrelOverlay: 'rgba(0, 0, 0, 0.6)',
  ombrelSettingsMenuGradientColor: `${BASE_COLORS.purple60}0A`,
  pageShadow: 'rgba(0, 0, 0, 0.7)',
  pageBorderBackground: BASE_COLORS.neutral20,
  pageScrollBackground: BASE_COLORS.neutral10,
  highlightColorTop: 'rgba(201, 164, 0, 0.35)',
  highlightColorBottom: 'rgba(201, 164, 0, 0.5)',
}

/** Nothing of this app draws with these either. */
const HARROWIN_LIGHT_COLORS = {
  infoPanelAuthorIcon: BASE_COLORS.stone500,
  ongoingFeedItem: BASE_COLORS.orange100,
  selectedNavigationItem: BASE_COLORS.orange500,
  placeholderIconColor: BASE_COLORS.stone400,
  placeholderBookBg: BASE_COLORS.sepia400,
  nowReadingColor: BASE_COLORS.orange600,
  relatedSessionTimeColor: BASE_COLORS.stone500,
  feedItemAccentColour: BASE_COLORS.teal700,
  badgeTextColor: BASE_COLORS.stone50,
  bookCardBackground: BASE_COLORS.sepia50,
  avatarBackground: BASE_COLORS.sepia400,
  initialsTextColor: BASE_COLORS.stone700,
  leaderboardWeeklyXpGain: BASE_COLORS.emerald500,
  gainBackground: BASE_COLORS.green97,
  leaderboardGradientOpacity: 1,
  leaderboardGradientStartColor: BASE_COLORS.orange100,
  leaderboardPlaceTextColors: ['#9A6A00', '#5F6770', '#8A4B1F'],
  leaderboardWreathColors: ['#EBC300', '#B2BAC3', '#C9824F', '#000000'],
  backgroundStrong: BASE_COLORS.sepia400,
  inputError: BASE_COLORS.red50,
  statWordBackground: '#E5F1FD',
  statHighlightBackground: '#FDF3C9',
  statTimeBackground: '#E4F6EE',
  keyboardInputBackground: BASE_COLORS.sepia50,
}

/**
 * Because the light colours are spread first, a missing key is no compile error here, it just
 * keeps its light value, as the three stat backgrounds do. Arrays are replaced whole and not
 * merged: the wreath colours repeat three light entries to change only the last, from black to
 * white.
 */
const HARROWIN_DARK_COLORS: typeof HARROWIN_LIGHT_COLORS = {
  ...HARROWIN_LIGHT_COLORS,
  infoPanelAuthorIcon: BASE_COLORS.neutral65,
  ongoingFeedItem: '#3A2413',
  selectedNavigationItem: BASE_COLORS.orange400,
  placeholderIconColor: BASE_COLORS.neutral50,
  placeholderBookBg: BASE_COLORS.neutral20,
  nowReadingColor: BASE_COLORS.orange400,
  relatedSessionTimeColor: BASE_COLORS.neutral65,
  feedItemAccentColour: BASE_COLORS.teal70,
  badgeTextColor: BASE_COLORS.neutral95,
  bookCardBackground: BASE_COLORS.neutral10,
  avatarBackground: BASE_COLORS.neutral20,
  initialsTextColor: BASE_COLORS.neutral95,
  leaderboardWeeklyXpGain: BASE_COLORS.green80,
  gainBackground: BASE_COLORS.green20,
  leaderboardGradientOpacity: 0.1,
  leaderboardGradientStartColor: BASE_COLORS.orange500,
  leaderboardPlaceTextColors: ['#FAE38A', '#C2C9D0', '#E0A57C'],
  leaderboardWreathColors: ['#EBC300', '#B2BAC3', '#C9824F', '#FFFFFF'],
  backgroundStrong: BASE_COLORS.neutral20,
  inputError: BASE_COLORS.red60,
  keyboardInputBackground: BASE_COLORS.neutral15,
}

/**
 * Palette, translucent tones and roles lie flat beside each other as strings, so a component can
 * ask for a role or for a bare tone. The harrowin group is nested, and holds a number and arrays
 * too. Whoever reads uAlpha600 has to reckon with undefined, since the light themes don't have it.
 */
export type Theme = { type: DisplayTheme; harrowin: typeof HARROWIN_LIGHT_COLORS } & Record<
  keyof typeof SHADOWS,
  ThemeShadow
> &
  Record<keyof typeof BASE_COLORS | keyof typeof LIGHT_ALPHAS, string> &
  SemanticColors & {
    /** Dark themes only. */
    uAlpha600?: string
  }

/**
 * The roles come after the palette, so a role would win over a tone of the same name.
 */
export const LIGHT_THEME: Theme = {
  ...SHADOWS,
  ...BASE_COLORS,
  type: DisplayTheme.Default,
  ...LIGHT_ALPHAS,
  ...LIGHT_SEMANTIC_COLORS,
  harrowin: HARROWIN_LIGHT_COLORS,
}

/**
 * The light theme has to come first: what follows replaces its entries, and what isn't replaced
 * stays light, such as iconDanger. Palette tones keep their values in the dark, only the roles
 * point to others. The type must stand after the spread as well, or it would stay that of the
 * light theme and high contrast would choose the wrong overlay.
 */
export const DARK_THEME: Theme = {
  ...LIGHT_THEME,
  ...DARK_ALPHAS,
  type: DisplayTheme.Dark,
  ...DARK_SEMANTIC_COLORS,
  harrowin: HARROWIN_DARK_COLORS,
}

/**
 * Spreading copies finished values, not the links between them: bgInteractive turns orange here,
 * while iconInteractive, which has the same blue in the light theme, stays blue unless it is
 * listed too. The type and the harrowin group are those of the light theme.
 */
export const HARROWIN_LIGHT_THEME: Theme = {
  ...LIGHT_THEME,
  text: BASE_COLORS.stone950,
  textInverse: BASE_COLORS.stone50,
  secondaryText: BASE_COLORS.stone600,
  textInteractive: BASE_COLORS.sky500,
  textPlaceholder: BASE_COLORS.stone300,
  bgCanvas: BASE_COLORS.sepia100,
  backgroundPrimary: BASE_COLORS.sepia100,
  backgroundSecondary: BASE_COLORS.sepia300,
  backgroundTertiary: BASE_COLORS.sepia400,
  backgroundElevated: BASE_COLORS.sepia50,
  iconPrimary: BASE_COLORS.stone700,
  iconSecondary: BASE_COLORS.stone400,
  borderPrimary: BASE_COLORS.stone100,
  borderSecondary: BASE_COLORS.stone300,
  borderSecondaryAlpha: 'rgba(87,83,77,0.2)',
  progressBarScrollBackground: '#FF69004D',
  progressBarBackground: '#28313B1A',
  bgInteractive: BASE_COLORS.orange500,
  playbackControlsBg: BASE_COLORS.neutral97,
  ttsTransition: 'transform 0.2s, width 0.1s, top 0.1s',
}

/**
 * Texts and most grounds are those of the dark theme. Apart from playbackControlsBg, the entries
 * repeat the values of HARROWIN_LIGHT_THEME and have to be changed in both places.
 */
export const HARROWIN_DARK_THEME: Theme = {
  ...DARK_THEME,
  progressBarScrollBackground: '#FF69004D',
  progressBarBackground: '#28313B1A',
  bgInteractive: BASE_COLORS.orange500,
  playbackControlsBg: BASE_COLORS.neutral00,
  ttsTransition: 'transform 0.2s, width 0.1s, top 0.1s',
}

/**
 * Used with satisfies, which checks the entries but keeps the exact keys of each table. ThemeType
 * in theming.ts is made from those keys, and a lookup by it is never undefined; with this type as
 * an annotation, each lookup could be.
 */
type ThemeTable<T> = { [type in DisplayTheme]?: T }

/**
 * These are the theme objects themselves, not copies. theming.ts keeps styles per theme object, so
 * a copy made for each lookup would have its styles made anew.
 */
export const THEMES = {
  [DisplayTheme.Default]: LIGHT_THEME,
  [DisplayTheme.Dark]: DARK_THEME,
} satisfies ThemeTable<Theme>

/**
 * The key is the theme to invert, so it differs from the type of the entry: Dark gives
 * LIGHT_THEME, whose type is Default. Since the entries are the same objects as in THEMES, both
 * uses share their kept styles.
 */
export const INVERSE_THEMES = {
  [DisplayTheme.Default]: DARK_THEME,
  [DisplayTheme.Dark]: LIGHT_THEME,
} satisfies ThemeTable<Theme>

/** Laid over the theme of the same type while high contrast is on. */
export const HIGH_CONTRAST_THEMES = {
  [DisplayTheme.Default]: {
    borderPrimary: BASE_COLORS.neutral20,
    borderSecondary: BASE_COLORS.neutral35,
    borderSecondaryAlpha: BASE_COLORS.neutral40,
    borderTertiaryAlpha: BASE_COLORS.neutral45,
    inboxTabBarSelection: BASE_COLORS.blue70,
    selection: 'rgb(55,110,242)',
    ttsIndicator: 'rgb(55,110,242)',
    textInteractive: BASE_COLORS.blue20,
    iconInteractive: BASE_COLORS.blue20,
    iconDisabled: BASE_COLORS.neutral70,
    switchButton: BASE_COLORS.neutral80,
    documentRowItemSeparator: '#dadada',
    listItemBackground: '#dadada',
    ombrelBackground: 'white',
    ombrelBackgroundOpaque: 'white',
    text: 'black',
    findInDocumentHighlight: 'rgb(131, 161, 224, 1.0)',
  },
  [DisplayTheme.Dark]: {
    borderPrimary: BASE_COLORS.neutral90,
    borderSecondary: BASE_COLORS.neutral80,
    borderSecondaryAlpha: BASE_COLORS.neutral70,
    borderTertiaryAlpha: BASE_COLORS.neutral70,
    inboxTabBarSelection: BASE_COLORS.blue30,
    selection: 'rgb(115,157,245)',
    ttsIndicator: 'rgb(115,157,245)',
    textInteractive: BASE_COLORS.blue80,
    iconInteractive: BASE_COLORS.blue80,
    switchButton: BASE_COLORS.neutral90,
    ombrelBackground: 'black',
    ombrelBackgroundOpaque: '#000000',
    text: 'white',
    findInDocumentHighlight: 'rgba(69, 146, 238, 1.0)',
  },
} satisfies ThemeTable<Partial<Theme>>

/**
 * Needs the same keys as THEMES, since getThemeObject looks up either table with one ThemeType.
 */
export const HARROWIN_THEMES = {
  [DisplayTheme.Default]: HARROWIN_LIGHT_THEME,
  [DisplayTheme.Dark]: HARROWIN_DARK_THEME,
} satisfies ThemeTable<Theme>

/**
 * Swapped by hand like INVERSE_THEMES: a theme that is replaced above has to be replaced here too.
 */
export const HARROWIN_INVERSE_THEMES = {
  [DisplayTheme.Default]: HARROWIN_DARK_THEME,
  [DisplayTheme.Dark]: HARROWIN_LIGHT_THEME,
} satisfies ThemeTable<Theme>

/**
 * Shallow copies of the overlays above, so a change there arrives here as well, while an entry
 * added here would stay out of the other table. An overlay replaces only what it names: over
 * HARROWIN_LIGHT_THEME the text turns black, but bgInteractive stays orange.
 */
export const HARROWIN_HIGH_CONTRAST_THEMES = {
  [DisplayTheme.Default]: { ...HIGH_CONTRAST_THEMES[DisplayTheme.Default] },
  [DisplayTheme.Dark]: { ...HIGH_CONTRAST_THEMES[DisplayTheme.Dark] },
} satisfies ThemeTable<Partial<Theme>>

/** The class of the reading page's body. */
export const ThemeCSSMap = {
  [DisplayTheme.Dark]: 'theme--dark',
  [DisplayTheme.Default]: 'theme--light',
} satisfies ThemeTable<string>
