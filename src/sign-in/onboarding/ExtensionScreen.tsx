import { Animated, StyleSheet } from 'react-native'
import { queueJob } from '#/documents/create/queueJob'
import { updateDocuments } from '#/documents/updateDocument'
import {
  DISCOVER_MARLOWICK_DOC_URL,
  FAQ_DOC_URL,
  ONBOARDING_DOC_URL,
} from '#/foundations/build/appConstants'
import { JobType } from '#/foundations/documents/documentEnums'
import { earlyFade, slideInEarly, useEntrance } from '#/sign-in/entrance'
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
    void bumpHelpDocDatesToNow()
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

/** The help documents then stand on top of the new library. */
async function bumpHelpDocDatesToNow(): Promise<void> {
  const now = Date.now()
  const urls = [ONBOARDING_DOC_URL, DISCOVER_MARLOWICK_DOC_URL, FAQ_DOC_URL]
  await updateDocuments(
    { selector: { url: { $in: urls } } },
    (document) => {
      document.saved_at = now
      document.last_status_update = now
    },
    { eventName: 'bump-help-docs-in-library', userInteraction: 'unknown', isUndoable: false },
  )
}

const styles = StyleSheet.create({ picture: { width: '100%', height: 350 } })
