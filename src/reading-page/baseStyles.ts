/*
 * Builds CSS text for the reading page out of the theme, the device and the reading mode. The
 * functions keep no state: they put their arguments into templates, so a changed setting shows
 * only once the text is built again and put into the page. `getBaseStyles` gathers its pieces into
 * one `style` element, the read-aloud bars come in an element of their own, and the side margins
 * come as bare rules that need an element around them. Many selectors match ids and classes that
 * `WebviewHTML` writes, so a rename has to happen in both places.
 */
import { Spacing } from '#/foundations/layout/spacing'
import { DisplayTheme } from '#/foundations/screenEnums'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import type { Theme } from '#/ui/themes/themes'

/** The styles of the page's frame and of what its script adds. Those of the text are in `page.css`. */

/** Phones have no width to give away: there the margin setting counts for nothing. */
export function getWebviewHorizontalMarginCss(
  margin: number,
  isTablet: boolean,
  extra = 0,
): string {
  // `extra` may be negative, and CSS drops a negative padding, so the phone's sum stops at 0. Were
  // the base 20, a margin of 30 and an extra of -25 would give a tablet 25px and a phone 0px.
  const padding = isTablet
    ? Spacing.baseHorizontalMargin + margin + extra
    : Math.max(Spacing.baseHorizontalMargin + extra, 0)
  // In a digest, `digest-content` and `document-content` stand on the same element, and the latter
  // sets its side padding to 0; `!important` lets this padding win wherever the rules are placed.
  return `
    .digest-content, .qv-chunk-container, .header-content {
      padding-left: ${padding}px !important;
      padding-right: ${padding}px !important;
    }`
}

/** The two bars between which the word that is being read aloud stands. */
export function getTTSStyles({
  isHighContrast,
  theme,
}: Pick<WebviewStyleProps, 'isHighContrast' | 'theme'>): string {
  // High contrast leaves only the outline, without a fill over the word. The bars take no touches,
  // so the text below stays reachable. They jump unless the script adds `--with-transition`; the
  // end bar's rule then names two classes and so outranks the general one, which leaves it
  // animating its width alone.
  return `<style id="QVTtsStyles">
    .tts-position-indicator {
      position: absolute;
      font-size: 15px;
      display: flex;
      justify-content: center;
      align-items: end;
      background: ${isHighContrast ? 'transparent' : theme.ttsIndicator};
      border-radius: 5px;
      width: 1px;
      padding: 0 1px;
      left: -1px;
      outline: ${theme.ttsIndicator} solid 2px;
      -webkit-user-select: none;
      user-select: none;
      touch-action: none;
      pointer-events: none;
      mix-blend-mode: ${theme.ttsMixBlendMode};
      transition: none;
    }
    .tts-position-indicator::before {
      content: "";
    }
    .tts-position-indicator--with-transition {
      transition: transform 0.3s, width 0.3s, top 0.3s;
    }
    .tts-position-indicator--with-transition.tts-position-indicator-end {
      transition: width 0.2s;
    }
  </style>`
}

export function getBaseStyles({
  theme,
  marginTop,
  deviceHeight,
  isHighContrast,
  isPaginatedMode,
}: Pick<
  WebviewStyleProps,
  'theme' | 'marginTop' | 'deviceHeight' | 'isHighContrast' | 'isPaginatedMode'
>): string {
  // The pieces share one element, so between rules of equal weight the later piece wins. A rule in
  // an early piece that must beat a later one needs a stronger selector or `!important`.
  return `<style id="QVMainStyle">
    ${getFrameStyles(theme, isHighContrast, isPaginatedMode)}
    ${getNoticeStyles(theme)}
    ${getContentStyles(theme, marginTop, deviceHeight)}
    ${getSearchStyles(theme)}
    ${getEndOfReadingStyles(theme)}
    ${getChunkStyles(theme)}
  </style>`
}

