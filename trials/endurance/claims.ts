import type { FilteredView } from '../../src/foundations/stateTypes'
import type { Claim, Library } from './protocol'

/** Reading positions are told apart in so many steps. */
const DEPTH_STEPS = 20

export const documentClaim = (id: string): Claim => `document ${id}`
export const childClaim = (parentId: string, id: string): Claim => `child ${parentId} ${id}`
export const tagClaim = (id: string, name: string): Claim => `tag ${id} ${name}`
export const locationClaim = (id: string, location: unknown): Claim => `location ${id} ${location}`
/** The note of a document. */
export const remarkClaim = (id: string, text: unknown): Claim => `remark ${id} ${text || '-'}`
/** A word in the note of a highlight. */
export const wordClaim = (id: string, word: string): Claim => `word ${id} ${word}`

/** These hold while any highlight of the document has the word in its text or note, or has the tag. */
export const passageClaim = (id: string, word: string): Claim => `passage ${id} ${word}`
export const commentClaim = (id: string, word: string): Claim => `comment ${id} ${word}`
export const labelClaim = (id: string, name: string): Claim => `label ${id} ${name}`

/** A view gets its id only as it is saved; those of the run are known by the start of their name. */
export const getViewKey = ({ id, name }: FilteredView): string => /^o\d+/.exec(name)?.[0] ?? id

export const viewClaim = (key: string): Claim => `view ${key}`
export const viewNameClaim = (key: string, name: string): Claim =>
  `view-name ${key} ${splitIntoWords(name).join('-')}`
export const homeClaim = (key: string): Claim => `home ${key}`
export const folderClaim = (key: string): Claim => `folder ${key}`
/** Feeds are known by their ids. */
export const feedClaim = (id: string): Claim => `feed ${id}`
export const feedNameClaim = (id: string, name: string): Claim =>
  `feed-name ${id} ${splitIntoWords(name).join('-')}`
export const pinnedClaim = (id: string): Claim => `pinned ${id}`
export const filedClaim = (folderKey: string, feedId: string): Claim =>
  `filed ${folderKey} ${feedId}`

/** Who has read that far has also read all before it. */
export const depthClaims = (id: string, depth: number): Claim[] =>
  Array.from({ length: Math.floor(depth * DEPTH_STEPS) + 1 }, (_, step) => `depth ${id} ${step}`)

export const splitIntoWords = (text: unknown): string[] => String(text ?? '').match(/\w+/g) ?? []

/** That there is what a claim tells something of; nothing for such a claim itself. */
export function getOwners(claim: Claim): Claim[] {
  const [kind, id = '', detail] = claim.split(' ')
  switch (kind) {
    case 'view-name':
    case 'home':
    case 'folder':
      return [viewClaim(id)]
    case 'filed':
      return [viewClaim(id), folderClaim(id), feedClaim(detail!)]
    case 'feed-name':
    case 'pinned':
      return [feedClaim(id)]
    case 'child':
      return [documentClaim(id), documentClaim(detail!)]
    default:
      return detail === undefined ? [] : [documentClaim(id)]
  }
}

/** All that is true of a library. */
export const listClaims = (library: Library): Set<Claim> =>
  new Set([...listClaimsOfDocuments(library), ...listClaimsOfState(library)])

function listClaimsOfDocuments({ documents }: Library): Claim[] {
  const listChildren = ({ children = [] }: Library['documents'][string], category: string) =>
    children.flatMap((id) => (documents[id]?.category === category ? documents[id] : []))
  const listWordsOfNotes = (document: Library['documents'][string]) =>
    listChildren(document, 'note').flatMap(({ content }) => splitIntoWords(content))

  return Object.entries(documents).flatMap(([id, document]) => {
    const depth = document.readingPosition?.scrollDepth
    return [
      documentClaim(id),
      locationClaim(id, document.triage_status),
      remarkClaim(id, document.notes),
      ...(document.children ?? []).map((child) => childClaim(id, child)),
      ...Object.keys(document.tags ?? {}).map((name) => tagClaim(id, name)),
      ...listWordsOfNotes(document).map((word) => wordClaim(id, word)),
      ...(typeof depth === 'number' ? depthClaims(id, depth) : []),
      ...listChildren(document, 'highlight').flatMap((highlight) => [
        ...listPassages(highlight).map((word) => passageClaim(id, word)),
        ...listWordsOfNotes(highlight).map((word) => commentClaim(id, word)),
        ...Object.keys(highlight.tags ?? {}).map((name) => labelClaim(id, name)),
      ]),
    ]
  })
}

/** The text of a highlight names the operations that made its parts: "[o12] [o40]". */
export const listPassages = ({ content }: { content?: string }): string[] =>
  content?.match(/(?<=\[)o\d+(?=\])/g) ?? []

export function listClaimsOfState(state: Omit<Library, 'documents'>): Claim[] {
  const { filteredViews = {}, rssFeeds = {}, rssFoldersAndItems = [], home } = state
  const keyOf = (id: string) => (filteredViews[id] ? getViewKey(filteredViews[id]) : id)
  return [
    ...Object.values(filteredViews).flatMap((view) => [
      viewClaim(getViewKey(view)),
      viewNameClaim(getViewKey(view), view.name),
    ]),
    ...Object.values(home?.views ?? []).map((id) => homeClaim(keyOf(id))),
    ...Object.entries(rssFeeds).flatMap(([id, { name }]) => [
      feedClaim(id),
      feedNameClaim(id, name),
    ]),
    ...rssFoldersAndItems.flatMap((entry) =>
      'rssSourceId' in entry
        ? [pinnedClaim(entry.rssSourceId)]
        : [
            folderClaim(keyOf(entry.filteredViewId)),
            ...Object.values(entry.childrenRssItems ?? []).map(({ rssSourceId }) =>
              filedClaim(keyOf(entry.filteredViewId), rssSourceId),
            ),
          ],
    ),
  ]
}
