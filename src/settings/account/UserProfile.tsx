/*
 * Shows name, email and password of the current profile, with ways to change the latter two, to
 * export or delete the account and to log out. The rows open sheets or further screens of the
 * settings stack. Logging out is immediate for an ordinary profile, but asks first during an
 * impersonation.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { Avatar, AvatarSize } from '#/settings/account/Avatar'
import { askYesOrNo } from '#/settings/account/askYesOrNo'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import { signOut } from '#/sign-in/session/logout'
import { openChangeEmailSheet, openResetPasswordSheet } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'
import { useTheme } from '#/ui/theming'

/**
 * Spread first in each row, so a row can still override any of it with a prop of its own.
 */
const DETAIL_ROW = { hideChevron: true, startWithLabel: true, height: 66 }

export function UserProfile() {
  const theme = useTheme()
  const navigation = useNavigation()
  // May be missing; the rows then show empty text, the title is "Profile" and the row for staff is
  // left out.
  const profile = globalState(({ client }) => client.profile)
  return (
    <SettingsScreen title={profile?.is_i ? 'Impersonating' : 'Profile'}>
      <View style={styles.avatar}>
        <Avatar size={AvatarSize.Large} />
      </View>
      <List>
        <SettingsButton {...DETAIL_ROW} label="Name" title={profile?.first_name ?? ''} />
        <SettingsButton
          {...DETAIL_ROW}
          label="Email"
          title={profile?.email ?? ''}
          onPress={openChangeEmailSheet}
        />
        <SettingsButton
          {...DETAIL_ROW}
          label="Password"
          title="Change password"
          titleStyle={{ color: theme.textInteractive }}
          onPress={openResetPasswordSheet}
        />
      </List>
      <List>
        {isHarrowin() ? null : (
          <SettingsButton
            title="Export account data"
            size="medium"
            onPress={() => navigation.navigate('ExportData')}
          />
        )}
        <SettingsButton
          title="Delete my account"
          size="medium"
          titleStyle={{ color: theme.textError }}
          onPress={() => navigation.navigate('DeleteAccount')}
        />
      </List>
      <List>
        {profile?.is_staff ? (
          <ActionRow title="Raise a test error" color="textError" onPress={raiseTestError} />
        ) : null}
        <ActionRow title="Logout" color="textError" onPress={logoutButtonClicked} />
      </List>
    </SettingsScreen>
  )
}

/** Nobody catches it: it shows whether the crash reporter hears of such errors. */
function raiseTestError(): never {
  throw new Error('yooooo')
}

/**
 * Stands outside the component, so it can't use hooks and reads the store at the moment of the
 * press.
 */
function logoutButtonClicked(): void {
  const { profile } = globalState.getState().client
  // A missing profile takes this way too, so that one can still log out without it.
  if (!profile?.is_i) {
    void signOut()
    return
  }
  const lines = [
    `You are impersonating ${profile.email}, so logging out will likely leave you in a weird state.`,
    'If you just want to stop impersonating, click "Stop impersonating user" on the previous settings page.',
    'Do you still want to logout?',
  ]
  // Here signOut is only handed over, to be run by the answer to the question.
  askYesOrNo('Warning: impersonating', lines.join('\n      '), signOut)
}

const styles = StyleSheet.create({
  avatar: { alignItems: 'center', marginTop: 20, marginBottom: 8 },
})