function getFrameStyles(theme: Theme, isHighContrast: boolean, isPaginatedMode: boolean): string {
  // `.is-still` comes before the rules it switches off: `!important` stops the transitions, and
  // its two-class selector outranks `.search-highlighter-pop` further down. `.transparent` needs
  // `!important` against the opacity of `.document-root`, which then fades in when the class is
  // taken away. Paginated mode has no mask and therefore needs no room for the handle either; that
  // room is 16px of padding cancelled by a margin of -16px, so the text stays where it was.
  // `overflow-x: clip` cuts sideways without making a scroll container, as `hidden` would.
  return `
    * {
      box-sizing: border-box;
    }
    .is-still *, .is-still ::before, .is-still ::after {
      transition: none !important;
    }
    .is-still .search-highlighter-pop {
      animation: none;
    }
    .hidden-image {
      display: none;
    }
    html {
      overscroll-behavior-x: none;
    }
    body {
      margin: auto;
      width: 100%;
      position: relative;
    }
    .qv-header-container {
      min-height: 150px;
    }
    body.not-on-first-chunk .qv-header-container {
      display: none;
    }
    .document-root {
      opacity: 1;
      min-height: 100vh;
      transition: ${isHighContrast ? 'none' : 'opacity 0.2s ease'};
    }
    #edge-glow-mask-container {
      position: relative;
      ${isPaginatedMode ? '' : getEdgeGlowMask(theme)}
    }
    ${isPaginatedMode ? '' : ROOM_FOR_HANDLE}
    .transparent {
      opacity: 0 !important;
      pointer-events: none;
      -webkit-user-select: none;
      user-select: none;
    }
    .bottom-margin {
      height: ${Spacing.ombrelBottomPadding}px;
    }
    .overflow-hidden-enforcer {
      position: relative;
      overflow-x: clip;
    }`
}

/** The mask would cut off the handle of a highlight in the first line, which reaches up to the header. */
const ROOM_FOR_HANDLE = `
    body:not(.not-on-first-chunk) #edge-glow-mask-container {
      margin-top: -16px;
      padding-top: 16px;
    }`

/** The glow has no size until the script gives it one, while the reader pulls past a chapter's end. */
function getEdgeGlowMask(theme: Theme): string {
  const glow = theme.type === DisplayTheme.Dark ? 0.4 : 0.6
  // The first layer is opaque everywhere, and the two are combined by exclusion, so the glow takes
  // away as much of the content as its own alpha. At its centre 0.4 leaves the content 60% visible
  // in the dark theme, and 0.6 leaves 40% in the others; from half of the radius outwards this
  // fades until nothing is taken away at 90%.
  const layers =
    'linear-gradient(#000 0 0), ' +
    `radial-gradient(ellipse, rgba(0, 0, 0, ${glow}) 0%, rgba(0, 0, 0, ${glow}) 50%, rgba(0, 0, 0, 0) 90%)`
  // These are bare declarations for the caller's rule. Values in a list follow the order of the
  // layers: the solid one first, then the glow, which sits at the bottom centre. Whoever resizes
  // the glow must give both sizes, since a single value would apply to the solid layer as well and
  // hide content.
  return `
      transition: mask-size 0.2s ease-out, -webkit-mask-size 0.2s ease-out;
      -webkit-mask-image: ${layers};
      mask-image: ${layers};
      -webkit-mask-composite: xor;
      mask-composite: exclude;
      -webkit-mask-repeat: no-repeat, no-repeat;
      mask-repeat: no-repeat, no-repeat;
      -webkit-mask-origin: border-box;
      mask-origin: border-box;
      -webkit-mask-size: 100% 100%, 0px 0px;
      mask-size: 100% 100%, 0px 0px;
      -webkit-mask-position: 0 0, center bottom;
      mask-position: 0 0, center bottom;`
}

