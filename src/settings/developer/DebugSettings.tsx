/*
 * Offers support and staff tools: clearing local data, sharing debugging data, and showing facts
 * about the device or the client state. The handlers stand outside the component because they need
 * nothing from its render. The client state row appears for staff profiles alone.
 */
import { showAlert } from '#/platform/alerts'
import { device } from '#/platform/device'
import { shareDebuggingData } from '#/settings/developer/shareDebuggingData'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import { clearAllLocalData, clearSearchAndContent } from '#/sign-in/session/logout'
import { globalState } from '#/store/state/globalState'
import { useIsStaffProfile } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { confirmLocalDataCanGo } from '#/syncing/foreground/unsentChanges'
import { TrashIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

export function DebugSettings() {
  const isStaff = useIsStaffProfile()
  return (
    <SettingsScreen title="Debugging">
      <List>
        <SettingsButtonWithIcon
          title="Clear all local data (cache)"
          icon={TrashIcon}
          onPress={clearEverything}
        />
      </List>
      <List>
        <ActionRow title="Clear search database and content" onPress={clearContents} />
        <ActionRow title="Share debugging data" onPress={shareDebuggingData} />
        <ActionRow title="Get device info" onPress={showDeviceInfo} />
        {isStaff ? <ActionRow title="Print client state" onPress={showClientState} /> : null}
      </List>
    </SettingsScreen>
  )
}

/**
 * The confirmation must come first, as the local data may hold changes that are not yet sent. A
 * refusal ends here with nothing cleared.
 */
async function clearEverything(): Promise<void> {
  if (await confirmLocalDataCanGo()) {
    await clearAllLocalData()
  }
}

/**
 * The toast waits for the clearing to finish, and a failure skips it.
 */
async function clearContents(): Promise<void> {
  await clearSearchAndContent()
  createToast({ category: 'success', content: 'Search database and content cache cleared.' })
}

function showDeviceInfo(): void {
  // Each fact becomes a line such as 'brand: unknown,' when the device gives null or undefined; an
  // empty string is kept as it is.
  const facts = Object.entries({
    model: device.model,
    device: device.name,
    deviceType: device.isTablet ? 'Tablet' : 'Handset',
    hardware: device.hardwareName,
    brand: device.brand,
    manufacturer: device.manufacturer,
  }).map(([name, value]) => `${name}: ${value ?? 'unknown'},`)
  // Joins with a line break and eight spaces, which indents the facts under the system line. The
  // empty last entry ends the text with one more break.
  showAlert('', [`system: ${device.osName}`, ...facts, ''].join(`\n${' '.repeat(8)}`))
}

/**
 * Reads the state at the moment of the press, not at render, so the alert shows current values.
 */
const showClientState = () => showAlert('', JSON.stringify(globalState.getState().client))
