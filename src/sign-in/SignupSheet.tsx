/*
 * Signs a person up by email form or through Amazon, in a bottom sheet. The first press on the
 * email button reveals the form and the next one submits it; the Amazon button opens a browser and
 * waits for a link back. Both ways end in `complete`, which closes the sheet and passes the
 * session to `useCompleteSignup` unless someone is signed in already. `awaitedForm` ties an answer
 * to the form it was sent for, so closing the sheet cancels its effect.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, type TextInputProps, TouchableOpacity, View } from 'react-native'
import { queueJob } from '#/documents/create/queueJob'
import { buildSettings } from '#/foundations/build/buildSettings'
import { JobType } from '#/foundations/documents/documentEnums'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { SubMenu } from '#/foundations/screenEnums'
import { showAlert } from '#/platform/alerts'
import { AMAZON_YELLOW, AuthButton } from '#/sign-in/AuthButton'
import { AuthSheetHeader } from '#/sign-in/AuthSheetHeader'
import { AuthTextInput, FormMessages } from '#/sign-in/AuthTextInput'
import { ParcelIcon } from '#/sign-in/drawings'
import { openBrowserUntilLink } from '#/sign-in/session/browserReturn'
import { readCompletionLink } from '#/sign-in/session/completionLink'
import { enterApp } from '#/sign-in/session/enterApp'
import { finishLogin, SIGN_IN_PATHS } from '#/sign-in/session/signInFlow'
import { type SignupForm, type SignupFormErrors, submitSignupForm } from '#/sign-in/session/signUp'
import { openLoginSheet, setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { openUrl } from '#/ui/openUrl'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

/**
 * Least height of the sheet. With the form shown, a window of 900 gives max(600, 470) = 600, and
 * one of 700 gives max(400, 470) = 470. Without the form it is 470.
 */
const HEIGHT_WITHOUT_FORM = 470
const ALERT_DELAY_MS = 200

/**
 * The fields in the order they are shown. `name` serves as the key into the form's values and into
 * the server's errors, so it must agree with both. The keyboard's submit key sends the form from
 * `password1`, the last one.
 */
const FIELDS: (TextInputProps & { label: string; name: keyof SignupForm })[] = [
  {
    label: 'First name',
    name: 'first_name',
    placeholder: 'Your first name',
    autoFocus: true,
    spellCheck: false,
  },
  {
    label: 'Email',
    name: 'email',
    placeholder: 'Your email address',
    textContentType: 'emailAddress',
    keyboardType: 'email-address',
    autoCapitalize: 'none',
    autoCorrect: false,
    spellCheck: false,
  },
  { label: 'Password', name: 'password1', placeholder: 'Your password', secureTextEntry: true },
]

export function SignupSheet() {
  const isOpen = useMobileSubmenuOpen(SubMenu.Signup)
  const windowHeight = useWindowHeight()
  const [form, setForm] = useState<SignupForm>({ first_name: '', email: '', password1: '' })
  const [formErrors, setFormErrors] = useState<SignupFormErrors>({})
  const [isFormShown, setIsFormShown] = useState(false)
  /** What the answer is awaited for. Who closes the sheet waits no longer. */
  const awaitedForm = useRef<SignupForm>(null)
  const [isWaiting, setIsWaiting] = useState(false)
  const completeSignup = useCompleteSignup()

  // Returns the sheet to its first view and stops waiting for an answer. The typed text and the
  // messages are kept, so they are there again when the form is next revealed.
  const close = () => {
    void setMobileSubmenuOpen(SubMenu.Signup, false)
    setIsFormShown(false)
    awaitedForm.current = null
    setIsWaiting(false)
  }
  const complete = (sessionid: string, isNewUser: boolean) => {
    // An answer can come late, and any page can open a link into the app: who is signed in by then stays so.
    if (!globalState.getState().mobileLoggedIn) {
      // Closing also clears `awaitedForm`, so when an Amazon sign-up completes, an email answer
      // still under way is dropped.
      close()
      void completeSignup(sessionid, isNewUser)
    }
  }
  const signUpWithAmazon = useAmazonSignup(complete)

  const submitEmailForm = async () => {
    // The ref changes at once, whereas `isWaiting` shows only after a redraw. A quick second press
    // is therefore stopped here and does not send the form twice.
    if (awaitedForm.current) {
      return
    }
    awaitedForm.current = form
    setIsWaiting(true)
    const result = await submitSignupForm(form)
    // Compares by identity: `setForm` makes a new object for each edit. If the sheet was closed
    // meanwhile the ref is null, and the answer neither shows errors nor signs anyone in.
    if (awaitedForm.current !== form) {
      return
    }
    awaitedForm.current = null
    setIsWaiting(false)
    if ('errors' in result) {
      // Replaces the whole set, so messages from an earlier attempt do not linger. Those under
      // `general` belong to no field and typing does not remove them.
      setFormErrors(result.errors)
    } else {
      // The form creates an account, so its owner counts as new and goes on to onboarding.
      complete(result.sessionid, true)
    }
  }

  return (
    <BottomSheet
      isOpen={isOpen}
      openHeight={Math.max(isFormShown ? windowHeight - 300 : 0, HEIGHT_WITHOUT_FORM)}
      label="Sign up"
      followsOpenHeight
      onClose={close}
      style={styles.sheet}
      topRowStyle={styles.sheet}
      topRowComponent={
        <AuthSheetHeader title="Sign up" subtitle="Create an account to continue" onClose={close} />
      }
    >
      <View style={styles.body}>
        {isFormShown ? (
          <>
            <FormMessages messages={formErrors['general'] ?? []} />
            {FIELDS.map(({ name, ...field }) => (
              <AuthTextInput
                key={name}
                {...field}
                // What is corrected now would not be sent any more.
                editable={!isWaiting}
                value={form[name]}
                errorName={name}
                onSubmitEditing={name === 'password1' ? submitEmailForm : undefined}
                formErrors={formErrors}
                setFormErrors={setFormErrors}
                onChangeText={(text) => setForm((current) => ({ ...current, [name]: text }))}
              />
            ))}
          </>
        ) : null}
        <AuthButton
          text="Sign up with Email"
          size={18}
          color={DARK_THEME.text}
          backgroundColor={LIGHT_THEME.bgInteractive}
          onPress={isFormShown ? submitEmailForm : () => setIsFormShown(true)}
          style={{ opacity: isWaiting ? 0.5 : 1 }}
        />
        {isFormShown ? (
          <View style={styles.divider}>
            <View style={styles.line} />
            <SheetThemedText style={styles.small}>or</SheetThemedText>
            <View style={styles.line} />
          </View>
        ) : null}
        <AuthButton
          text="Sign up with Amazon"
          size={18}
          color={LIGHT_THEME.black}
          backgroundColor={AMAZON_YELLOW}
          icon={<SvgIcon svg={ParcelIcon} color="black" />}
          onPress={signUpWithAmazon}
        />
        <TouchableOpacity
          role="button"
          onPress={() => {
            // Closing first drops any awaited sign-up answer, so it cannot sign someone in while
            // the login sheet is in use.
            close()
            void openLoginSheet()
          }}
        >
          <SheetThemedText style={styles.link}>Already have an account? Sign in</SheetThemedText>
        </TouchableOpacity>
        <Terms />
      </View>
    </BottomSheet>
  )
}

