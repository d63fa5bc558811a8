import { StyleSheet, View } from 'react-native'
import { PersistentStateLoadingState } from '#/foundations/documentEnums'
import { DisplayTheme } from '#/foundations/screenEnums'
import { globalState } from '#/store/globalState'
import type { GlobalState } from '#/store/stateTree'
import {
  startupLoadingAnimationDark,
  startupLoadingAnimationLight,
} from '#/ui/animations/startupLoadingAnimation'
import { LottieAnimation } from '#/ui/LottieAnimation'
import { ThemedText } from '#/ui/ThemedText'
import { useTheme, useThemeType } from '#/ui/theming'

type Progress = Pick<
  GlobalState,
  | 'persistentStateLoadingState'
  | 'persistentStateTotalDocumentsToAddCount'
  | 'persistentStateNumberOfDocumentsAdded'
>

/** What the first download of a library is doing; empty when there is nothing to tell. */
export function getLoadingTexts({
  persistentStateLoadingState,
  persistentStateTotalDocumentsToAddCount: total,
  persistentStateNumberOfDocumentsAdded: added,
}: Progress): { title: string; detail: string } {
  const title = 'Setting up Ombrel'
  switch (persistentStateLoadingState) {
    case PersistentStateLoadingState.DownloadingDocuments: {
      const hasBegun = Number.parseInt(total, 10) > 0
      return {
        title,
        detail: hasBegun ? `Downloaded ${total} documents` : 'Downloading your library',
      }
    }
    case PersistentStateLoadingState.AddingDocumentsToDatabase:
      return { title, detail: `Indexed ${added} of ${total} documents` }
    default:
      return { title: '', detail: '' }
  }
}

/** Lies beneath all screens, which are see-through where they draw no background. */
export function LoadingScreen() {
  const theme = useTheme()
  const themeType = useThemeType()
  const isLoaded = globalState((state) => state.persistentStateLoaded && state.clientStateLoaded)
  const title = globalState((state) => getLoadingTexts(state).title)
  const detail = globalState((state) => getLoadingTexts(state).detail)
  return (
    <View style={[styles.layer, { backgroundColor: theme.backgroundPrimary }]}>
      {!isLoaded && title !== '' ? (
        <View style={styles.column}>
          <LottieAnimation
            source={
              themeType === DisplayTheme.Dark
                ? startupLoadingAnimationDark
                : startupLoadingAnimationLight
            }
            style={styles.animation}
            autoPlay
            loop
          />
          <ThemedText size={20} style={styles.title}>
            {title}
          </ThemedText>
          <ThemedText secondary size={15} style={styles.detail}>
            {detail}
          </ThemedText>
        </View>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  column: { alignItems: 'center' },
  animation: { width: 80, height: 80 },
  title: { marginTop: 14 },
  detail: { marginTop: 8 },
})
