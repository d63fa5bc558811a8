import { isEqual, uniq } from 'lodash-es'
import { DocumentLocation } from '#/foundations/documents/documentEnums'

/** The ways to set up a library, in order of preference when a stored one has to be repaired. */
export const VALID_DOCUMENT_LOCATIONS_VALUES: DocumentLocation[][] = [
  [
    DocumentLocation.Feed,
    DocumentLocation.Later,
    DocumentLocation.Shortlist,
    DocumentLocation.Archive,
  ],
  [DocumentLocation.Feed, DocumentLocation.New, DocumentLocation.Later, DocumentLocation.Archive],
  [DocumentLocation.Feed, DocumentLocation.Later, DocumentLocation.Archive],
]

/** The stored setting may come from any client: trust it only after this. */
export function fixBadDocumentLocationsValue(
  value: readonly string[] | null | undefined,
): DocumentLocation[] {
  const locations = uniq(value ?? [])
  const same = VALID_DOCUMENT_LOCATIONS_VALUES.find((valid) => isEqual(valid, locations))
  if (same) {
    return same
  }
  const anchor = locations.includes(DocumentLocation.New)
    ? DocumentLocation.New
    : DocumentLocation.Shortlist
  const closest = VALID_DOCUMENT_LOCATIONS_VALUES.find((valid) => valid.includes(anchor))
  if (!closest) {
    throw new Error("Can't find closest valid documentLocations value from their broken one")
  }
  return closest
}
