/*
 * Shows a row that ends an impersonation, after a question, and nothing at all for an ordinary
 * profile.
 */
import { useNavigation } from '@react-navigation/native'
import { askYesOrNo } from '#/settings/account/askYesOrNo'
import { SwitchingRow, useSwitchingAccount } from '#/settings/account/useSwitchingAccount'
import { ActionRow } from '#/settings/SettingsScreen'
import { releaseImpersonatedUser } from '#/sign-in/session/signInFlow'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'

export function StopImpersonating() {
  const navigation = useNavigation()
  const profile = globalState(({ client }) => client.profile)
  const { isSwitching, follow } = useSwitchingAccount()
  // Comes after the hooks, which must run in the same order on each render, and before the look at
  // the profile, so the waiting row doesn't depend on what the profile says during the switch.
  if (isSwitching) {
    return <SwitchingRow />
  }
  const ask = () =>
    askYesOrNo('Stop impersonating', 'Are you sure you want to stop impersonating user?', () =>
      follow(releaseImpersonatedUser(navigation)),
    )
  return profile?.is_i ? (
    <List>
      <ActionRow title={`Stop impersonating ${profile.first_name ?? ''}`} onPress={ask} />
    </List>
  ) : null
}
