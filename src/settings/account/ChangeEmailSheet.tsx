/*
 * Lets people replace the email address of their account. Both fields live in local state; saving
 * checks them on the device first and asks the server only if they pass. On success a toast
 * appears, the profile is fetched anew and the sheet closes, while a refusal leaves the sheet open
 * with what was typed.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { EMAIL_FIELD } from '#/settings/account/emailField'
import { findMistakeInNewEmail } from '#/settings/account/validateEmail'
import { isAccepted } from '#/settings/requestServer'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'

const logger = makeLogger('ChangeEmailSheet')

const close = () => void setMobileSubmenuOpen(SubMenu.ChangeEmail, false)

export function ChangeEmailSheet() {
  // Only shown at the foot of the sheet; the new address isn't compared with it.
  const currentEmail = globalState(({ client }) => client.profile?.email)
  const [email, setEmail] = useState('')
  const [repeated, setRepeated] = useState('')
  // Undefined means that there is nothing to complain of, and the alert isn't rendered.
  const [mistake, setMistake] = useState<string>()

  // Runs from the Save button and from the keyboard's submit key in the second field.
  const updateEmail = async () => {
    // Phones put a blank behind an address that they have suggested.
    const newEmail = email.trim()
    // Both sides are trimmed, or a blank behind just one of them would count as a mismatch.
    const found = findMistakeInNewEmail(newEmail, repeated.trim())
    setMistake(found)
    if (
      !found &&
      (await isAccepted(`/api/change_email?newEmail=${encodeURIComponent(newEmail)}`))
    ) {
      createToast({ category: 'info', content: 'Email changed' })
      // Not awaited: the address has already changed on the server, so a failure here is merely
      // logged and doesn't keep the sheet open.
      background.getAndSetProfileData().catch(() => logger.warn('The profile is not renewed yet'))
      close()
    }
  }
  // Builds the change handler for either field. Typing in one also clears the message, which may
  // no longer hold for the new text.
  const typeInto = (setText: (text: string) => void) => (text: string) => {
    setText(text)
    setMistake(undefined)
  }
  return (
    <TitledSheet
      sheet={SubMenu.ChangeEmail}
      title="Change email"
      openHeight={380}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText="Save"
      onRightButtonPress={updateEmail}
    >
      <SheetThemedText secondary size={15} style={styles.label}>
        New email
      </SheetThemedText>
      <SheetThemedTextInput
        {...EMAIL_FIELD}
        autoFocus
        placeholder="Enter email"
        value={email}
        onChangeText={typeInto(setEmail)}
      />
      <SheetThemedText secondary size={15} style={styles.label}>
        Confirm email
      </SheetThemedText>
      <SheetThemedTextInput
        {...EMAIL_FIELD}
        placeholder="Re-enter email"
        value={repeated}
        onChangeText={typeInto(setRepeated)}
        onSubmitEditing={updateEmail}
      />
      {mistake ? (
        <SheetThemedText error role="alert" size={15} style={styles.mistake}>
          {mistake}
        </SheetThemedText>
      ) : null}
      <SheetThemedText
        secondary
        size={15}
        style={styles.label}
      >{`Current email: ${currentEmail ?? ''}`}</SheetThemedText>
    </TitledSheet>
  )
}

const styles = StyleSheet.create({
  label: { marginTop: 16, marginBottom: 8 },
  mistake: { marginTop: 8 },
})
