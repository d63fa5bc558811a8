/*
 * Shows the deleted documents with their count and a button to empty the trash, or a notice when
 * there are none. The token in the global state goes into the query, and that one query feeds both
 * the count and the list. Restoring or clearing documents elsewhere replaces the token, which
 * renders this screen again with a new query.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useMemo, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useCount } from '#/database/live/hooks'
import { SortKey, SortOrder } from '#/foundations/documents/documentEnums'
import type { SortRule } from '#/foundations/stateTypes'
import { EmptyTrashButton } from '#/library/trash/EmptyTrashButton'
import { makeTrashQuery } from '#/library/trash/trashQuery'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'
import { DocumentList } from '#/lists/DocumentList'
import { useNewScrollValue } from '#/lists/ListScrollValueContext'
import { OpenDrawerButton } from '#/lists/OpenDrawerButton'
import { useNavigationBarColors } from '#/lists/tabs/useNavigationBarColors'
import { globalState } from '#/store/state/globalState'
import { PageHeader } from '#/ui/header/PageHeader'
import { TrashIcon } from '#/ui/icons/icons'
import type { LibraryStackParams } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/**
 * This is the order the database applies to the list. It joins the query below, whereas SORT_RULE
 * only tells the list component which rule is in force.
 */
const SORT = [{ '_meta.lwt': 'desc' as const }]
const SORT_RULE: SortRule = {
  id: 'trash-updated-at',
  key: SortKey.UpdatedAt,
  order: SortOrder.Desc,
}

/** The deleted documents that the device still holds. */
export function TrashView({
  route: { params },
  navigation,
}: NativeStackScreenProps<Pick<LibraryStackParams, 'TrashView'>, 'TrashView'>) {
  const styles = useStyleWithTheme(makeStyles)
  const token = globalState((state) => state.client.trashRevalidationToken)
  // The query object stays the same until the token changes. Built anew on each render, it would
  // give the count and the list a different object every time.
  const query = useMemo(() => makeTrashQuery(token), [token])
  // Only the list needs an order. The selector is the one that the count uses, so both speak of
  // the same documents.
  const listing = useMemo(() => ({ mangoQuery: { ...query, sort: SORT } }), [query])
  // A count of 0 is no answer while the fetch is under way. The notice therefore appears only at 0
  // with the fetch finished, and does not flash up before the first result.
  const [count, { isFetching }] = useCount('documents', query)
  const listRef = useRef<DocumentListRef>(null)
  const scrollValue = useNewScrollValue()
  useNavigationBarColors()
  return (
    <QVSafeAreaView style={styles.screen}>
      <PageHeader
        title="Trash"
        showDocumentCounts
        documentListLength={count}
        listScrollValue={scrollValue}
        canGoBack={!params?.isLibraryView}
        previousViewName="Search"
        leftButton={<OpenDrawerButton navigation={navigation} />}
      />
      {count > 0 || isFetching ? (
        <View style={styles.body}>
          <DocumentList
            dataSource={listing}
            currentSortRule={SORT_RULE}
            headerTitle="Trash"
            matchedDocumentsCount={count}
            listRef={listRef}
            listScrollValue={scrollValue}
          />
          <EmptyTrashButton deletedCount={count} />
        </View>
      ) : (
        <EmptyTrashView />
      )}
    </QVSafeAreaView>
  )
}

/**
 * Replaces the list and the button together, so an empty trash offers nothing to delete.
 */
function EmptyTrashView() {
  const styles = useStyleWithTheme(makeStyles)
  const { iconFaint } = useTheme()
  return (
    <View style={styles.empty}>
      <SvgIcon svg={TrashIcon} color={iconFaint} width={84} height={84} />
      <ThemedText role="heading" size={17} style={styles.emptyTitle}>
        Trash
      </ThemedText>
      <ThemedText secondary size={15}>
        You have no documents in your trash.
      </ThemedText>
    </View>
  )
}

/**
 * Both components above use these styles. The bottom padding of 80 lifts the centred notice by 40.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: theme.backgroundPrimary },
    body: { flex: 1 },
    empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, paddingBottom: 80 },
    emptyTitle: { fontWeight: '600' },
  })
