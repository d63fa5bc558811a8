import type { FilteredView } from '../../src/foundations/stateTypes'
import type { Claim } from './protocol'

/** Reading positions are told apart in so many steps. */
const DEPTH_STEPS = 20

export const documentClaim = (id: string): Claim => `document ${id}`
export const childClaim = (parentId: string, id: string): Claim => `child ${parentId} ${id}`
export const tagClaim = (id: string, name: string): Claim => `tag ${id} ${name}`
export const locationClaim = (id: string, location: unknown): Claim => `location ${id} ${location}`
/** It came with a feed, and nobody has saved it yet: it goes with the subscription. */
export const postClaim = (id: string): Claim => `post ${id}`
/** Somebody has moved it from the feed to the library, where it stays whatever becomes of the feed. */
export const savedClaim = (id: string): Claim => `saved ${id}`
/** A word in the note of a document. */
export const remarkClaim = (id: string, word: string): Claim => `remark ${id} ${word}`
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

/** Prompts are known as views are, by the operation that the start of their title names. */
export const getPromptKey = (title: string): string => /^o\d+/.exec(title)?.[0] ?? 'new'
export const promptClaim = (key: string): Claim => `prompt ${key}`
/** Each day's takes the place of the last one. */
export const digestClaim = (endsAt: unknown): Claim => `digest ${endsAt}`
/** The library has such a place for documents. */
export const placeClaim = (location: string): Claim => `place ${location}`

/** A value that means something as a whole, such as how a view is sorted: the later choice holds. */
export const choiceClaim = (kind: string, id: string, value: unknown): Claim =>
  `${kind} ${id} ${asWord(value)}`

function asWord(value: unknown): string {
  if (typeof value !== 'object' || value === null) {
    return String(value ?? '-').replaceAll(/\s+/g, '_')
  }
  const members = Object.entries(value).filter(([, member]) => member !== undefined)
  return (
    members
      .map(([name, member]) => `${name}:${asWord(member)}`)
      .sort()
      .join() || '-'
  )
}

/** Somebody has read up to this step of the document, or further. */
export const depthClaim = (id: string, depth: number): Claim =>
  `depth ${id} ${Math.floor(depth * DEPTH_STEPS)}`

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
    case 'location':
      return [documentClaim(id), placeClaim(detail!)]
    case 'sorted':
      return [viewClaim(id)]
    case 'prompt-title':
      return [promptClaim(id)]
    case 'page':
    case 'finished':
      return [digestClaim(id)]
    case 'places':
    case 'listening':
    case 'built-in-prompt':
      return []
    default:
      return detail === undefined ? [] : [documentClaim(id)]
  }
}
