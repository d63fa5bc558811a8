/*
 * Shows the last page before the app, on saving through the phone's share button. The subtitle is
 * a ready-made text instead of a string because an icon sits inside the sentence. No onSkip is
 * passed, so the button is the one way on.
 */
import { Animated, StyleSheet, View } from 'react-native'
import { earlyFade, rise, useEntrance } from '#/sign-in/entrance'
import { SharePicture } from '#/sign-in/onboarding/pictures'
import { StepPage, stepStyles } from '#/sign-in/onboarding/StepPage'
import { ShareIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME } from '#/ui/themes/themes'

export function FinalScreen({ onNextClicked }: { onNextClicked: () => void }) {
  const entrance = useEntrance()
  return (
    <StepPage
      entrance={entrance}
      title="Save to Ombrel from your phone"
      subtitle={
        <ThemedText allowFontScaling={false} style={stepStyles.subtitle}>
          Save any article, PDF, or EPUB by clicking{' '}
          <View role="img" aria-label="Share" style={styles.icon}>
            <SvgIcon svg={ShareIcon} color={DARK_THEME.neutral70} width={20} height={20} />
          </View>{' '}
          and saving to Ombrel.
        </ThemedText>
      }
      picture={
        <Animated.View style={[styles.picture, earlyFade(entrance), rise(entrance, 200)]}>
          <SharePicture />
        </Animated.View>
      }
      buttonText="Start reading"
      onPress={onNextClicked}
    />
  )
}

/**
 * The picture hangs 100 below the page's edge, which leaves 400 of its 500 in view. SharePicture
 * has faded out at 0.7 of its height, 350 at full size, so the cut doesn't show.
 */
const styles = StyleSheet.create({
  icon: { width: 20, height: 20, transform: [{ translateY: 3 }] },
  picture: { position: 'absolute', left: 0, right: 0, bottom: -100, height: 500 },
})
