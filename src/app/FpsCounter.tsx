/*
 * Shows a red box with the frame rate of about the last second and the average since the box
 * appeared, if the developer setting is on. `Meter` is apart from the switch so that its frame
 * loop runs only while it is shown.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { globalState } from '#/store/state/globalState'

/** For developers: how many frames a second the app draws. */
export function FpsCounter() {
  return globalState(({ client }) => client.mobileDeveloperSettings.showFpsCounter) ? (
    <Meter />
  ) : null
}

function Meter() {
  const [{ fps, average }, setRates] = useState({ fps: 0, average: 0 })
  useEffect(() => {
    const start = performance.now()
    let totalFrames = 0
    let second = { start, frames: 0 }
    const onFrame = () => {
      const now = performance.now()
      totalFrames += 1
      second.frames += 1
      // Divides by the time that really passed, as the closing frame may be late: 59 frames in
      // 1180 ms give 50 FPS, not 59.
      if (now - second.start >= 1000) {
        setRates({
          fps: Math.round((second.frames * 1000) / (now - second.start)),
          average: (totalFrames * 1000) / (now - start),
        })
        second = { start: now, frames: 0 }
      }
      request = requestAnimationFrame(onFrame)
    }
    let request = requestAnimationFrame(onFrame)
    // `request` is replaced at every frame, so this cancels the one pending at that moment.
    return () => cancelAnimationFrame(request)
  }, [])
  return (
    <View style={styles.box} aria-hidden>
      <Text style={styles.text}>{fps} FPS</Text>
      <Text style={styles.text}>{average.toFixed(2)} average FPS</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    top: 100,
    right: 8,
    zIndex: 10_000,
    padding: 4,
    backgroundColor: 'red',
    pointerEvents: 'none',
  },
  text: { color: 'white' },
})
