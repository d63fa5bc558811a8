import { throttle } from 'lodash-es'
import { useEffect, useState } from 'react'
import type { PageEvents } from '#/content-frame/messages'
import { updateDocument } from '#/documents/updateDocument'
import { makeLogger } from '#/foundations/logger'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'

const logger = makeLogger('useSavePlayedFile')

const SAVE_EVERY_MS = 6000

/** How far a sound or a film in a text was played, also while the phone is put away. */
export function useSavePlayedFile(openDocId: string | undefined): void {
  const [save] = useState(() => throttle(savePlayedFile, SAVE_EVERY_MS))
  useContentFrameEventListener('file-played', save, { evenWhenInactive: true })
  useEffect(() => {
    if (openDocId) {
      // Where the listener stopped, not where the last save found them.
      return () => void save.flush()
    }
  }, [save, openDocId])
}

function savePlayedFile({ docId, file }: PageEvents['file-played']): void {
  updateDocument(
    docId,
    (doc) => {
      doc.source_specific_data = { ...doc.source_specific_data, played_file: file }
    },
    { userInteraction: 'scroll', isUndoable: false, eventName: 'played-file-updated' },
  ).catch((error) => logger.error('The place in a sound was not saved', { error }))
}
