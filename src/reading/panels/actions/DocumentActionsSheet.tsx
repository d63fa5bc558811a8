/*
 * Shows a bottom sheet of actions for the focused document and lays them out by what that document
 * is. The sheet reads a fixed set of fields, works out whether the document is in long-form view,
 * and hands both to the body, which is rendered only while there is a document. The body picks
 * buttons and rows by category, address, content protection and the Whisperkind setting; they come
 * from their own components or open another submenu. The two toggles defined here start a change
 * of the document's view, close the sheet without waiting for it, and log a failure afterwards.
 */
import { toggleVideoOriginalTranscript } from '#/documents/reading/viewFlags'
import { Category, YouTubeEnhancedTranscriptStatus } from '#/foundations/documents/documentEnums'
import {
  isDocContentProtected,
  isDocumentWithTTS,
  isYouTubeUrl,
} from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { AutoHighlightingToggle } from '#/reading/annotationBar/AutoHighlightingToggle'
import { ListenToDocumentAction } from '#/reading/listening/ListenToDocumentAction'
import { useIsLongFormViewEnabledOnDocument } from '#/reading/page/longFormView'
import { useIsEnhancedTranscript } from '#/reading/page/pageInputs'
import { AddTagAction } from '#/reading/panels/actions/AddTagAction'
import { DeleteDocumentAction } from '#/reading/panels/actions/DeleteDocumentAction'
import { DocumentActionButton } from '#/reading/panels/actions/DocumentActionButton'
import { EditMetadataAction } from '#/reading/panels/actions/EditMetadataAction'
import { setOriginalEmailView } from '#/reading/panels/actions/emailView'
import { MoveDocActions } from '#/reading/panels/actions/MoveDocActions'
import { ShareDocAction } from '#/reading/panels/actions/ShareDocAction'
import { canOpenPage } from '#/reading/panels/sharing/documentShare'
import { DownloadPDFWithAnnotations, TogglePDFHTMLView } from '#/reading/pdf/PdfActions'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import {
  openDocumentGptSubMenu,
  openFeedbackSubMenu,
  openSearchSubMenu,
  openStyleSettingsSubMenu,
  openYouTubeCaptionsLanguageListSubmenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import {
  AppearanceIcon,
  EmailIcon,
  ExternalLinkIcon,
  FeedbackIcon,
  LanguageIcon,
  SearchIcon,
  VideoIcon,
  WhisperkindIcon,
} from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { openUrl } from '#/ui/openUrl'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

/**
 * Shared by both toggles through logFailure, since their promises outlive the press that started
 * them.
 */
const logger = makeLogger('DocumentActionsSheet')

/**
 * The `void` drops the promise, so callers go on at once and cannot tell when the sheet has
 * closed.
 */
const close = () => void setMobileSubmenuOpen(SubMenu.DocumentActions, false)

const logFailure = (error: unknown) => logger.error('An action on the document failed', { error })

/**
 * The one list of fields behind both the subscription and the OpenDocument type. `as const` keeps
 * the names as literals; with plain strings the Pick below would not compile. A child that needs
 * another field of the document gets it by adding the name here.
 */
const FIELDS = [
  'id',
  'url',
  'category',
  'title',
  'overrides',
  'non_distributable',
  'source_specific_data',
] as const
type OpenDocument = Pick<Document, (typeof FIELDS)[number]>

/** What can be done with the open document besides reading it. */
export function DocumentActionsSheet() {
  // The document may be absent, yet the long-form hook below still runs, because hooks must be
  // called in the same order on each render. The null check therefore comes later, in the JSX.
  const [doc] = useFocusedPartialDocument(FIELDS)
  const isLongForm = useIsLongFormViewEnabledOnDocument(doc)
  // Long form adds the tag row and the row of locations in the body, hence the taller sheet: 675
  // against 555. Rows added to either layout need these heights looked at again.
  return (
    <TitledSheet
      sheet={SubMenu.DocumentActions}
      title="Actions"
      openHeight={isLongForm ? 675 : 555}
    >
      {doc ? <Actions doc={doc} isLongForm={isLongForm} /> : null}
    </TitledSheet>
  )
}

function Actions({ doc, isLongForm }: { doc: OpenDocument; isLongForm: boolean }) {
  const { id, url, category } = doc
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  // Protected content gets neither the "Open" button nor the share row; both hang on this flag.
  const isFree = !isDocContentProtected(doc)
  // The first two places of the top row depend on each other. Long form starts with listening,
  // other documents with "Appearance". The second place is Whisperkind if it is enabled; if not,
  // it is listening, but only outside long form and for a document with TTS. So the listening
  // button cannot appear twice.
  return (
    <>
      <List style={{ flexDirection: 'row' }}>
        {isLongForm ? (
          <ListenToDocumentAction doc={doc} />
        ) : (
          <DocumentActionButton
            title="Appearance"
            icon={AppearanceIcon}
            onPress={() => void openStyleSettingsSubMenu()}
          />
        )}
        {isWhisperkindEnabled ? (
          <DocumentActionButton
            title="Whisperkind"
            icon={WhisperkindIcon}
            onPress={() => void openDocumentGptSubMenu()}
          />
        ) : !isLongForm && isDocumentWithTTS(doc) ? (
          <ListenToDocumentAction doc={doc} />
        ) : null}
        {isFree && canOpenPage(doc) ? (
          <DocumentActionButton
            title="Open"
            icon={ExternalLinkIcon}
            onPress={() => void openUrl(doc.url)}
          />
        ) : null}
        {category === Category.Email ? <ToggleEmailOriginalView doc={doc} /> : null}
      </List>
      <List>
        <TogglePDFHTMLView doc={doc} />
        {url && isYouTubeUrl(url) ? (
          <>
            <ToggleYouTubeTranscript doc={doc} />
            <SettingsButtonWithIcon
              title="Captions language"
              icon={LanguageIcon}
              onPress={() => void openYouTubeCaptionsLanguageListSubmenu()}
            />
          </>
        ) : null}
        <AutoHighlightingToggle />
        {isFree ? <ShareDocAction doc={doc} canEnablePublicLink /> : null}
        <SettingsButtonWithIcon
          title="Find in document"
          icon={SearchIcon}
          onPress={() => void openSearchSubMenu()}
        />
        <EditMetadataAction />
        <DownloadPDFWithAnnotations doc={doc} />
        <SettingsButtonWithIcon
          title="Support and feedback"
          icon={FeedbackIcon}
          onPress={() => void openFeedbackSubMenu()}
        />
        {isLongForm ? <AddTagAction /> : null}
      </List>
      {isLongForm ? <MoveDocActions inlineItems /> : null}
      <List>
        <DeleteDocumentAction docId={id} />
      </List>
    </>
  )
}

function ToggleEmailOriginalView({ doc }: { doc: OpenDocument }) {
  // Missing e-mail data counts as the text view, so the button then offers "View original".
  const isOriginalView = doc.source_specific_data?.email?.originalEmailView ?? false
  return (
    <DocumentActionButton
      title={isOriginalView ? 'View as text' : 'View original'}
      icon={EmailIcon}
      onPress={() => {
        // The new value is the opposite of what the button showed at render. The call is not
        // awaited: the sheet closes right away, and a rejection ends up in the log.
        setOriginalEmailView(doc, !isOriginalView).catch(logFailure)
        close()
      }}
    />
  )
}

function ToggleYouTubeTranscript({ doc }: { doc: OpenDocument }) {
  const isEnhanced = useIsEnhancedTranscript(doc)
  // While the status is pending the row is disabled and its title tells of the progress, whichever
  // transcript is in view.
  const isPending =
    doc.source_specific_data?.video?.enhanced_youtube_transcript_status ===
    YouTubeEnhancedTranscriptStatus.Pending
  const title = isEnhanced ? 'View original transcript' : 'View enhanced transcript'
  return (
    <SettingsButtonWithIcon
      title={isPending ? 'Enhancing transcript...' : title}
      icon={VideoIcon}
      disabled={isPending}
      onPress={() => {
        // Takes just the id and no target value, unlike the e-mail toggle above, which passes the
        // view it wants.
        toggleVideoOriginalTranscript(doc.id, { userInteraction: 'click' }).catch(logFailure)
        close()
      }}
    />
  )
}
