import { Animated, StyleSheet, View } from 'react-native'
import { earlyFade, rise, useOnboardingAnimationValue } from '#/sign-in/entrance'
import { SharePicture } from '#/sign-in/onboarding/pictures'
import { StepPage, stepStyles } from '#/sign-in/onboarding/StepPage'
import { ShareIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME } from '#/ui/themes/themes'

export function FinalScreen({ onNextClicked }: { onNextClicked: () => void }) {
  const entrance = useOnboardingAnimationValue()
  return (
    <StepPage
      entrance={entrance}
      title="Save to Ombrel from your phone"
      subtitle={
        <View style={styles.subtitle}>
          <ThemedText allowFontScaling={false} style={stepStyles.subtitle}>
            Save any article, PDF, or EPUB by clicking
          </ThemedText>
          <SvgIcon
            svg={ShareIcon}
            color={DARK_THEME.neutral70}
            width={32}
            height={24}
            viewBox="0 -3 25 24"
          />
          <ThemedText allowFontScaling={false} style={stepStyles.subtitle}>
            and saving to Ombrel.
          </ThemedText>
        </View>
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

const styles = StyleSheet.create({
  subtitle: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', maxWidth: 380 },
  picture: { position: 'absolute', left: 0, right: 0, bottom: -100, height: 500 },
})
