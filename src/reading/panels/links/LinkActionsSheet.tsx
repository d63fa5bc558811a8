/*
 * Shows the actions for a tapped link, driven wholly by global state. The link's address and its
 * optional picture are read from the store, and a flag for this submenu decides whether the sheet
 * is open. A press starts its action without waiting for it and then closes the sheet, which also
 * clears the address and the picture. Saving therefore goes on after the sheet has gone and
 * reports its result in a toast.
 */
import { StyleSheet, View } from 'react-native'
import { saveNewDocument } from '#/documents/create/createDocument'
import { Spacing } from '#/foundations/layout/spacing'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { isValidHttpUrl } from '#/foundations/text/urls'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { shareWithSystem } from '#/reading/panels/sharing/shareWithSystem'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import {
  setLinkActionUrl,
  setMobileDocumentImageModalData,
  setMobileImageModalDataLinkAction,
} from '#/store/transientState'
import { background } from '#/syncing/gates/background'
import { ExternalLinkIcon, GlobeIcon, ImageIcon, SavedIcon, ShareIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { openUrl } from '#/ui/openUrl'
import { SvgIcon } from '#/ui/SvgIcon'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { SubjectTopRow } from '#/ui/sheet/SubjectTopRow'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

const logger = makeLogger('LinkActionsSheet')

/** Polls of the server's state while it reads the saved page. */
const POLLS_FOR_SAVING = 30

/**
 * Serves the sheet's own closing and the rows alike. It resets the address and the picture along
 * with the flag, so that a later link without a picture doesn't show the last one's.
 */
function close(): void {
  void setMobileSubmenuOpen(SubMenu.LinkActions, false)
  void setLinkActionUrl(null)
  void setMobileImageModalDataLinkAction(null)
}

/** What can be done with a link that was tapped in the text, and with a picture inside it. */
export function LinkActionsSheet() {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  // With no link in the store this is an empty string, which andClose takes as nothing to act on.
  const url = globalState(({ linkActionsUrl }) => linkActionsUrl) ?? ''
  // A picture adds a second list with one row, so the sheet opens at 330 instead of 280.
  const image = globalState((state) => state.mobileImageModalDataLinkAction)
  const saveLink = useSaveLink()
  // The action is called before close() clears the store, and its promise is dropped, so an action
  // has to deal with its own failures.
  const andClose = (action: () => unknown) => () => {
    if (url) {
      void action()
      close()
    }
  }
  return (
    <BottomSheet
      isOpen={useMobileSubmenuOpen(SubMenu.LinkActions)}
      label="Link actions"
      onClose={close}
      openHeight={image ? 330 : 280}
      showGrabber={false}
      topRowComponent={
        <SubjectTopRow
          icon={
            <View style={styles.globe}>
              <SvgIcon svg={GlobeIcon} color={theme.toastText} width={20} height={20} />
            </View>
          }
          title={url}
          onClose={close}
        />
      }
    >
      <View style={styles.body}>
        <List>
          {isValidHttpUrl(url) ? (
            <SettingsButtonWithIcon
              title="Save"
              icon={SavedIcon}
              onPress={andClose(() => saveLink(url))}
            />
          ) : null}
          <SettingsButtonWithIcon
            title="Open"
            icon={ExternalLinkIcon}
            onPress={andClose(() => openUrl(url))}
          />
          <SettingsButtonWithIcon
            title="Share"
            icon={ShareIcon}
            onPress={andClose(() => shareWithSystem({ text: url }))}
          />
        </List>
        {image ? (
          <List>
            <SettingsButtonWithIcon
              title="Preview image"
              icon={ImageIcon}
              onPress={() => {
                // This row doesn't use andClose, as it needs the picture and not the address. The
                // picture is handed to the viewer's own state because close() sets the link's copy
                // to null.
                void setMobileDocumentImageModalData(image)
                close()
              }}
            />
          </List>
        ) : null}
      </View>
    </BottomSheet>
  )
}

/**
 * The returned function catches a failed save itself, so its promise resolves either way and the
 * caller may ignore it.
 */
function useSaveLink(): (url: string) => Promise<void> {
  const { navigateToDocById } = useDocumentNavigation()
  return async (url) => {
    try {
      const { id } = await saveNewDocument(
        { source: 'Ombrel in app link save', url },
        { userInteraction: 'click' },
      )
      // Not awaited, so the toast appears as soon as the document is saved.
      void background.pollLatestState(POLLS_FOR_SAVING)
      createToast({
        content: 'Saved to Library',
        buttonText: 'Open',
        onButtonClick: () => void navigateToDocById(id),
        duration: 5000,
      })
    } catch (error) {
      logger.error('Could not save a link', { error })
      createToast({ content: 'The link could not be saved', category: 'error' })
    }
  }
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    globe: {
      width: 32,
      height: 32,
      borderRadius: 8,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: theme.secondaryText,
    },
    body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
  })
