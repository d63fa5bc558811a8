/*
 * Shows a heading and a single row that opens the trash within the Search tab, with the number of
 * deleted documents as its badge. The number comes from a count on the database with the trash
 * query.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { useCount } from '#/database/live/hooks'
import { makeTrashQuery } from '#/library/trash/trashQuery'
import { globalState } from '#/store/state/globalState'
import { TrashIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { inTab } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** Leads to the deleted documents, and tells how many there are. */
export function TrashNavigationItem() {
  const theme = useTheme()
  const navigation = useNavigation()
  // The token is an input of the query: when it changes in the store, this component renders again
  // and makes the query with the new one.
  const token = globalState((state) => state.client.trashRevalidationToken)
  const [count] = useCount('documents', makeTrashQuery(token))
  // The row is both first and last, since it is a list of its own.
  return (
    <View>
      <ThemedText role="heading" size={17} style={styles.title}>
        Deleted documents
      </ThemedText>
      <ListItemWithIcon
        name="Trash"
        isFirst
        isLast
        leftElement={
          <View style={styles.icon}>
            <SvgIcon svg={TrashIcon} color={theme.iconSecondary} />
          </View>
        }
        badgeContent={String(count)}
        onPress={() =>
          navigation.navigate(...inTab('Search', 'TrashView', { isLibraryView: false }))
        }
      />
    </View>
  )
}

/**
 * As wide as the minimum of the badges in the list of views, so that the names line up.
 */
const styles = StyleSheet.create({
  title: { fontWeight: '600', marginBottom: 12 },
  icon: { width: 30 },
})