function getNoticeStyles(theme: Theme): string {
  // The container for failed highlights has only side padding, so it takes no height while empty.
  // The paywall container has a border and a margin and would show even when empty, which is why
  // `WebviewHTML` builds it with `hidden`.
  return `
    .enhancing-transcript-message-container {
      display: flex;
      justify-content: center;
      align-items: center;
      padding-left: 16px;
      padding-right: 16px;
    }
    .failed-highlights-message-container {
      padding-left: 16px;
      padding-right: 16px;
    }
    .truncated-paywall-article-message-container {
      padding-left: 8px;
      padding-right: 8px;
      margin: 8px 4px;
      border-radius: 8px;
      color: ${theme.secondaryText};
      border: 1px solid ${theme.borderSecondary};
      font-family: var(--ui-font);
    }
    .truncated-paywall-article-message-container a {
      color: ${theme.textInteractive};
    }
    .truncated-paywall-article-message-container.hidden {
      display: none;
    }
    .failed-highlights-message, .enhancing-transcript-message {
      color: ${theme.secondaryText};
      margin-bottom: 16px;
      font-family: var(--ui-font);
    }
    .failed-highlights-message button {
      display: block;
      margin-top: 0.75em;
      margin-left: 0;
      font-size: 14px;
    }`
}

function getContentStyles(theme: Theme, marginTop: number, deviceHeight: number): string {
  // A picture may fill half of the device's height, such as 400px of 800, unless
  // `--picture-height` is set; `object-fit: contain` keeps its proportions when both limits act on
  // it. An email in its original view gets another class in place of `document-content`, so the
  // width limit and the clipping don't reach it. `clip` can be paired with `visible` on the other
  // axis, whereas `hidden` would turn that into `auto`. Highlights within the teleprompter's line
  // return to the strong text colour instead of its white.
  return `
    img {
      max-width: 100%;
      max-height: var(--picture-height, ${deviceHeight * 0.5}px) !important;
    }
    /* Else the margin of a notice would stand above the ground, and show the picture behind the title. */
    .document-container {
      display: flow-root;
      width: 100%;
      position: relative;
      background-color: ${theme.ombrelBackground};
    }
    .rtl {
      direction: rtl;
    }
    .document-content {
      margin: auto;
      box-sizing: border-box;
      display: flow-root;
      overflow: clip visible;
      max-width: ${Spacing.maxDocumentWidth}px;
      padding-left: 0px;
      padding-right: 0px;
    }
    .document-content img {
      object-fit: contain;
    }
    .image-margin {
      top: 0;
      height: ${marginTop}px;
      z-index: -1;
      width: 100%;
      overflow: hidden;
    }
    .metadata svg {
      fill: ${theme.secondaryText};
      margin-right: 4px;
    }
    .youtube-current-teleprompter {
      background: ${theme.teleprompt};
      color: white;
    }
    .youtube-current-teleprompter qv-highlight {
      color: var(--text-strong);
    }`
}

function getSearchStyles(theme: Theme): string {
  // Matches can be marked in two ways: by positioned boxes, or by ranges registered under the two
  // `::highlight` names, which must equal the names used in `CSS.highlights`. Where a range is in
  // both, the priority of the highlights decides, not the order of these rules. `push` names only
  // its middle, so a box grows to 1.2 and returns to its own size within 0.3s.
  return `
    .search-highlighter {
      position: absolute;
      font-size: 15px;
      display: flex;
      justify-content: center;
      align-items: end;
      background: ${theme.findInDocumentHighlight};
      outline: 2px solid var(--focus-ring-color);
      border-radius: 4px;
      width: 1px;
      padding: 0 1px;
      left: -1px;
    }
    .search-highlighter-pop {
      animation: push 0.3s linear 1;
    }
    ::highlight(search-results-active) {
      background: ${theme.findInDocumentHighlightActive};
    }
    ::highlight(search-results) {
      background: ${theme.findInDocumentHighlight};
    }
    @keyframes push {
      50% {
        transform: scale(1.2);
      }
    }`
}

