/*
 * Shows a server page in a web view and watches the addresses it moves to. An address that reads
 * as a completion link is not loaded; it is emitted as `logged-in` and the screen closes. If the
 * server cannot be reached, a notice takes the web view's place until a repeated probe gets an
 * answer, and the page is then loaded afresh.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { showAlert } from '#/platform/alerts'
import { WebView } from '#/platform/webView'
import { readCompletionLink } from '#/sign-in/session/completionLink'
import type { RootStackParams } from '#/ui/routes'
import { SettingsHeader } from '#/ui/settings-rows/SettingsHeader'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

const IMPERSONATION_TIME_LIMIT_MS = 5000

/** The server's page is laid out for the width of the phone. */
const FIT_PAGE_SCRIPT = `(() => {
  const meta = document.createElement('meta')
  meta.name = 'viewport'
  meta.content = 'width=device-width, initial-scale=1, maximum-scale=1, user-scalable=0'
  document.head.append(meta)
})()`

const RETRY_MS = 2000

/** Without the server a web view shows an error page that says little, and keeps it. */
function useServerInReach() {
  // Starts as true, so the page begins to load without waiting for the first probe.
  const [isInReach, setIsInReach] = useState(true)
  // Counts reported losses. A count, unlike a flag, changes with every report, so the effect below
  // starts a new round of probes even after an earlier one has ended.
  const [losses, setLosses] = useState(0)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let isOver = false
    const look = async () => {
      const options = { method: 'HEAD', mode: 'no-cors' } as const
      // With `no-cors` any response counts as an answer, an error status included; a rejected
      // request gives false.
      const hasAnswered = await fetch(`${getServerBaseUrl()}/`, options).then(Boolean, () => false)
      // A probe may still be under way when the effect is cleaned up. Without this check it would
      // set state and start a timer that nobody clears.
      if (!isOver) {
        setIsInReach(hasAnswered)
        timer = hasAnswered ? undefined : setTimeout(look, RETRY_MS)
      }
    }
    if (losses === 0) {
      void look()
    } else {
      // The notice stays long enough to be read.
      timer = setTimeout(look, RETRY_MS)
    }
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [losses])
  const reportLoss = () => {
    setIsInReach(false)
    setLosses((count) => count + 1)
  }
  return { isInReach, reportLoss }
}

type AuthWebViewScreenProps = NativeStackScreenProps<RootStackParams, 'AuthWebView'>

/** A sign-in page of the server, until it says who is signed in. */
export function AuthWebViewScreen({ route, navigation }: AuthWebViewScreenProps) {
  const { title, url } = route.params
  const isDone = useRef(false)
  const isEmailPage = url.includes('accounts/login')
  const server = useServerInReach()
  const background = { backgroundColor: isEmailPage ? '#1f2023' : 'white' }

  useEffect(() => {
    if (!url.includes('/impersonate/')) {
      return
    }
    // The timer reads a ref, so it sees a login that finished after the effect ran. Leaving the
    // screen sooner clears it.
    const timer = setTimeout(() => {
      if (!isDone.current) {
        showAlert(
          'Ooops',
          "Looks like impersonation or releasing impersonated user didn't work.\nPlease try to clear app data using long press on app icon -> App info -> Usage -> Storage -> Clear data.\nThen try to login again.",
        )
      }
    }, IMPERSONATION_TIME_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [url])

  // Decides whether the web view may load an address. A completion link is refused each time it
  // turns up, but `isDone` lets it emit the event and go back just once, since a second `goBack`
  // could close the screen beneath.
  const shouldNavigate = (address: string) => {
    const loggedInEvent = readCompletionLink(address)
    if (loggedInEvent && !isDone.current) {
      isDone.current = true
      appEventEmitter.emit('logged-in', loggedInEvent)
      navigation.goBack()
    }
    return !loggedInEvent
  }

  return (
    <QVSafeAreaView style={[styles.fill, background]}>
      <SettingsHeader title={title} canGoBack inverseTheme={!isEmailPage} />
      {server.isInReach ? (
        <WebView
          source={{ uri: url }}
          style={[styles.fill, background]}
          shouldNavigate={shouldNavigate}
          // The other pages lead to other sites.
          onGone={isEmailPage ? server.reportLoss : undefined}
          injectedJavaScript={FIT_PAGE_SCRIPT}
          accessibilityLabel={title}
        />
      ) : (
        <Text style={[styles.notice, { color: isEmailPage ? 'white' : 'black' }]}>
          {"Ombrel can't reach its server at the moment. Check your connection."}
        </Text>
      )}
    </QVSafeAreaView>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  notice: {
    marginTop: 48,
    marginHorizontal: 32,
    fontSize: 17,
    lineHeight: 24,
    textAlign: 'center',
  },
})
