/*
 * Lets a new person connect the services their saved articles come from, as one step of
 * onboarding. Connecting is optional: the main button and the skip button both call
 * `onNextClicked`. A row does not wait for the result of its own press; `connectIntegration`
 * records the connection in the store, and the row redraws from there.
 */
import { Animated, StyleSheet, View } from 'react-native'
import { connectIntegration, type IntegrationSource } from '#/sign-in/connectIntegration'
import { lateFade, slideIn, useEntrance } from '#/sign-in/entrance'
import { InstapaperTile, PocketTile } from '#/sign-in/onboarding/pictures'
import { PillButton, StepPage } from '#/sign-in/onboarding/StepPage'
import { globalState } from '#/store/state/globalState'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import { DARK_THEME } from '#/ui/themes/themes'

/**
 * `as const` keeps each `source` a literal type, which is what lets it pass as an
 * `IntegrationSource`. The order here is the order on screen, and every row after the first gets a
 * line above it.
 */
const SERVICES = [
  { source: 'instapaper', name: 'Instapaper', Tile: InstapaperTile },
  { source: 'pocket', name: 'Pocket', Tile: PocketTile },
] as const

export function ConnectionScreen({ onNextClicked }: { onNextClicked: () => void }) {
  const entrance = useEntrance()
  return (
    <StepPage
      entrance={entrance}
      title="Import your existing content"
      subtitle="Immediately populate your Ombrel account with all the articles you've previously saved to Instapaper and Pocket."
      buttonText="Continue →"
      onPress={onNextClicked}
      onSkip={onNextClicked}
    >
      <Animated.View style={lateFade(entrance)}>
        {SERVICES.map(({ source, name, Tile }, index) => (
          <Animated.View
            key={source}
            style={[styles.row, index > 0 && styles.separated, slideIn(entrance, -300)]}
          >
            <Tile />
            <Service source={source} name={name} />
          </Animated.View>
        ))}
      </Animated.View>
    </StepPage>
  )
}

function Service({ source, name }: { source: IntegrationSource; name: string }) {
  // `integrations` is absent until a first service is connected; the comparison turns that into
  // false.
  const isConnected = globalState(
    ({ persistent }) => persistent.integrations?.[source]?.connected === true,
  )
  // Once connected, the row loses its button, so the same service cannot be connected again from
  // here.
  return (
    <>
      <View style={styles.texts}>
        <ThemedTextXS style={styles.name}>{name}</ThemedTextXS>
        <ThemedTextXS style={styles.status}>
          {isConnected ? 'Connected' : 'No account connected'}
        </ThemedTextXS>
      </View>
      {isConnected ? null : (
        <PillButton text="Connect" onPress={() => void connectIntegration(source)} />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 16 },
  separated: { borderTopWidth: 1, borderTopColor: DARK_THEME.uAlpha400 },
  texts: { flex: 1, gap: 2 },
  name: { color: 'white', fontSize: 17, fontWeight: '600' },
  status: { color: DARK_THEME.neutral70, fontSize: 15 },
})
