/*
 * Offers the focused document for sharing, by its own address or by a public page with its
 * annotations. Whether the page is already on, and whether the document has an address others can
 * open, decides what `ShareOptions` shows: a choice with a share button, or a link to copy with a
 * button that disables it. Sharing the page first goes through `enableDocumentShare`, which may
 * refuse, and only then opens the system's share sheet. Disabling goes through an alert that asks
 * for confirmation.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { isDocumentThatCanBeShared } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { showAlert } from '#/platform/alerts'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import {
  disableDocumentShare,
  enableDocumentShare,
  getPublicLink,
  hasPublicAddress,
  tellIfUnsent,
} from '#/reading/panels/sharing/documentShare'
import { openShareDocumentMenu } from '#/reading/panels/sharing/openShareDocumentMenu'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import {
  openDocumentActionsSubMenu,
  openDocumentInboxActionsSubMenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { ActionButton } from '#/ui/settings-rows/ActionButton'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'
import { SimpleInteractiveButton } from '#/ui/settings-rows/SimpleInteractiveButton'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

const logger = makeLogger('ShareDocumentSheet')
const BY_CLICK = { userInteraction: 'click' }

const NOT_OPEN_YET = 'The link will work once this is sent'

const close = () => void setMobileSubmenuOpen(SubMenu.ShareDocument, false)

/**
 * The props of `ShareOptions` are typed from this list, so a field that the options need has to be
 * added here first.
 */
const FIELDS = ['id', 'category', 'sharedAt', 'url', 'title', 'overrides'] as const

/** Shares the focused document by its own address or by a public page. */
export function ShareDocumentSheet() {
  const [doc] = useFocusedPartialDocument(FIELDS)
  // With a document open, Back leads to its own actions; without one, to the actions of the inbox.
  const isReading = useCurrentlyReadingDocumentId() !== null
  return (
    <TitledSheet
      sheet={SubMenu.ShareDocument}
      title="Share document"
      openHeight={430}
      leftButtonText="Back"
      onLeftButtonPress={() =>
        void (isReading ? openDocumentActionsSubMenu() : openDocumentInboxActionsSubMenu())
      }
      rightButtonText="Cancel"
    >
      {doc ? <ShareOptions doc={doc} /> : null}
    </TitledSheet>
  )
}

function ShareOptions({ doc }: { doc: Pick<Document, (typeof FIELDS)[number]> }) {
  const styles = useStyleWithTheme(makeStyles)
  const hasAddress = hasPublicAddress(doc)
  // `sharedAt` is null once sharing has been disabled and absent before it was first enabled; both
  // count as not shared.
  const isShared = isDocumentThatCanBeShared(doc) && Boolean(doc.sharedAt)
  // Read once, on mounting, and by the same rule as the radio group's `initialValue`; if the two
  // differed, the button below would name another choice than the one marked. An uploaded file has
  // no public address and starts with the public page, its sole choice.
  const [isPublicChosen, setIsPublicChosen] = useState(!hasAddress)
  // For a shared document the radio group is gone and `isPublicChosen` may still be false, so
  // `isShared` has to count too, or the explanation would look disabled.
  const isAboutPublicPage = isShared || isPublicChosen

  const share = async () => {
    // The page has to be enabled before its link is handed out. On false, `enableDocumentShare`
    // has already told the person why, so nothing more is said here, and the sheet stays open with
    // the other choice at hand.
    if (isPublicChosen && !(await enableDocumentShare({ docId: doc.id, ...BY_CLICK }))) {
      return
    }
    close()
    // A copy carries the public link in place of the address, while title and overrides still
    // serve to name what is shared.
    await openShareDocumentMenu(isPublicChosen ? { ...doc, url: getPublicLink(doc.id) } : doc)
    if (isPublicChosen) {
      // Only the public page depends on the server knowing of the change; the original address
      // works regardless.
      await tellIfUnsent(NOT_OPEN_YET)
    }
  }
  return (
    <View style={styles.options}>
      {isShared ? (
        <SimpleInteractiveButton
          title="Copy link to public version"
          onPress={() => {
            void copyTextToClipboard(getPublicLink(doc.id)).then(() => tellIfUnsent(NOT_OPEN_YET))
            close()
          }}
        />
      ) : (
        <RadioButtonGroup
          initialValue={hasAddress ? 'original' : 'public'}
          items={hasAddress ? [ORIGINAL_URL, PUBLIC_PAGE] : [PUBLIC_PAGE]}
          onChange={(id) => setIsPublicChosen(id === 'public')}
          listStyle={styles.choice}
        />
      )}
      <View style={styles.description}>
        <SheetThemedText
          size={12}
          tertiary
          style={[styles.heading, !isAboutPublicPage && styles.disabled]}
        >
          Share link settings
        </SheetThemedText>
        <SheetThemedText
          size={15}
          secondary
          style={[styles.explanation, !isAboutPublicPage && styles.disabled]}
        >
          Anyone with this link can view this document along with its annotations. You can disable
          this link later if you change your mind.
        </SheetThemedText>
      </View>
      {isShared ? (
        <ActionButton
          text="Disable link to public version"
          style={styles.disableButton}
          textStyle={styles.disableText}
          onPress={() => {
            // The sheet closes whatever the answer will be, as the alert needs nothing but the id.
            askToDisableLink(doc.id)
            close()
          }}
        />
      ) : (
        <SimpleInteractiveButton
          title={
            isPublicChosen ? 'Share link to public version' : 'Share link to original document'
          }
          onPress={() => share().catch(reportFailure)}
        />
      )}
    </View>
  )
}

/**
 * The ids have to agree with `initialValue` and with the comparison in `onChange`.
 */
const ORIGINAL_URL = { id: 'original', text: 'Share original URL' } as const
const PUBLIC_PAGE = { id: 'public', text: 'Share with annotations' } as const

function askToDisableLink(docId: string): void {
  showAlert(
    'Disable public link?',
    'Disabling this share link will prevent anyone with the link from accessing this document.',
    [
      {
        text: 'Disable public link',
        style: 'destructive',
        onPress: () => disableDocumentShare({ docId, ...BY_CLICK }).catch(reportFailure),
      },
      { text: 'Cancel', style: 'cancel' },
    ],
  )
}

/**
 * Takes failures of enabling and disabling. Those of the system's share sheet don't arrive here,
 * since `shareWithSystem` turns them into a toast itself.
 */
function reportFailure(error: unknown): void {
  logger.error('Could not change the public link', { error })
  createToast({ content: 'The public link could not be changed', category: 'error' })
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    options: { gap: 16, paddingTop: 16 },
    choice: { marginTop: 0 },
    description: {
      gap: 4,
      paddingVertical: 16,
      borderTopWidth: 1,
      borderBottomWidth: 1,
      borderColor: theme.borderSecondaryAlpha,
    },
    heading: { fontWeight: '500', textTransform: 'uppercase' },
    explanation: { lineHeight: 21 },
    disabled: { color: theme.textDisabled },
    disableButton: { padding: 10, backgroundColor: theme.buttonNeutralSubtleBackground },
    disableText: { color: theme.textError, fontSize: 16 },
  })
