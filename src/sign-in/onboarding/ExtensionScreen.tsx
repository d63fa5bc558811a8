/*
 * Offers to email instructions for the browser extension. The button queues the email job, renews
 * the dates of the help documents and moves on, while Skip moves on without either. The entrance
 * value made here drives the picture as well as the texts that StepPage lays out around it.
 */
import { Animated, StyleSheet } from 'react-native'
import { queueJob } from '#/documents/create/queueJob'
import { JobType } from '#/foundations/documents/documentEnums'
import { captureException } from '#/platform/crashReporter'
import { earlyFade, slideInEarly, useEntrance } from '#/sign-in/entrance'
import { bumpHelpDocDatesToNow } from '#/sign-in/onboarding/onboardingUpdaters'
import { ExtensionPicture } from '#/sign-in/onboarding/pictures'
import { StepPage } from '#/sign-in/onboarding/StepPage'

export function ExtensionScreen({ onNextClicked }: { onNextClicked: () => void }) {
  const entrance = useEntrance()
  const sendInstructions = () => {
    void queueJob({
      jobType: JobType.GenerateEmailForAppInstall,
      jobArguments: { platform: 'extension' },
      options: { userInteraction: 'tap' },
    })
    // They may not have come yet.
    bumpHelpDocDatesToNow().catch(captureException)
    // Neither the job nor the date change is awaited, so the next page comes with the tap. A
    // failed date change goes to captureException and doesn't bring the reader back.
    onNextClicked()
  }
  return (
    <StepPage
      entrance={entrance}
      title="Save to Ombrel from your desktop"
      subtitle="We’ll email instructions how to add the browser extension to your computer."
      buttonText="Email me instructions"
      onPress={sendInstructions}
      onSkip={onNextClicked}
    >
      <Animated.View
        style={[styles.picture, earlyFade(entrance), slideInEarly(entrance, -300, -30)]}
      >
        <ExtensionPicture />
      </Animated.View>
    </StepPage>
  )
}

const styles = StyleSheet.create({
  // A low screen cuts off the dark end of the picture.
  picture: { width: '100%', height: 350, flexShrink: 1, marginTop: 24, overflow: 'hidden' },
})
