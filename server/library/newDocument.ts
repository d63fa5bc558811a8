import { ulid } from 'ulid'
import type { Category, Document, DocumentLocation, DocumentTag, State } from './documentTypes'

/** The members that every saved item has, whatever it is. */
export function newDocument(
  fields: Partial<Document> & { category: Category; triage_status: DocumentLocation },
): Document {
  const savedAt = fields.saved_at ?? Date.now()
  return {
    id: fields.id ?? ulid().toLowerCase(),
    saved_at: savedAt,
    saved_at_history: [savedAt],
    last_status_update: savedAt,
    children: [],
    tags: {},
    source_specific_data: {},
    ...fields,
    // A Mac takes the letters of file names apart, and nobody types them like that.
    ...(fields.title && { title: fields.title.normalize() }),
  }
}

/** Where a saved page goes: the inbox where the account has one. */
export function firstLibraryLocation({ settings }: State): DocumentLocation {
  return settings?.documentLocations?.find((location) => location !== 'feed') ?? 'later'
}

/** Names that differ only in case are one tag. Apps can't patch a record with the key "__proto__". */
export const makeTags = (
  names: string[],
  { created = Date.now(), type = 'manual' }: Partial<DocumentTag> = {},
): Record<string, DocumentTag> =>
  Object.fromEntries(
    names
      .map((name): [string, DocumentTag] => [name.toLowerCase(), { name, created, type }])
      .filter(([key]) => key !== '__proto__'),
  )