function Terms() {
  return (
    <View style={styles.terms}>
      <SheetThemedText style={styles.small}>
        Click "Sign up" or "Continue" above to accept
      </SheetThemedText>
      <View style={styles.termsRow}>
        <PageLink text="Corvalen's Terms of Service" path="/tos" />
        <SheetThemedText style={styles.small}> & </SheetThemedText>
        <PageLink text="Privacy Policy." path="/privacy" />
      </View>
    </View>
  )
}

/**
 * `path` must start with a slash, as it is appended directly to the origin.
 */
const PageLink = ({ text, path }: { text: string; path: string }) => (
  <SheetThemedText
    role="link"
    style={[styles.small, styles.underlined]}
    onPress={() => void openUrl(buildSettings.makerWebOrigin + path)}
  >
    {text}
  </SheetThemedText>
)

/** Signs the new account in and has the server fill its library. */
function useCompleteSignup() {
  const navigation = useNavigation()
  return async (sessionid: string, isNewUser: boolean): Promise<void> => {
    // Handed to `finishLogin` as the way out of the sign-in screens. `reset` leaves Onboarding as
    // the sole route, so a new person cannot go back to the signed-out screen.
    const leaveSignIn = () =>
      isNewUser
        ? navigation.reset({ index: 0, routes: [{ name: 'Onboarding' }] })
        : navigation.dispatch(enterApp)
    // The job is queued only once `finishLogin` has reported success, for new and returning people
    // alike.
    if (await finishLogin(sessionid, leaveSignIn)) {
      await queueJob({
        jobType: JobType.SetUpNewSpace,
        jobArguments: {},
        options: { userInteraction: null },
      })
    }
  }
}

/**
 * Returns the press handler for the Amazon button. `onLink` receives the link that leads back from
 * the browser and sorts it into no account, a session, or neither, in which case nothing happens.
 */
function useAmazonSignup(complete: (sessionid: string, isNewUser: boolean) => void) {
  // Holds what ends the current wait for a link. It starts as an empty function, so unmounting
  // before any press is harmless.
  const stopWaiting = useRef(() => {})
  // The ref is read at unmount, not at mount, so the function stored by the latest press is the
  // one called.
  useEffect(() => () => stopWaiting.current(), [])

  const onLink = (link: string) => {
    if (link.includes('noaccount')) {
      setTimeout(() => {
        showAlert(
          "We couldn't find a Corvalen user that previously signed up with this Amazon account.",
          'Maybe you previously signed up using your email address and password?',
        )
      }, ALERT_DELAY_MS)
      return
    }
    const loggedIn = readCompletionLink(link)
    if (loggedIn?.sessionid) {
      // `hasOnboarded` is text, not a boolean. 'False' makes the person new and leads to
      // onboarding; any other value, or none, leads straight into the app.
      complete(loggedIn.sessionid, loggedIn.hasOnboarded === 'False')
    }
  }
  return () => {
    stopWaiting.current = openBrowserUntilLink(
      getServerBaseUrl() + SIGN_IN_PATHS.amazonSignUp,
      onLink,
    )
  }
}

const styles = StyleSheet.create({
  sheet: { backgroundColor: LIGHT_THEME.backgroundPrimary },
  body: {
    width: '100%',
    padding: 16,
    gap: 12,
    backgroundColor: LIGHT_THEME.backgroundPrimary,
  },
  divider: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  line: { flex: 1, height: 1, backgroundColor: LIGHT_THEME.borderPrimary },
  link: { color: LIGHT_THEME.textInteractive, textAlign: 'center', fontSize: 16, padding: 8 },
  terms: { minHeight: 170, alignItems: 'center', gap: 4, paddingTop: 12 },
  termsRow: { flexDirection: 'row' },
  small: { color: LIGHT_THEME.secondaryText, fontSize: 12, textAlign: 'center' },
  underlined: { textDecorationLine: 'underline' },
})
