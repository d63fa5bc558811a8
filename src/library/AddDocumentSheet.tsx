/*
 * Shows a sheet where a link can be typed, pasted or retried, and which also leads to discovery
 * and file upload. The field shows the typed text if there is any, and otherwise the latest link
 * whose saving failed. Adding cleans and checks that text, closes the sheet and then creates the
 * document, while cancelling an emptied field gives up the failed link. Closing resets the typed
 * text, so the next opening starts from the failed link again.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { createDocumentFromUrl } from '#/documents/create/createDocumentFromUrl'
import { uploadFile } from '#/documents/create/uploadFile'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { isOneHttpUrl, leaveReadingView } from '#/foundations/text/urls'
import { readClipboardText } from '#/platform/clipboard'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { forgetLink, useUnsavedLinks } from '#/store/unsavedLinks'
import { CopyIcon, DownloadIcon, GlobeIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { ThemedTextInput } from '#/ui/text/ThemedTextInput'

const logger = makeLogger('AddDocumentSheet')

const close = () => void setMobileSubmenuOpen(SubMenu.AddDocument, false)

/** Brings a web page or files into the library. */
export function AddDocumentSheet() {
  const [typedUrl, setTypedUrl] = useState<string>()
  /** Waits here for another try. */
  const failedUrl = useUnsavedLinks().findLast(({ hasFailed }) => hasFailed)?.url ?? ''
  // Falls back on undefined alone. Once the person empties the field, typedUrl is '' and the field
  // stays empty, where `||` would bring the failed link straight back and make it impossible to
  // remove.
  const url = typedUrl ?? failedUrl
  const navigation = useNavigation()
  const add = async () => {
    // The check and the request both use this result and not the raw text, so what is validated is
    // exactly what gets saved.
    const address = leaveReadingView(url)
    if (!isOneHttpUrl(address)) {
      createToast({ content: 'Please, enter a valid URL', category: 'error' })
      return
    }
    // Comes after the check, so an invalid link leaves the sheet open with its text, and before
    // the request, so nobody waits on an open sheet.
    close()
    await createDocumentFromUrl({ url: address })
  }
  const cancel = () => {
    // Only who empties the field gives up the link that waited there.
    if (url === '') {
      forgetLink(failedUrl)
    }
    close()
  }
  const paste = async () => {
    // Text copied as "a", a line break and "b" becomes "a b". Nothing is submitted here: the text
    // counts as typed, and `add` checks it later.
    try {
      // The field has one line, and would join several.
      setTypedUrl((await readClipboardText()).trim().replace(/\s+/g, ' '))
    } catch (error) {
      logger.warn('Could not read the clipboard', { error })
      createToast({ content: 'The clipboard could not be read', category: 'error' })
    }
  }
  const discover = () => {
    navigation.navigate('LoggedInRootContainer', { screen: 'DiscoverMarlowickItems' })
    close()
  }
  return (
    <TitledSheet
      sheet={SubMenu.AddDocument}
      title="Add document"
      openHeight={350}
      leftButtonText="Cancel"
      onLeftButtonPress={cancel}
      rightButtonText="Add"
      onRightButtonPress={() => void add()}
      onClose={() => setTypedUrl(undefined)}
      holdsTyped={Boolean(typedUrl)}
      // A touch on "Add" that slips is still one.
      disablePanHandlers={Boolean(url)}
    >
      <ThemedTextInput
        autoFocus
        // The phone's own "Paste" would join the next link to the one that waits.
        selectTextOnFocus={typedUrl === undefined}
        value={url}
        onChangeText={setTypedUrl}
        onSubmitEditing={() => void add()}
        placeholder="Add link"
        aria-label="Link"
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
        style={{ marginTop: 16 }}
      />
      <List>
        <ListActionItem
          label="Paste from clipboard"
          icon={CopyIcon}
          iconPosition="left"
          onPress={() => void paste()}
        />
        <ListActionItem
          label="Discover new documents"
          icon={GlobeIcon}
          iconPosition="left"
          onPress={discover}
        />
        <ListActionItem
          label="Upload a file"
          icon={DownloadIcon}
          iconPosition="left"
          onPress={() => void uploadFile()}
        />
      </List>
    </TitledSheet>
  )
}
