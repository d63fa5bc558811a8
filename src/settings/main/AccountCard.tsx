/*
 * Shows the name and email of the person at the top of the settings, as a row that opens the
 * profile. Until the profile is in the client state, an empty list of the same height keeps its
 * place.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { Avatar, AvatarSize } from '#/settings/account/Avatar'
import { globalState } from '#/store/state/globalState'
import { ChevronRightIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * Used for the row and for the empty room alike, so that both change together.
 */
const HEIGHT = 80

export function AccountCard() {
  const theme = useTheme()
  const navigation = useNavigation()
  // May be missing at first; the selector draws the card anew when it arrives.
  const profile = globalState(({ client }) => client.profile)
  if (!profile) {
    // Else the rows below would slip from under the finger when it comes.
    return <List style={styles.room} />
  }
  return (
    <List>
      <ListItem height={HEIGHT} onPress={() => navigation.navigate('UserProfile')}>
        <Avatar size={AvatarSize.Medium} />
        <View style={styles.texts}>
          <ThemedText size={17} numberOfLines={1} style={styles.name}>
            {`${profile.is_i ? 'Impersonating ' : ''}${profile.first_name ?? ''}`}
          </ThemedText>
          <ThemedText secondary size={15} numberOfLines={1}>
            {profile.email}
          </ThemedText>
        </View>
        <SvgIcon svg={ChevronRightIcon} color={theme.iconPrimary} />
      </ListItem>
    </List>
  )
}

/**
 * `room` comes to 81: the 80 of the row and 1 for the line.
 */
const styles = StyleSheet.create({
  // With the line below the row.
  room: { height: HEIGHT + 1 },
  texts: { flex: 1, marginHorizontal: 12, gap: 2 },
  name: { fontWeight: '500' },
})
