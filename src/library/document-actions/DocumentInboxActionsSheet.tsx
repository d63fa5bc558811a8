/*
 * Offers the actions for the focused document of a list in a bottom sheet. The sheet loads a fixed
 * set of the document's fields and hands the result to a top row, which can draw without a
 * document, and to the action list, which waits for one. Rows that take no document, such as
 * tagging and moving, get no subject from here. If the document is gone once loading has ended,
 * the sheet is told to close.
 */
import { StyleSheet, View } from 'react-native'
import { toggleDocumentOpened } from '#/documents/documentActions'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { Category } from '#/foundations/documents/documentEnums'
import { isDocContentProtected } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { ExpandableSummary } from '#/library/document-actions/ExpandableSummary'
import { SendToKindleAction } from '#/library/document-actions/SendToKindleAction'
import { ApplyBulkActions } from '#/library/list-actions/ApplyBulkActions'
import { DocumentIcon } from '#/lists/row/DocumentIcon'
import { AddTagAction } from '#/reading/panels/actions/AddTagAction'
import { DeleteDocumentAction } from '#/reading/panels/actions/DeleteDocumentAction'
import { EditMetadataAction } from '#/reading/panels/actions/EditMetadataAction'
import { MoveDocActions } from '#/reading/panels/actions/MoveDocActions'
import { ShareDocAction } from '#/reading/panels/actions/ShareDocAction'
import { canOpenPage } from '#/reading/panels/sharing/documentShare'
import { useFaviconUrlFromPartialDoc, useFocusedPartialDocument } from '#/store/documentHooks'
import { openDocumentGptSubMenu, setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { ExternalLinkIcon, SeenIcon, UnseenIcon, WhisperkindIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { openUrl } from '#/ui/openUrl'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { SubjectTopRow } from '#/ui/sheet/SubjectTopRow'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

const logger = makeLogger('DocumentInboxActionsSheet')

/**
 * Shared by the sheet, its top row and the Kindle row, so all of them close through the same store
 * flag.
 */
const close = () => void setMobileSubmenuOpen(SubMenu.DocumentInboxActions, false)

/**
 * Serves as both the list of fields to load and the source of the ListedDocument type. `as const`
 * keeps the names literal, without which the type could not pick them. A field that a row below
 * starts to read has to be added here first, and the type checker then accepts it.
 */
const FIELDS = [
  'id',
  'category',
  'url',
  'title',
  'overrides',
  'firstOpenedAt',
  'non_distributable',
  'summary',
  'generated_summary',
  'favicon_url',
  'source_specific_data',
] as const
type ListedDocument = Pick<Document, (typeof FIELDS)[number]>

/** What can be done with a document of a list. */
export function DocumentInboxActionsSheet() {
  // `doc` is null while it loads as well as when there is none, so isFetching is needed to tell
  // the two apart.
  const [doc, { isFetching }] = useFocusedPartialDocument(FIELDS)
  const isOpen = useMobileSubmenuOpen(SubMenu.DocumentInboxActions)
  // Without the isFetching part, the sheet would count as gone during each load, when there is no
  // document yet, and would close on opening.
  useCloseWhenGone(SubMenu.DocumentInboxActions, !doc && !isFetching)
  return (
    <BottomSheet
      isOpen={isOpen}
      label="Document actions"
      onClose={close}
      openHeight={500}
      scrollAllowance={240}
      showGrabber={false}
      topRowComponent={<TopRow doc={doc} />}
    >
      <View style={styles.body}>{doc ? <Actions doc={doc} /> : null}</View>
    </BottomSheet>
  )
}

/**
 * Takes null so that the row keeps its place while the document loads: the icon then gets the
 * article category and its loading state.
 */
function TopRow({ doc }: { doc: ListedDocument | null }) {
  // The favicon hook is called inside the JSX, which works because no condition stands before it.
  // The title falls back with `||`, so an empty title also reads "No title".
  return (
    <SubjectTopRow
      icon={
        <DocumentIcon
          category={doc?.category ?? Category.Article}
          faviconUrl={useFaviconUrlFromPartialDoc(doc)}
          sourceUrl={doc?.url}
          loading={!doc}
          size={32}
        />
      }
      title={getDocumentOverrideOrReal(doc, 'title') || 'No title'}
      isBold
      onClose={close}
    />
  )
}

/**
 * Rendered only with a loaded document, so its rows can use the id and the fields without null
 * checks.
 */
function Actions({ doc }: { doc: ListedDocument }) {
  // A set firstOpenedAt means the document was seen, so the row offers "Mark as unseen"; without
  // one it offers "Mark as seen".
  const { id, firstOpenedAt } = doc
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  // Content protection hides both sharing and "View original". The latter also needs canOpenPage,
  // so an unprotected document may show the first row without the second.
  const isFree = !isDocContentProtected(doc)
  // The key on the summary remounts it when another document gets the focus, so the heights
  // measured for one text are not applied to the next. Either kind of summary is enough to show
  // it. A failure to mark the document as seen is logged and leaves the sheet open.
  return (
    <>
      {doc.summary || doc.generated_summary ? <ExpandableSummary key={id} doc={doc} /> : null}
      <MoveDocActions inlineItems />
      <List>
        <AddTagAction />
        {isWhisperkindEnabled ? (
          <SettingsButtonWithIcon
            title="Invoke Whisperkind"
            icon={WhisperkindIcon}
            onPress={() => void openDocumentGptSubMenu()}
          />
        ) : null}
        {isFree ? <ShareDocAction doc={doc} /> : null}
        {isFree && canOpenPage(doc) ? (
          <SettingsButtonWithIcon
            title="View original"
            icon={ExternalLinkIcon}
            onPress={() => void openUrl(doc.url)}
          />
        ) : null}
        <SettingsButtonWithIcon
          title={firstOpenedAt ? 'Mark as unseen' : 'Mark as seen'}
          icon={firstOpenedAt ? UnseenIcon : SeenIcon}
          onPress={() =>
            toggleDocumentOpened(id, false, doc).catch((error) =>
              logger.warn('Could not mark the document', { error }),
            )
          }
        />
        <SendToKindleAction doc={doc} closeModal={close} />
        <ApplyBulkActions />
        <EditMetadataAction />
      </List>
      <List>
        <DeleteDocumentAction docId={id} />
      </List>
    </>
  )
}

const styles = StyleSheet.create({
  body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
