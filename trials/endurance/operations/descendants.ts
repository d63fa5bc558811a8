/*
 * Lists the claims that go when documents or highlights go, for the operations that delete, merge
 * or rewrite them. listWithDescendants walks down the tree and covers the documents and the words
 * of their notes, while listShown covers what a highlight contributes to its parent. A deletion
 * that takes a highlight out of its document needs both, read before it acts.
 */
import { database } from '#/database/database'
import { getDocuments } from '#/documents/stateGetters'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import {
  commentClaim,
  documentClaim,
  labelClaim,
  passageClaim,
  splitIntoWords,
  wordClaim,
} from '../claims'
import { listPassages } from '../listClaims'
import type { Claim } from '../protocol'

export const listWords = ({ parent, content }: Document): Claim[] =>
  splitIntoWords(content).map((word) => wordClaim(parent!, word))

/** A document goes with its highlights, and these with their notes, also with those that they don't list. */
export async function listWithDescendants(documents: Document[]): Promise<Claim[]> {
  // Finds notes by their parent, since a note may be missing from the children of its highlight.
  const noteIds = await database.collections.documents.findIds({
    selector: { parent: { $in: documents.map(({ id }) => id) }, category: Category.Note },
  })
  // A note found both ways would otherwise be fetched and listed twice.
  const childIds = [
    ...new Set([...documents.flatMap(({ children }) => children ?? []), ...noteIds]),
  ]
  return [
    ...documents.flatMap((document) => [
      documentClaim(document.id),
      ...(document.category === Category.Note ? listWords(document) : []),
    ]),
    ...(childIds.length > 0 ? await listWithDescendants(await getDocuments(childIds)) : []),
  ]
}

export const readWordsOfNotes = async ({ children = [] }: Highlight): Promise<string[]> =>
  (await getDocuments(children)).flatMap(({ content }) => splitIntoWords(content))

/** What a highlight shows in its document. */
export const listShown = async (highlight: Highlight): Promise<Claim[]> => [
  ...listPassages(highlight).map((word) => passageClaim(highlight.parent, word)),
  ...(await readWordsOfNotes(highlight)).map((word) => commentClaim(highlight.parent, word)),
  ...Object.keys(highlight.tags ?? {}).map((name) => labelClaim(highlight.parent, name)),
]
