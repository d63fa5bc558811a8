/*
 * Runs the onboarding pages one after another and then enters the app. The current step lives in
 * local state: a page calls onNextClicked, the step advances, and an effect writes it to the
 * persistent state. The step New has no page; it shows a spinner while the effect stores it and
 * resets the navigation. Going back is blocked as long as this screen is mounted.
 */
import { useNavigation } from '@react-navigation/native'
import type { ComponentType } from 'react'
import { useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { MobileOnboardingStepOrder, OnboardingStep } from '#/foundations/screenEnums'
import { earlyFade, useEntrance } from '#/sign-in/entrance'
import { ConnectionScreen } from '#/sign-in/onboarding/ConnectionScreen'
import { ExtensionScreen } from '#/sign-in/onboarding/ExtensionScreen'
import { FinalScreen } from '#/sign-in/onboarding/FinalScreen'
import { getNextStep, updateMobileOnboardingStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { OnboardingBackground } from '#/sign-in/onboarding/pictures'
import { enterApp } from '#/sign-in/session/enterApp'
import { globalState } from '#/store/state/globalState'
import { loadingSpinnerAnimation } from '#/ui/animations/loadingSpinnerAnimation'
import { LottieAnimation } from '#/ui/motion/LottieAnimation'
import { BASE_COLORS } from '#/ui/themes/palette'
import { DARK_THEME } from '#/ui/themes/themes'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/**
 * The dots are drawn from these keys, so the order here must follow the order of the steps. A step
 * without an entry gets the spinner.
 */
const SCREENS: Partial<Record<OnboardingStep, ComponentType<{ onNextClicked: () => void }>>> = {
  [OnboardingStep.Welcome]: ConnectionScreen,
  [OnboardingStep.Extension]: ExtensionScreen,
  [OnboardingStep.Ready]: FinalScreen,
}

/** The pages that a new account goes through once. */
export function OnboardingContainer() {
  const entrance = useEntrance()
  // Read once, on mount: a stored step that changes later doesn't move the reader. With nothing
  // stored, the first step of the order is taken.
  const [step, setStep] = useState<OnboardingStep>(
    () => globalState.getState().persistent.mobileOnboardingStep ?? MobileOnboardingStepOrder[0]!,
  )
  useStoredStep(step)
  useNoWayBack()

  const Screen = SCREENS[step]
  // Both hooks have to run before this early return, since useStoredStep is what leads on from the
  // spinner.
  if (!Screen) {
    return (
      <View style={[styles.screen, styles.centred]}>
        <LottieAnimation
          source={loadingSpinnerAnimation}
          style={styles.spinner}
          speed={0.8}
          autoPlay
          loop
        />
      </View>
    )
  }
  return (
    <View style={styles.screen}>
      <Animated.View style={[StyleSheet.absoluteFill, earlyFade(entrance)]}>
        <OnboardingBackground />
      </Animated.View>
      <QVSafeAreaView style={styles.content}>
        <Screen key={step} onNextClicked={() => setStep(getNextStep)} />
        <View style={styles.dots}>
          {Object.keys(SCREENS).map((name) => (
            <View key={name} style={[styles.dot, name === step && styles.currentDot]} />
          ))}
        </View>
      </QVSafeAreaView>
    </View>
  )
}

/** What lies beneath is not for an account that hasn't been through here. */
function useNoWayBack(): void {
  const navigation = useNavigation()
  useEffect(
    () =>
      navigation.addListener('beforeRemove', (event) => {
        // Only these two actions are stopped. The reset that enterApp dispatches also removes this
        // screen and has to pass.
        if (['GO_BACK', 'POP'].includes(event.data.action.type)) {
          event.preventDefault()
        }
      }),
    [navigation],
  )
}

/** Writes each step down, and enters the app after the last. */
function useStoredStep(step: OnboardingStep): void {
  const navigation = useNavigation()
  // The account's state replaces what was written before it came.
  const isLoaded = globalState((state) => state.persistentStateLoaded)
  // Runs for each new step and once more when the state has loaded, so a step reached before that
  // is written then.
  useEffect(() => {
    if (!isLoaded) {
      return
    }
    if (step !== OnboardingStep.New) {
      void updateMobileOnboardingStep(step)
      return
    }
    // Ready is what stamps onboardedAt, and it has to be asked for before New: New stands later in
    // the order, so a stored New would make storeStep cancel Ready, stamp included.
    if (!globalState.getState().persistent.onboardedAt) {
      // A fast reader was through before the state had come.
      void updateMobileOnboardingStep(OnboardingStep.Ready)
    }
    void updateMobileOnboardingStep(step)
    // Dispatch accepts a function of the navigation state, and enterApp uses that to keep an app
    // route that is already there.
    navigation.dispatch(enterApp)
  }, [step, isLoaded, navigation])
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: BASE_COLORS.black, overflow: 'hidden' },
  centred: { alignItems: 'center', justifyContent: 'center' },
  spinner: { width: 54, height: 54 },
  content: { flex: 1 },
  dots: {
    width: 50,
    alignSelf: 'center',
    flexDirection: 'row',
    justifyContent: 'space-between',
    marginVertical: 16,
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: DARK_THEME.uAlpha400 },
  currentDot: { backgroundColor: DARK_THEME.white },
})