function getEndOfReadingStyles(theme: Theme): string {
  // Padding counts as part of the width because of the `border-box` rule in `getFrameStyles`. At
  // the full 375px the middle lies at 187.5px, the x around which the keyframes below place the
  // button and its text; another maximum width would put them off centre.
  return `
    #bottom-divider {
      height: 30px;
      background: ${theme.ombrelBackground};
    }
    .end-of-reading-container {
      margin: 0 auto 150px;
      display: block;
      padding: 38px ${Spacing.baseHorizontalMargin}px 24px;
      width: calc(100% - ${2 * Spacing.baseHorizontalMargin}px);
      max-width: 375px;
      background-color: ${theme.ombrelBackground};
      overflow: hidden;
    }
    #end-of-reading-button {
      fill: ${theme.buttonPrimaryDefaultColor};
    }
    #end-of-reading-text {
      font-family: -apple-system, BlinkMacSystemFont, "Segoe UI", Helvetica, Arial, sans-serif, "Apple Color Emoji", "Segoe UI Emoji", "Segoe UI Symbol";
      font-size: 17px;
      fill: ${theme.textInteractive};
    }
    ${END_OF_READING_ANIMATION}`
}

/**
 * The curve rises above 1, so a value overshoots its target before it settles. It stands in the
 * keyframe where the spreading starts, because a timing function there holds until the next
 * keyframe. `btn_t` and `btn_w` must share it: the shift from -32px to -168px is always minus half
 * of the width, which goes from 64px to 336px, so the button stays centred throughout.
 */
const SPREAD = 'animation-timing-function: cubic-bezier(0.595, 0, 0.685, 1.505);'
/**
 * The strokes are opaque from the start and vanish just after 50%, as the button begins to spread.
 * What keeps them unseen at first is their width of zero in `LINE_THICKENS`.
 */
const CHECK_APPEARS = '0%, 50% { opacity: 1 } 50.85%, 100% { opacity: 0 }'
/**
 * Full thickness is reached at 48.35%, exactly when `check1_t` and `check2_t` start to turn the
 * strokes into a tick.
 */
const LINE_THICKENS = '0% { stroke-width: 0px } 48.35%, 100% { stroke-width: 2px }'

/** A tick forms, gives way to a round button, and that spreads until it holds its text. */
const END_OF_READING_ANIMATION = `
    @keyframes a0_t {
      0% { transform: translate(187.5px, 36px) scale(0, 0); animation-timing-function: cubic-bezier(0.372625, 0, 0.867035, 0.778726); }
      48.35% { transform: translate(187.5px, 36px) scale(0.525, 0.535555); animation-timing-function: cubic-bezier(0.645231, 0.631791, 1, 1); }
      50% { transform: translate(187.5px, 36px) scale(0.603701, 0.617328); animation-timing-function: cubic-bezier(0.804425, 0.026502, 0.58, 1); }
      53.35% { transform: translate(187.5px, 36px) scale(1.003701, 1.003113); }
      58.35%, 100% { transform: translate(187.5px, 36px) scale(1, 1); }
    }
    @keyframes btn_t {
      0% { transform: translate(-32px, -32px); }
      50% { transform: translate(-32px, -32px); ${SPREAD} }
      58.35%, 100% { transform: translate(-168px, -32px); }
    }
    @keyframes btn_o { 0%, 39.15% { opacity: 0 } 50%, 58.35%, 100% { opacity: 1 } }
    @keyframes btn_w {
      0% { width: 64px; }
      50% { width: 64px; ${SPREAD} }
      58.35%, 100% { width: 336px; }
    }
    @keyframes text_t {
      0% { transform: translate(187.5px, 42.181877px) scale(0.8, 0.8); }
      51.65% { transform: translate(187.5px, 42.181877px) scale(0.8, 0.8); ${SPREAD} }
      58.35%, 100% { transform: translate(187.5px, 42.181877px) scale(1, 1); }
    }
    @keyframes text_o { 0%, 50% { opacity: 0 } 58.35%, 100% { opacity: 1 } }
    @keyframes checkmark_t {
      0% { transform: translate(187.5px, 36px) scale(2.6, 2.6) translate(-16.0004px, -16.6004px); }
      14.15% { transform: translate(187.5px, 36px) scale(0.317, 0.317) translate(-16.0004px, -16.6004px); }
      50%, 100% { transform: translate(187.5px, 36px) scale(1.6, 1.6) translate(-16.0004px, -16.6004px); }
    }
    @keyframes checkmark_o {
      0% { opacity: 0; }
      14.15% { opacity: 0; animation-timing-function: cubic-bezier(0.585, 0, 0.983145, 0.469); }
      50% { opacity: 1; animation-timing-function: steps(1); }
      50.85%, 100% { opacity: 0; }
    }
    @keyframes check2_t {
      0%, 45% { transform: translate(183.510605px, 36px) rotate(0deg); }
      48.35% { transform: translate(183.510604px, 36.000002px) rotate(0deg); }
      50%, 100% { transform: translate(187.511px, 38.888527px) rotate(-44deg); }
    }
    @keyframes check1_t {
      0%, 45% { transform: translate(183.510605px, 36px) rotate(0deg) translateX(0.010605px); }
      48.35% { transform: translate(183.510604px, 36.000002px) rotate(0deg) translateX(0.010605px); }
      50%, 100% { transform: translate(183.334058px, 39.282374px) rotate(43deg) translateX(0.010605px); }
    }
    @keyframes check2_o { ${CHECK_APPEARS} }
    @keyframes check1_o { ${CHECK_APPEARS} }
    @keyframes check2_sw { ${LINE_THICKENS} }
    @keyframes check1_sw { ${LINE_THICKENS} }
    @keyframes line_sw { ${LINE_THICKENS} }`

