/*
 * Gets storage ready before the rest of the app is loaded, and draws the stage it has reached: an
 * empty page, a message, a failure with a button to restart, or the app. The order matters: this
 * must be the only instance before the stores are loaded, and they must be loaded before `App` is
 * required.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { CrashBoundary } from '#/app/CrashBoundary'
import { loadFastKeyValueStores } from '#/platform/fastKeyValueStore'
import { becomeOnlyInstance } from '#/platform/onlyInstance'
import { restartApp } from '#/platform/reload'
import { DiskFullError } from '#/platform/sqlite/errors'
import { MISSING_ROOM } from '#/syncing/foreground/startUp/missingRoom'

const OTHER_TAB_MESSAGE =
  'Ombrel is open in another tab.\n\nGo on there, or close that tab to use Ombrel here.'

type Stage = { name: 'preparing' | 'ready' } | { name: 'held' | 'failed'; message: string }

/** The app's modules read their stores while they load, so they are loaded once storage is ours. */
export function Root() {
  const [stage, setStage] = useState<Stage>({ name: 'preparing' })

  useEffect(() => {
    // The callback only changes the message. Should the promise resolve after it, the chain goes
    // on and `ready` replaces `held`.
    becomeOnlyInstance(() => setStage({ name: 'held', message: OTHER_TAB_MESSAGE }))
      .then(loadFastKeyValueStores)
      .then(() => setStage({ name: 'ready' }))
      .catch((error: Error) => {
        const message =
          error instanceof DiskFullError
            ? MISSING_ROOM
            : `Ombrel can't open its storage.\n\n${error.message}`
        setStage({ name: 'failed', message })
      })
  }, [])

  if (stage.name === 'ready') {
    // An import at the top would run the app's modules too early. On later renders `require`
    // returns the same module from its cache, so `App` keeps its identity and its state.
    const { App } = require('#/app/App') as typeof import('#/app/App')
    return (
      <CrashBoundary
        fallback={<Failure message="Something went wrong in Ombrel." wayOn="Start again" />}
      >
        <App />
      </CrashBoundary>
    )
  }
  if (stage.name === 'failed') {
    return <Failure message={stage.message} wayOn="Try again" />
  }
  return (
    <View style={styles.page}>
      {stage.name === 'held' && <Text style={styles.message}>{stage.message}</Text>}
    </View>
  )
}

/**
 * Keeps to plain React Native parts and fixed colours, since it may be drawn before the app's
 * themes and stores exist.
 */
function Failure({ message, wayOn }: { message: string; wayOn: string }) {
  return (
    <View style={styles.page}>
      <Text style={styles.message}>{message}</Text>
      <Pressable role="button" onPress={() => void restartApp()}>
        <Text style={[styles.message, styles.action]}>{wayOn}</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'black' },
  message: { color: 'white', fontSize: 17, lineHeight: 24, maxWidth: 360, textAlign: 'center' },
  action: { padding: 16, fontWeight: '600', textDecorationLine: 'underline' },
})
