import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { ActionRow } from '#/settings/SettingsScreen'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'

/** From "Yes" until the other account is there, or the person is back from a switch that failed. */
export function useSwitchingAccount() {
  const isImpersonating = globalState(({ client }) => Boolean(client.profile?.is_i))
  const [switchedFrom, setSwitchedFrom] = useState<boolean>()
  useFocusEffect(useCallback(() => setSwitchedFrom(undefined), []))
  return {
    isSwitching: switchedFrom === isImpersonating,
    /** The promise says whether the switch has begun. */
    follow: async (hasBegun: Promise<boolean>) => {
      if (await hasBegun) {
        setSwitchedFrom(isImpersonating)
      }
    },
  }
}

export const SwitchingRow = () => (
  <List>
    <ActionRow title="Switching impersonated..." />
  </List>
)
