/*
 * Shows one import source, named by the route, in one of two forms: a row that removes the
 * connection, or an invitation to connect. The stored connection record decides between them, so a
 * successful disconnect turns the row into the invitation without navigation. Connecting hands
 * over a callback that can leave the screen instead.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { StyleSheet, View } from 'react-native'
import { capitalizeFirstLetter } from '#/foundations/text/text'
import { disconnectIntegration, ServiceLogo, useIsConnected } from '#/settings/connections/services'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import { connectIntegration } from '#/sign-in/connectIntegration'
import { List } from '#/ui/list/List'
import type { SettingsStackParams } from '#/ui/routes'
import { SimpleInteractiveButton } from '#/ui/settings-rows/SimpleInteractiveButton'
import { ThemedText } from '#/ui/text/ThemedText'

export function Integration({
  route,
  navigation,
}: NativeStackScreenProps<SettingsStackParams, 'Integration'>) {
  const { source } = route.params
  // The capital is for display: 'pocket' is shown as 'Pocket', while the calls below get the
  // source unchanged, because it is also the key of the stored record.
  const title = capitalizeFirstLetter(source)
  // Subscribes to the record, so the screen switches form by itself when that changes. With no
  // record yet this is false and the invitation shows.
  const isConnected = useIsConnected(source)
  const connect = () =>
    connectIntegration(source, () => {
      // The link may come long after the person went elsewhere.
      if (navigation.isFocused()) {
        navigation.goBack()
      }
    })
  return (
    <SettingsScreen title={title}>
      {isConnected ? (
        <List>
          <ActionRow
            title="Remove connection"
            color="textError"
            isCentered
            onPress={() => void disconnectIntegration(source)}
          />
        </List>
      ) : (
        <View style={styles.invitation}>
          <ServiceLogo service={source} size={48} boxSize={64} />
          <ThemedText
            size={17}
            style={styles.text}
          >{`Connect account to import articles from ${title} into Ombrel`}</ThemedText>
          <SimpleInteractiveButton
            title={`Connect to ${title}`}
            style={styles.button}
            onPress={connect}
          />
        </View>
      )}
    </SettingsScreen>
  )
}

const styles = StyleSheet.create({
  invitation: { alignItems: 'center', gap: 20, marginTop: 64 },
  text: { textAlign: 'center', lineHeight: 23, maxWidth: 300 },
  button: { width: 'auto', paddingHorizontal: 24, paddingVertical: 12 },
})
