/*
 * Shows the daily review as a web page inside the app and closes the screen once the page wants to
 * move on to the dashboard. The session id is read from its store after mounting, and the web view
 * is created when it is there. From then on `shouldNavigate` judges the addresses the page wants
 * to go to.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { buildSettings } from '#/foundations/build/buildSettings'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { WebView } from '#/platform/webView'
import type { LoggedInStackParams } from '#/ui/routes'
import { LIGHT_THEME } from '#/ui/themes/themes'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/**
 * Encoded because it stands inside a query value: `/dailyreview` becomes `%2Fdailyreview`.
 */
const NEXT_PAGE = encodeURIComponent('/dailyreview')

/** The server's page of the daily review, signed in as the person is in the app. */
export function DailyReviewWebview({
  navigation,
}: NativeStackScreenProps<LoggedInStackParams, 'DailyReview'>) {
  const [sessionId, setSessionId] = useState<string>()
  useEffect(() => {
    // Until an id arrives, or if there is none, just the empty coloured area is drawn.
    void sessionIdStore.get().then(setSessionId)
  }, [])

  const server = getServerBaseUrl()
  // Answering `false` keeps the web view where it is. The server's base URL followed by
  // `/dashboard` leaves `/dashboard`, so the screen closes; with a query behind it, or on another
  // host, the text differs and the page loads as usual.
  const shouldNavigate = (url: string) => {
    // Where the page goes when the review is done.
    const isDone = url.replace(server, '') === '/dashboard'
    if (isDone) {
      navigation.goBack()
    }
    return !isDone
  }

  return (
    <QVSafeAreaView style={styles.page}>
      {sessionId ? (
        <WebView
          source={{ uri: `${server}/mwebview?next=${NEXT_PAGE}&sidqv=${sessionId}` }}
          style={styles.page}
          shouldNavigate={shouldNavigate}
          injectedJavaScript="document.body.classList.add('ombrel-daily-digest-style')"
          userAgentSuffix={`OmbrelMobile/${buildSettings.appVersion} CorvalenMobileAndroid`}
          isDebuggable={isDevOrTest}
          accessibilityLabel="Daily review"
        />
      ) : null}
    </QVSafeAreaView>
  )
}

/**
 * Taken from the light theme whatever theme the app is in, and shared by the area and the web
 * view.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: LIGHT_THEME.dailyReviewBackground },
})
