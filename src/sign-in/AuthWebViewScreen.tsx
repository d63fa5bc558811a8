import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useRef } from 'react'
import { StyleSheet } from 'react-native'
import { appEventEmitter } from '#/foundations/appEventEmitter'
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

type AuthWebViewScreenProps = NativeStackScreenProps<RootStackParams, 'AuthWebView'>

/** A sign-in page of the server, until it says who is signed in. */
export function AuthWebViewScreen({ route, navigation }: AuthWebViewScreenProps) {
  const { title, url } = route.params
  const isDone = useRef(false)
  const isEmailPage = url.includes('accounts/login')
  const background = { backgroundColor: isEmailPage ? '#1f2023' : 'white' }

  useEffect(() => {
    if (!url.includes('/impersonate/')) {
      return
    }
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
      <WebView
        source={{ uri: url }}
        style={[styles.fill, background]}
        shouldNavigate={shouldNavigate}
        injectedJavaScript={FIT_PAGE_SCRIPT}
        accessibilityLabel={title}
      />
    </QVSafeAreaView>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
