import { difference, groupBy, sortBy, uniqWith } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { getPdfPlace } from '#/foundations/documents/pdfPlaces'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { mayCover } from '#/syncing/background/twoDevices/findHeir'
import { isInTrash } from '#/syncing/background/twoDevices/findUnseen'
import { passOn } from '#/syncing/background/twoDevices/keepHighlight'

/**
 * The highlights that two devices have made of one passage lie on each other, and only the upper one can be
 * touched. The first stays, with the notes and tags of both. `server`: what has changed there since the last pull.
 */
export function joinSamePassages(server: Record<string, Document>): JsonPatchOperation[] {
  const highlights = Object.values(server).filter(
    (it): it is Highlight =>
      it.category === Category.Highlight &&
      !it.deleted_at &&
      Boolean((it as Highlight).location || getPdfPlace(it)) &&
      !isInTrash(it, server),
  )
  const ofPassages = groupBy(sortBy(highlights, 'id'), ({ parent, location, content }) =>
    JSON.stringify([parent, location, content]),
  )
  return Object.values(ofPassages).flatMap((highlights) => {
    // The location says it all, but a PDF has none.
    const staying = uniqWith(highlights, mayCover)
    return difference(highlights, staying).flatMap((highlight): JsonPatchOperation[] => {
      const { id, tags = {} } = highlight
      const first = staying.find((it) => mayCover(highlight, it))!
      const notes = Object.values(server).filter((it) => it.parent === id && !it.deleted_at)
      return [...passOn({ notes, tags }, first), { op: 'remove', path: `/documents/${id}` }]
    })
  })
}
