/*
 * Shows at the foot of the settings which version and which over-the-air update are running, with
 * a button for the update check. The facts about the running update are read during render, while
 * the button's label, active state and action come from the update hook, which is told whether the
 * screen is focused. Facts without a value leave no gap, so the footer shrinks when the running
 * code has no channel, id or date to report.
 */
import { useIsFocused } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { buildSettings } from '#/foundations/build/buildSettings'
import { appVersion } from '#/foundations/build/environmentFlags'
import { openAddress } from '#/platform/links'
import { getRunningUpdate } from '#/platform/updates'
import { useUpdateCheck } from '#/settings/updates/useUpdateCheck'
import { Logo } from '#/sign-in/drawings'
import { useIsStaffProfile } from '#/store/state/updateState'
import { ActionButton } from '#/ui/settings-rows/ActionButton'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** Which code runs, and whether newer code is ready. */
export function SettingsFooter() {
  const theme = useTheme()
  const isStaff = useIsStaffProfile()
  const { isReady, text, restart } = useUpdateCheck(useIsFocused())
  const { channel, createdAt, id, revisionId } = getRunningUpdate()
  // The page address is this prefix with the update id appended directly, so the prefix has to end
  // where the id can follow, for instance with a slash. The link needs an id, a staff profile and
  // a configured prefix. The ternary ending in null matters: with a bare && an empty id would
  // itself be rendered, and React Native does not accept a string outside a text element.
  const { updatePageUrl } = buildSettings
  return (
    <View style={styles.footer}>
      <Logo height={40} color={theme.iconTertiary} />
      <Fact caption="Version" value={appVersion} />
      <ActionButton text={text} active={isReady} onPress={restart} style={styles.button} />
      <Fact caption="Update channel" value={channel} />
      <Fact
        caption="Update creation date"
        value={createdAt && `${createdAt.toLocaleString()}\n(${createdAt.toISOString()} UTC)`}
      />
      <Fact caption="Update ID" value={id} />
      {id && isStaff && updatePageUrl ? (
        <ActionButton
          text="Open on the update server"
          onPress={() => void openAddress(updatePageUrl + id)}
          style={styles.button}
        />
      ) : null}
      <Fact caption="Update revision ID" value={revisionId} />
    </View>
  )
}

/**
 * Renders nothing for undefined or an empty string, so callers pass optional values straight in
 * without checking them first. The value is selectable so that an id can be copied, and it may
 * hold a line break, as the creation date does with local time above UTC.
 */
const Fact = ({ caption, value }: { caption: string; value: string | undefined }) =>
  value ? (
    <View style={styles.fact}>
      <ThemedText secondary size={13} style={styles.caption}>
        {caption}
      </ThemedText>
      <ThemedText secondary selectable size={13} style={styles.value}>
        {value}
      </ThemedText>
    </View>
  ) : null

const styles = StyleSheet.create({
  footer: { alignItems: 'center', gap: 14, marginTop: 36 },
  fact: { alignItems: 'center', gap: 2 },
  caption: { fontWeight: '600' },
  value: { textAlign: 'center' },
  button: { paddingHorizontal: 20, paddingVertical: 10 },
})
