import { omit } from 'lodash-es'
import type { SpokenPlace } from '#/content-frame/messages'
import { accountNote } from '#/store/accountNote'

/**
 * What somebody has marked by their headphones while its text was not open, by document id. Only the page makes
 * highlights, so these wait until it shows the text, also across restarts.
 */
const getNote = () => accountNote<Record<string, SpokenPlace[]>>('markedByEar')

export const getMarks = (docId: string): SpokenPlace[] => getNote().read()?.[docId] ?? []

const setMarks = (docId: string, marks: SpokenPlace[]) =>
  getNote().write({ ...omit(getNote().read(), docId), ...(marks.length > 0 && { [docId]: marks }) })

export const markForLater = (docId: string, place: SpokenPlace): void =>
  setMarks(docId, [...withoutMark(docId, place), place])

/** Once the page has highlighted it. */
export const forgetMark = (docId: string, place: SpokenPlace): void =>
  setMarks(docId, withoutMark(docId, place))

const withoutMark = (docId: string, { chunkId, paraIndex }: SpokenPlace) =>
  getMarks(docId).filter((it) => it.chunkId !== chunkId || it.paraIndex !== paraIndex)
