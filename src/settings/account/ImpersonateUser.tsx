/*
 * Takes an email address and, after a question, switches the app to that user's account. The hook
 * useSwitchingAccount holds the state of the switch: while it runs, a row says so and the field
 * can't be edited.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { showAlert } from '#/platform/alerts'
import { askYesOrNo } from '#/settings/account/askYesOrNo'
import { EMAIL_FIELD } from '#/settings/account/emailField'
import { SwitchingRow, useSwitchingAccount } from '#/settings/account/useSwitchingAccount'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import { impersonateUserWithEmail } from '#/sign-in/session/signInFlow'
import { List } from '#/ui/list/List'
import { ThemedTextInput } from '#/ui/text/ThemedTextInput'
import { useTheme } from '#/ui/theming'

export function ImpersonateUser() {
  const theme = useTheme()
  const navigation = useNavigation()
  const [typed, setTyped] = useState('')
  const { isSwitching, follow } = useSwitchingAccount()
  const impersonate = () => {
    // A field with nothing but blanks becomes empty here and gets the alert instead of the
    // question.
    const email = typed.trim()
    if (!email) {
      showAlert('Please enter an email address')
      return
    }
    // The switch starts inside the callback, hence not before the question is answered. What
    // follow receives is the result of the call already made, not a function to call later.
    askYesOrNo('Impersonate User', `Are you sure you want to impersonate '${email}'?`, () =>
      follow(impersonateUserWithEmail(email, navigation)),
    )
  }
  return (
    <SettingsScreen title="Impersonate User">
      {isSwitching ? <SwitchingRow /> : null}
      <ThemedTextInput
        {...EMAIL_FIELD}
        placeholder="Impersonated user email address"
        readOnly={isSwitching}
        value={typed}
        onChangeText={setTyped}
        onSubmitEditing={impersonate}
        style={[styles.field, { borderColor: theme.borderPrimary }]}
      />
      <List>
        <ActionRow title="Impersonate User" color="textInteractive" onPress={impersonate} />
      </List>
    </SettingsScreen>
  )
}

const styles = StyleSheet.create({
  field: { marginTop: 16, padding: 14, borderWidth: 1, fontSize: 17 },
})
