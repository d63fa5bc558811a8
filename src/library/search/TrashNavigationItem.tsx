import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { useCount } from '#/database/hooks'
import { globalState } from '#/store/globalState'
import { TrashIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/ListItemWithIcon'
import { inTab } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/ThemedText'
import { useTheme } from '#/ui/theming'

/** Leads to the deleted documents, and tells how many there are. */
export function TrashNavigationItem() {
  const theme = useTheme()
  const navigation = useNavigation()
  const count = useDeletedDocumentsCount()
  return (
    <View>
      <ThemedText role="heading" size={17} style={styles.title}>
        Deleted documents
      </ThemedText>
      <ListItemWithIcon
        name="Trash"
        isFirst
        isLast
        leftElement={<SvgIcon svg={TrashIcon} color={theme.iconSecondary} />}
        badgeContent={String(count)}
        onPress={() =>
          navigation.navigate(...inTab('Search', 'TrashView', { isLibraryView: false }))
        }
      />
    </View>
  )
}

function useDeletedDocumentsCount(): number {
  const token = globalState((state) => state.client.trashRevalidationToken)
  const [count] = useCount('documents', {
    selector: {
      _deleted: true,
      'localOnly.indexFields.triage_status_exists': 1,
      // No document has this id. Emptying the trash changes no record that a count listens to, so a
      // new token asks for it again.
      id: { $ne: token },
    },
  })
  return count
}

const styles = StyleSheet.create({
  title: { fontWeight: '600', marginBottom: 12 },
})