function getChunkStyles(theme: Theme): string {
  const arrowFilter = theme.nextChunkArrowFilter
  // `.chunk-loading-spinner-active` has the same weight as `.chunk-loading-spinner` and must stay
  // below it, or the spinner would never show. Its layer lies above the arrows, 10000 against
  // 1000. The arrows' containers let touches through to the text. Their shifts follow the turned
  // axes: the next arrow ends up 3px left and 3px down, the previous one 3px right and 3px down.
  // The previous arrow's container starts out invisible, and its transition runs once its opacity
  // or transform is changed.
  return `
    .chunk-loading-spinner {
      position: fixed;
      top: 0;
      right: 0;
      width: 100%;
      height: 100%;
      z-index: 10000;
      display: none;
      opacity: 0;
      -webkit-user-select: none;
      user-select: none;
      filter: ${theme.chunkLoadingSpinnerFilter};
    }
    .chunk-loading-spinner svg {
      display: block;
      margin: auto;
    }
    .chunk-loading-spinner-active {
      display: flex;
      opacity: 1;
    }
    .qv-chunk-container {
      position: relative;
      min-height: 1px;
      transition: opacity 0.4s ease, mask-size 0.2s ease-out;
    }
    .next-chunk-arrow, .previous-chunk-arrow {
      filter: ${arrowFilter};
      width: 18px;
      height: 18px;
    }
    .next-chunk-arrow {
      transform: rotateZ(-90deg) translateY(-3px) translateX(-3px);
    }
    .previous-chunk-arrow {
      transform: rotateZ(90deg) translateY(-3px) translateX(3px);
    }
    .next-chunk-arrow-container, .previous-chunk-arrow-container {
      position: absolute;
      width: 100%;
      z-index: 1000;
      pointer-events: none;
      -webkit-user-select: none;
      user-select: none;
      display: flex;
      flex-direction: column;
      justify-content: center;
      align-items: center;
      color: ${theme.secondaryText};
      transition: transform 0.3s cubic-bezier(0.34, 1.56, 0.64, 1), opacity 0.2s ease-out;
    }
    .next-chunk-arrow-container {
      bottom: 82px;
    }
    .previous-chunk-arrow-container {
      top: 82px;
      opacity: 0;
    }
    .next-chunk-arrow-container span, .previous-chunk-arrow-container span {
      font-family: sans-serif;
      font-size: 13px;
    }`
}
