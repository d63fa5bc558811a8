/*
 * Shows the two forwarding addresses held in the client profile, each with a button that copies
 * it, and a row that opens the sheet for personalizing them. The addresses are selected from the
 * global state, so the rows follow a change to the profile. Leaving the screen drops the name
 * being edited.
 */
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { useEditedName } from '#/settings/connections/importAddresses'
import { ActionRow, Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { openChangeImportEmailAddressSheet } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { List } from '#/ui/list/List'
import { ActionButton } from '#/ui/settings-rows/ActionButton'
import { SettingsButtonBase } from '#/ui/settings-rows/SettingsButtonBase'

export function ImportViaEmail() {
  const profile = globalState(({ client }) => client.profile)
  // Nothing happens on mount; the inner function is the cleanup that runs on unmount. The name
  // sits in a shared store that outlives this component, so without the reset a half-typed name
  // would still be there on the next visit.
  useEffect(() => () => useEditedName.setState(undefined, true), [])
  return (
    <SettingsScreen title="Import via Email">
      <Explanation>Forward an email to your Feed or Library</Explanation>
      <List>
        <AddressRow caption="Feed forwarding address" address={profile?.custom_feed_email} />
        <AddressRow caption="Library forwarding address" address={profile?.custom_library_email} />
      </List>
      <List>
        <ActionRow
          title="Personalize email addresses"
          color="textInteractive"
          onPress={openChangeImportEmailAddressSheet}
        />
      </List>
    </SettingsScreen>
  )
}

/**
 * An undefined address becomes '', and that same value sets the copy button's active flag to
 * false.
 */
const AddressRow = ({ caption, address = '' }: { caption: string; address?: string }) => (
  <SettingsButtonBase title={caption} titleStyle={styles.caption} label={address} height={64}>
    <ActionButton
      text="Copy"
      active={address !== ''}
      style={styles.copy}
      onPress={() => void copyTextToClipboard(address)}
    />
  </SettingsButtonBase>
)

const styles = StyleSheet.create({
  caption: { fontSize: 15 },
  copy: { marginLeft: 12, paddingHorizontal: 14, paddingVertical: 8 },
})
