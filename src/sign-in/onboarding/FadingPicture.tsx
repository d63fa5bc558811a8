import { LinearGradient } from 'expo-linear-gradient'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** A picture whose lower part goes over into the black; `from` and `to` are shares of its height. */
export function FadingPicture({
  from,
  to,
  children,
}: {
  from: number
  to: number
  children: ReactNode
}) {
  return (
    <View style={styles.box}>
      {children}
      <LinearGradient
        colors={['transparent', 'rgba(0,0,0,1)']}
        locations={[from, to]}
        style={StyleSheet.absoluteFill}
      />
    </View>
  )
}

const styles = StyleSheet.create({ box: { flex: 1, borderRadius: 20, overflow: 'hidden' } })
