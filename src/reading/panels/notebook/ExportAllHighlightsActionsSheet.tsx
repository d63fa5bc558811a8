/*
 * Exports a document's highlights as one text, to the clipboard or as a Markdown file for the
 * system's share sheet. Both rows go through exportWith, which fetches the text, passes it to the
 * chosen function and closes the sheet afterwards.
 */
import { exportHighlights } from '#/documents/highlights/exportHighlights'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { cacheDirectory, createDirectory, writeFileAsText } from '#/platform/files'
import { shareFile } from '#/platform/share'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { exportLatest } from '#/syncing/foreground/unsentChanges'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { CopyIcon, ShareIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

const logger = makeLogger('ExportAllHighlightsActionsSheet')

/** All highlights of a document as one text. */
export function ExportAllHighlightsActionsSheet({ id }: { id: string }) {
  // The sheet closes only after `use` has resolved. If there is no text, nothing is copied or
  // shared and the sheet stays open; after an error it stays open too, with a toast, so the person
  // can try again.
  const exportWith = async (use: (text: string) => Promise<void>) => {
    try {
      await exportLatest(async () => {
        const text = await exportHighlights(id)
        if (text) {
          await use(text)
          await setMobileSubmenuOpen(SubMenu.ExportAllHighlightActions, false)
        }
      })
    } catch (error) {
      logger.warn('Export failed', { error })
      createToast({ content: 'The highlights could not be exported', category: 'error' })
    }
  }
  return (
    <TitledSheet
      sheet={SubMenu.ExportAllHighlightActions}
      title="Export all highlights"
      openHeight={220}
    >
      <List>
        <SettingsButtonWithIcon
          title="Copy to clipboard"
          icon={CopyIcon}
          onPress={() => void exportWith(copyTextToClipboard)}
        />
        <SettingsButtonWithIcon
          title="Share highlights as .md"
          icon={ShareIcon}
          onPress={() => void exportWith(shareAsMarkdown)}
        />
      </List>
    </TitledSheet>
  )
}

async function shareAsMarkdown(text: string): Promise<void> {
  // The name is fixed, so each export goes to the same path instead of adding another file.
  const uri = `${cacheDirectory}export.md`
  await createDirectory(cacheDirectory)
  // Sharing gets only the path, so the text has to be written completely first.
  await writeFileAsText(uri, text)
  await shareFile(uri, { mimeType: 'text/markdown' })
}
