import type { Claim, Library } from './protocol'

/** Reading positions are told apart in so many steps. */
const DEPTH_STEPS = 20

export const documentClaim = (id: string): Claim => `document ${id}`
export const childClaim = (parentId: string, id: string): Claim => `child ${parentId} ${id}`
export const tagClaim = (id: string, name: string): Claim => `tag ${id} ${name}`
export const viewClaim = (name: string): Claim => `view ${name}`
export const locationClaim = (id: string, location: unknown): Claim => `location ${id} ${location}`
/** The note of a document. */
export const remarkClaim = (id: string, text: unknown): Claim => `remark ${id} ${text || '-'}`
/** A word in the note of a highlight. */
export const wordClaim = (id: string, word: string): Claim => `word ${id} ${word}`

/** Who has read that far has also read all before it. */
export const depthClaims = (id: string, depth: number): Claim[] =>
  Array.from({ length: Math.floor(depth * DEPTH_STEPS) + 1 }, (_, step) => `depth ${id} ${step}`)

export const splitIntoWords = (text: unknown): string[] => String(text ?? '').match(/\w+/g) ?? []

/** The document that a claim tells something of; none for the claim that there is such a document. */
export function getOwner(claim: Claim): string | undefined {
  const [, id, detail] = claim.split(' ')
  return detail === undefined ? undefined : id
}

/** All that is true of a library. */
export function listClaims({ documents, filteredViews = {} }: Library): Set<Claim> {
  const ofDocuments = Object.entries(documents).flatMap(([id, document]) => {
    const children = document.children ?? []
    const notes = children.map((child) => documents[child]).filter((it) => it?.category === 'note')
    const depth = document.readingPosition?.scrollDepth
    return [
      documentClaim(id),
      locationClaim(id, document.triage_status),
      remarkClaim(id, document.notes),
      ...children.map((child) => childClaim(id, child)),
      ...Object.keys(document.tags ?? {}).map((name) => tagClaim(id, name)),
      ...notes.flatMap((note) => splitIntoWords(note!.content)).map((word) => wordClaim(id, word)),
      ...(typeof depth === 'number' ? depthClaims(id, depth) : []),
    ]
  })
  return new Set([
    ...ofDocuments,
    ...Object.values(filteredViews).map(({ name }) => viewClaim(name)),
  ])
}
