/*
 * Asks for confirmation and then deletes for good the documents that were in the trash when the
 * button was pressed. The press starts looking up their ids and shows the alert; confirming hands
 * those ids on to be cleared. A new revalidation token then makes the trash queries run again.
 */
import { StyleSheet, TouchableOpacity } from 'react-native'
import { database } from '#/database/database'
import { makeLogger } from '#/foundations/logger'
import { DisplayTheme } from '#/foundations/screenEnums'
import { regenerateTrashRevalidationToken } from '#/library/trash/regenerateTrashRevalidationToken'
import { showAlert } from '#/platform/alerts'
import { createToast } from '#/store/toasts'
import { TrashIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme, useThemeType } from '#/ui/theming'

const logger = makeLogger('EmptyTrashButton')

/** What another device deletes while the question stands was not asked about. */
async function emptyTrash(idsAskedAbout: Promise<string[]>): Promise<void> {
  // The ids are awaited inside the try, so a failed lookup ends in the same log entry and toast as
  // a failed deletion.
  try {
    await database.collections.documents.clearDeleted(await idsAskedAbout)
  } catch (error) {
    logger.error('Could not empty the trash', { error })
    createToast({ content: 'Failed to empty trash. Please try again.', category: 'error' })
    // The token is left alone after a failure; only a completed deletion asks for the list and
    // count again.
    return
  }
  await regenerateTrashRevalidationToken({ userInteraction: 'tap' })
}

export function EmptyTrashButton({ deletedCount }: { deletedCount: number }) {
  const theme = useTheme()
  const isDark = useThemeType() === DisplayTheme.Dark
  const ask = () => {
    // The lookup starts before the alert, which opens without waiting for it. Started in onPress
    // instead, it would also take in documents deleted while the alert was open.
    const idsAskedAbout = database.collections.documents.findDeletedIds()
    // The count serves only the wording, with 1 in the singular. What gets deleted is decided by
    // the ids.
    showAlert(
      deletedCount === 1
        ? 'Are you sure you want to delete the document in the Trash?'
        : `Are you sure you want to delete all ${deletedCount} documents in the Trash?`,
      "You can't undo this action.",
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Delete',
          style: 'destructive',
          onPress: () => void emptyTrash(idsAskedAbout),
        },
      ],
    )
  }
  return (
    <TouchableOpacity
      role="button"
      onPress={ask}
      style={[styles.button, { backgroundColor: isDark ? theme.red20 : theme.red97 }]}
    >
      <SvgIcon svg={TrashIcon} color={theme.danger} width={20} height={20} />
      <ThemedText size={15} style={[styles.label, { color: theme.danger }]}>
        Empty Trash
      </ThemedText>
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    left: 16,
    bottom: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderRadius: 28,
  },
  label: { fontWeight: '500' },
})
