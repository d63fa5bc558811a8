import { throttle } from 'lodash-es'
import { useEffect, useState } from 'react'
import type { PageEvents } from '#/content-frame/messages'
import { updateDocument } from '#/documents/updateDocument'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { usePush } from '#/reading/page/pageState'

const logger = makeLogger('useSavePlayedFile')

const SAVE_EVERY_MS = 6000

/** How far a sound or a film in a text was played, also while the phone is put away, or on another device. */
export function useSavePlayedFile(doc: Document | null, isLoaded: boolean): void {
  const [ownPlaces] = useState(() => new Set<number>())
  const [save] = useState(() =>
    throttle((event: PageEvents['file-played']) => {
      ownPlaces.add(event.file.seconds)
      savePlayedFile(event)
    }, SAVE_EVERY_MS),
  )
  const docId = doc?.id
  useContentFrameEventListener(
    'file-played',
    (event) => {
      // A text that is being closed tells of one more moment.
      if (event.docId === docId) {
        save(event)
      }
    },
    { evenWhenInactive: true },
  )
  useEffect(() => {
    if (docId) {
      return () => {
        // Where the listener stopped, not where the last save found them.
        save.flush()
        ownPlaces.clear()
      }
    }
  }, [save, ownPlaces, docId])

  const { url = '', seconds = 0 } = doc?.source_specific_data?.played_file ?? {}
  // The page knows better where it is itself.
  const isNews = url !== '' && !ownPlaces.has(seconds)
  usePush(isLoaded && isNews, () => contentFrame.setPlayedFile({ url, seconds }), [url, seconds])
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
