/*
 * Supplies the header's style sheet and the filter for the picture behind it. The sheet starts
 * with a fixed filter and lays a gradient over the picture, computed from the theme. Separately,
 * measures of a picture's colours can be turned into a saturation and an opacity, the two numbers
 * that `generateImageFilterCSS` takes. The functions depend on their arguments and the constants
 * here alone.
 */
import { Spacing } from '#/foundations/layout/spacing'
import { DisplayTheme } from '#/foundations/screenEnums'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import type { Theme } from '#/ui/themes/themes'

/** The look of what `headerHtml` writes: a title over the blurred picture of the document. */
export function getHeaderStyles({
  theme,
  isYoutubeVideo,
  marginTop,
}: Pick<WebviewStyleProps, 'theme' | 'isYoutubeVideo' | 'marginTop'>): string {
  // The picture starts 50px above the window and is `marginTop + 150` high, so it ends at
  // `marginTop + 100`. It reaches half a window width beyond both sides, which keeps the faded
  // edges of the blur out of view there.
  return `<style id="QVHeaderStyles">
    #document-header .tags-container {
      display: flex;
      flex-wrap: wrap;
    }
    #document-header h1 {
      overflow: hidden;
      padding-bottom: 10px;
    }
    .image-background {
      display: ${isYoutubeVideo ? 'none' : 'block'};
      position: fixed;
      top: -50px;
      left: -50%;
      width: 200%;
      height: ${marginTop + 150}px;
      z-index: -100;
      filter: ${generateImageFilterCSS(1, 0.3)};
      transition: opacity 1.2s ease;
      transform: scale(1);
    }
    .image-background img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    .header-container {
      position: relative;
      background: ${getHeaderGradient(theme)};
    }
    .header {
      width: 100%;
      margin: auto;
      padding-top: ${isYoutubeVideo ? 0 : '32px'};
      max-width: ${Spacing.maxDocumentWidth}px;
    }
    .header-top-row {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
    .header-secondary-image-container {
      margin: 10px auto;
      border-radius: .25rem;
      display: block;
      max-width: 560px !important;
      min-height: 140px;
      max-height: 300px;
      overflow: hidden;
      opacity: 1;
      transition: opacity 0.2s ease, height 0.3s ease;
    }
    .header-secondary-image-container img {
      border-radius: 0.25rem;
      width: 100%;
      height: 100%;
      object-fit: cover;
      object-position: 50% 45%;
    }
    .tag {
      background-color: ${theme.uAlpha200};
      color: ${theme.text};
      border-radius: 4px;
      font-size: 12px;
      line-height: 20px;
      font-weight: 500;
      margin-right: 4px;
      padding-left: 6px;
      padding-right: 6px;
      margin-bottom: 8px;
    }
    .document-header-domain {
      margin-right: 10px;
    }
    .document-header-domain span {
      overflow: hidden;
      text-overflow: ellipsis;
    }
    .document-header-domain-favicon {
      min-width: 16px;
      object-fit: cover;
    }
  </style>`
}

const GRADIENT_STEPS = 16
/**
 * Red, green and blue from 0 to 255, for the opaque lower end of the light gradient.
 */
const LIGHT_PAGE = [247, 250, 251]
/** In per cent; the remaining steps spread evenly. */
const DARK_STOPS = [19.75, 25.63, 31.09, 34.45, 39.5, 43.28, 46.22]

/** Lets the header's lower part run out into the page, soft at both ends. */
function getHeaderGradient(theme: Theme): string {
  // Squared, so that it falls fast at first and levels out: 1 at step 0, 0.25 at step 8, 0 at step
  // 16.
  const getAlpha = (step: number) => (1 - step / GRADIENT_STEPS) ** 2
  const steps = Array.from({ length: GRADIENT_STEPS + 1 }, (_, step) => step)

  if (theme.type === DisplayTheme.Dark) {
    // Step 0 is skipped because the opaque black at 14.29% takes its place. Step 1 therefore reads
    // the first entry of DARK_STOPS, and from step 8 on there is no position, which leaves the
    // spacing up to 100% to the browser.
    const stops = steps.slice(1).map((step) => {
      const position = DARK_STOPS[step - 1]
      return `rgba(0, 0, 0, ${getAlpha(step)})${position ? ` ${position}%` : ''}`
    })
    return `linear-gradient(to top, rgb(0, 0, 0) 14.29%, ${stops.join(', ')})`
  }

  const stops = steps.map((step) => {
    const alpha = getAlpha(step)
    // The colour moves towards white as it fades. At step 8 the channel 247 becomes 247 + 8 × 0.75
    // = 253, which is 99.216%.
    const channels = LIGHT_PAGE.map(
      (channel) => `${round(((channel + (255 - channel) * (1 - alpha)) / 255) * 100, 3)}%`,
    )
    const position = (step * 100) / GRADIENT_STEPS
    return `rgb(${channels.join(' ')}${alpha < 1 ? ` / ${alpha}` : ''}) ${position}%`
  })
  return `linear-gradient(0deg, ${stops.join(', ')})`
}

const round = (value: number, digits: number) => Number(value.toFixed(digits))

/**
 * How strongly the blurred picture shows behind the title. The measures of its colours go from 0 to 1;
 * without them it gets the filter that suits most pictures.
 */
export function generateHeaderImageFilterValues(
  theme: Pick<Theme, 'type'>,
  opacityMeasure: number | undefined,
  saturationMeasure: number | undefined,
  averageMeasure: number | undefined,
): { saturation: number; opacity: number } {
  const isDark = theme.type === DisplayTheme.Dark
  // A measure of 0 counts as missing too, so a single zero is enough for the default.
  if (!opacityMeasure || !saturationMeasure || !averageMeasure) {
    return { saturation: 1, opacity: isDark ? 0.5 : 0.3 }
  }

  // The upper bounds differ: 0.1 still belongs to the low band, but 0.4 is already high and 0.63
  // is already the rest.
  const choose = (measure: number, [low, middle, high, rest]: [number, number, number, number]) =>
    measure <= 0.1 ? low : measure < 0.4 ? middle : measure < 0.63 ? high : rest
  // The duller the picture, the stronger the boost: on a light page a measure of 0.3 gives 2.3,
  // and 0.7 leaves the colours as they are.
  let saturation = choose(saturationMeasure, isDark ? [1.3, 1.2, 1.1, 1] : [3, 2.3, 1.7, 1])
  let opacity = choose(opacityMeasure, isDark ? [0.6, 0.6, 0.5, 0.4] : [0.4, 0.3, 0.25, 0.2])

  if (isDark) {
    if (averageMeasure <= 0.2) {
      opacity += 0.3
      saturation += 0.3
    }
    // Adds to the step above instead of replacing it: an average of 0.1 gains 0.4 opacity and 0.6
    // saturation in total, one of 0.3 only 0.1 and 0.3.
    if (averageMeasure <= 0.4) {
      opacity += 0.1
      saturation += 0.3
    }
  } else if (averageMeasure <= 0.3) {
    opacity += 0.2
    saturation += 0.4
  } else if (averageMeasure > 0.8) {
    // Replaces the chosen opacity, so for very bright pictures the opacity measure has no effect.
    opacity = 0.4
  }
  // The sums can pass the limit, as 0.6 + 0.4 does on a dark page, so the opacity is capped at
  // 0.6. Rounding removes the noise of adding decimals.
  return { saturation: round(saturation, 2), opacity: round(Math.min(opacity, 0.6), 2) }
}

export const generateImageFilterCSS = (saturation: number, opacity: number): string =>
  `blur(40px) saturate(${saturation}) opacity(${opacity})`
