import { memo, startTransition, useEffect, useState } from 'react'
import { useIsFirstScreenDrawn } from '#/app/logged-in/useIsFirstScreenDrawn'
import { useForgetSavedLinks } from '#/documents/create/useForgetSavedLinks'
import { GlintcardModal } from '#/glintcards/GlintcardModal'
import { DocumentInboxActionsSheet } from '#/library/document-actions/DocumentInboxActionsSheet'
import { LibrarySheets } from '#/library/LibrarySheets'
import { TrashDocumentActionsSheet } from '#/library/trash/TrashDocumentActionsSheet'
import { SaveUrlFromClipboard } from '#/lists/clipboard/SaveUrlFromClipboard'
import { ConfigureHomeSheet } from '#/lists/home/ConfigureHomeSheet'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { DocumentNotesOrTagsSheet } from '#/reading/panels/notes/DocumentNotesOrTagsSheet'
import { ShareDocumentSheet } from '#/reading/panels/sharing/ShareDocumentSheet'
import { ReadingScreen } from '#/reading/ReadingScreen'
import { SettingsSheets } from '#/settings/SettingsSheets'
import { useMobileSubmenuOpen } from '#/store/sheets'
import { WhisperkindDocumentSheet } from '#/whisperkind/sheets/WhisperkindDocumentSheet'
import { WhisperkindHighlightSheet } from '#/whisperkind/sheets/WhisperkindHighlightSheet'
import { WhisperkindInputSheet } from '#/whisperkind/sheets/WhisperkindInputSheet'

/** Between two of them, touches and frames get their turn. */
const PAUSE_MS = 30

/** Functions, so that no module is run before its turn. */
const COMPONENTS = [
  () => <ReadingScreen />,
  () => <SaveUrlFromClipboard />,
  () => <ConfigureHomeSheet />,
  () => <LibrarySheets />,
  () => <DocumentNotesOrTagsSheet />,
  () => <DocumentInboxActionsSheet />,
  () => <TrashDocumentActionsSheet />,
  () => <ShareDocumentSheet />,
  () => <SettingsSheets />,
  () => <WhisperkindHighlightSheet />,
  () => <WhisperkindDocumentSheet openDocumentId={useCurrentlyReadingDocumentId()} />,
  () => <WhisperkindInputSheet />,
  () => <GlintcardModal />,
  () => {
    useForgetSavedLinks()
    return null
  },
].map((Component) => memo(Component))

/**
 * What is there on every screen of a signed-in person, mounted once: the reading screen, and sheets
 * that stay closed until the sheet state opens them. They come one by one once the first screen
 * stands, and at once for a person who is quicker than that.
 */
export function MountedComponents() {
  const [count, setCount] = useState(0)
  const isSheetOpen = useMobileSubmenuOpen()
  const isReading = useCurrentlyReadingDocumentId() !== null
  const needed = isSheetOpen ? COMPONENTS.length : Number(isReading)
  if (count < needed) {
    setCount(needed)
  }
  const isFirstScreenDrawn = useIsFirstScreenDrawn()
  useEffect(() => {
    if (isFirstScreenDrawn && count < COMPONENTS.length) {
      const timer = setTimeout(() => startTransition(() => setCount(count + 1)), PAUSE_MS)
      return () => clearTimeout(timer)
    }
  }, [isFirstScreenDrawn, count])
  // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows at its end
  return COMPONENTS.slice(0, count).map((Component, index) => <Component key={index} />)
}
