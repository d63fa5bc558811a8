import { omit, uniqBy } from 'lodash-es'
import type { SpokenPlace } from '#/content-frame/messages'
import { accountNote } from '#/store/accountNote'

/**
 * What somebody has marked by their headphones while its text was not open, by document id. Only the page makes
 * highlights, so these wait until it shows the text, also across restarts.
 */
const getNote = () => accountNote<Record<string, SpokenPlace[]>>('markedByEar')

export function markForLater(docId: string, place: SpokenPlace): void {
  const marks = getNote().read()
  const places = [...(marks?.[docId] ?? []), place]
  getNote().write({
    ...marks,
    [docId]: uniqBy(places, ({ chunkId, paraIndex }) => `${chunkId} ${paraIndex}`),
  })
}

export function takeMarks(docId: string): SpokenPlace[] {
  const marks = getNote().read()
  if (!marks?.[docId]) {
    return []
  }
  getNote().write(omit(marks, docId))
  return marks[docId]
}
