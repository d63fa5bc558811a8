/*
 * Shows a summary's HTML in a web view that grows to fit it. The page posts its height as text,
 * takeHeight stores the number both in the shared map and in state, and the wrapping view follows.
 * A summary that mounts again starts from its remembered height, or from the minimum when none is
 * known.
 */
import { useMemo, useState } from 'react'
import { Platform, View } from 'react-native'
import { buildSummaryPage } from '#/digest/discovery/summaryPage'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { WebView } from '#/platform/webView'
import { openUrl } from '#/ui/openUrl'
import { useTheme } from '#/ui/theming'

const MIN_HEIGHT = 150
const ROOM_BELOW = 10

/** By address, for as long as the app runs: a summary that comes back moves nothing. */
const heights = new Map<string, number>()

/** A summary, as high as its text. */
export function AutoHeightWebView({
  targetUrl,
  htmlContent,
}: {
  targetUrl: string
  htmlContent: string
}) {
  const theme = useTheme()
  const source = useMemo(
    () => ({ html: buildSummaryPage(htmlContent, theme, Platform.OS) }),
    [htmlContent, theme],
  )
  const [height, setHeight] = useState(heights.get(targetUrl) ?? MIN_HEIGHT)
  const takeHeight = (text: string) => {
    // Text that does not begin with a number gives NaN, which fails the test below, so the last
    // height stays. A message of "400" gives 410.
    const measured = Number.parseInt(text, 10) + ROOM_BELOW
    if (measured > 0) {
      heights.set(targetUrl, measured)
      setHeight(measured)
    }
  }
  return (
    <View style={{ height: Math.max(height, MIN_HEIGHT) }}>
      <WebView
        key={source.html}
        source={source}
        style={{ flex: 1, backgroundColor: theme.backgroundElevated }}
        onMessage={takeHeight}
        shouldNavigate={openOutside}
        showsVerticalScrollIndicator={false}
        isDebuggable={isDevOrTest}
        accessibilityLabel="Summary"
      />
    </View>
  )
}

/** No other page takes the summary's place. */
function openOutside(url: string): boolean {
  if (/^https?:/.test(url)) {
    void openUrl(url)
  }
  return url === 'about:blank'
}
