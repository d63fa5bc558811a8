/*
 * Passes a document's address and its title, overridden or real, on to the system; without an
 * address it does nothing.
 */
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { shareWithSystem } from '#/reading/panels/sharing/shareWithSystem'

type SharedDocument = Pick<Document, 'url' | 'title' | 'overrides'>

/** The system's share sheet with the document's address. */
export async function openShareDocumentMenu(doc: SharedDocument): Promise<void> {
  if (doc.url) {
    // An empty title becomes undefined, so it counts as absent.
    const title = getDocumentOverrideOrReal(doc, 'title') || undefined
    await shareWithSystem({ text: doc.url, title })
  }
}
