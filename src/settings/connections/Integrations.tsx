/*
 * Lists the integrations with their state and leads to the screen of each import source. The
 * status picks both the wording and the theme colour from one table, and also decides whether a
 * row gets a chevron. The import sources work out their status from the stored connection record,
 * while the first row has a fixed one and no press handler.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { capitalizeFirstLetter } from '#/foundations/text/text'
import { ServiceLogo, useIsConnected } from '#/settings/connections/services'
import { SettingsScreen } from '#/settings/SettingsScreen'
import type { IntegrationSource } from '#/sign-in/connectIntegration'
import { ChevronRightIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * The keys double as the status type below, so a new status needs its text and colour here first.
 * The const assertion keeps the colour names literal, which lets them index the theme.
 */
const STATUSES = {
  AlwaysConnected: { text: 'Enabled', color: 'textTertiary' },
  Connected: { text: 'Enabled', color: 'secondaryText' },
  AvailableToConnect: { text: 'Connect', color: 'textInteractive' },
} as const
type IntegrationStatus = keyof typeof STATUSES

export const Integrations = () => (
  <SettingsScreen title="Integrations">
    <List>
      <IntegrationButton
        title="Corvalen"
        status="AlwaysConnected"
        iconComponent={<ServiceLogo service="corvalen" size={26} boxSize={40} />}
      />
      <ImportService source="instapaper" />
      <ImportService source="pocket" />
    </List>
  </SettingsScreen>
)

/**
 * Passes the raw source on as the route parameter; the Integration screen reads the connection
 * record by it. A source with a record marked connected shows 'Enabled', otherwise 'Connect'.
 */
function ImportService({ source }: { source: IntegrationSource }) {
  const navigation = useNavigation()
  return (
    <IntegrationButton
      title={capitalizeFirstLetter(source)}
      status={useIsConnected(source) ? 'Connected' : 'AvailableToConnect'}
      iconComponent={<ServiceLogo service={source} size={32} boxSize={40} />}
      onPress={() => navigation.navigate('Integration', { source })}
    />
  )
}

interface IntegrationButtonProps {
  title: string
  status: IntegrationStatus
  iconComponent: ReactNode
  /**
   * Left out for a row that leads nowhere.
   */
  onPress?: () => void
}

/**
 * The chevron's box is rendered even when it is empty: its fixed width of 20 keeps the status
 * texts of all rows ending at the same place.
 */
function IntegrationButton({ title, status, iconComponent, onPress }: IntegrationButtonProps) {
  const theme = useTheme()
  const { text, color } = STATUSES[status]
  return (
    <ListItem height={64} onPress={onPress}>
      {iconComponent}
      <ThemedText size={17} style={styles.title}>
        {title}
      </ThemedText>
      <ThemedText size={15} style={{ color: theme[color] }}>
        {text}
      </ThemedText>
      <View style={styles.chevron}>
        {status === 'AlwaysConnected' ? null : (
          <SvgIcon svg={ChevronRightIcon} color={theme.iconPrimary} />
        )}
      </View>
    </ListItem>
  )
}

const styles = StyleSheet.create({ title: { flex: 1, marginLeft: 12 }, chevron: { width: 20 } })
