/*
 * Checks, case by case, which texts and which share of a first download are shown. Totals are
 * strings because a trailing `+` marks a number that isn't final.
 */
import { expect, test } from 'vitest'
import { getDownloadProgress, getLoadingTexts } from '#/app/downloadProgress'
import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'

const { HasNotStarted, DownloadingDocuments, AddingDocumentsToDatabase, Done, Failed } =
  PersistentStateLoadingState

test.each([
  [HasNotStarted, '0', 0, ''],
  [DownloadingDocuments, '0', 0, 'Downloading your library'],
  [DownloadingDocuments, '1200+', 300, 'Downloaded 1200+ documents'],
  [AddingDocumentsToDatabase, '1200+', 300, 'Indexed 300 of 1200+ documents'],
  [Done, '1200', 1200, ''],
  [Failed, '1200+', 300, ''],
])('state %i with %s documents, %i of them written: "%s"', (state, total, added, detail) => {
  const texts = getLoadingTexts({
    persistentStateLoadingState: state,
    persistentStateTotalDocumentsToAddCount: total,
    persistentStateNumberOfDocumentsAdded: added,
  })
  // An empty `detail` makes `&&` yield an empty title too: both texts are there or neither is.
  expect(texts).toEqual({ title: detail && 'Setting up Ombrel', detail })
})

// Null stands for no share to tell, which also spares a total of 0 the division.
test.each([
  ['0', 0, null],
  ['1200+', 300, null],
  ['1200', 300, 0.25],
])('of %s documents %i are written: %s', (total, added, progress) => {
  expect(getDownloadProgress(total, added)).toBe(progress)
})
