import { isDeepStrictEqual } from 'node:util'
import { log } from '../log'
import { moveHighlights } from '../saving/moveHighlights'
import type { Document } from './documentTypes'
import { EventOutcome, type Library, type LibraryDraft } from './library'
import { PatchMisfit, type PatchOperation, parsePointer, patchJson } from './patchJson'

export interface UserEvent {
  id: string
  name: string
  dataUpdates?: { forwardPatch?: PatchOperation[] }
}

/** These bring deleted documents back, each as a whole and as their device last knew it. */
const RESTORING_EVENT = /^(undo-|redo-|document-recovered$|lost-links-restored$)/

/**
 * Applies what an app did, once each event. Nothing in an event makes this fail: the app would
 * send the same batch for ever and take no news meanwhile.
 *
 * @returns The documents that somebody has opened, or moved within the library or to it, to read them.
 */
export function applyUserEvents(library: Library, events: UserEvent[]): string[] {
  let idsToRead: string[] = []
  library.change((draft) => {
    for (const event of events) {
      if (!event || library.events.has(event.id) || draft.events.has(event.id)) {
        continue
      }
      draft.events.set(event.id, EventOutcome.Applied)
      const patch = event.dataUpdates?.forwardPatch
      const movedIds = new Set<string>()
      for (const operation of Array.isArray(patch) ? patch : []) {
        try {
          const [collection, id = '', field] = parsePointer(operation.path)
          if (operation.op !== 'test') {
            if (collection !== 'documents' || !movedIds.has(id)) {
              applyOperation(draft, operation, RESTORING_EVENT.test(event.name))
            }
          } else if (!holds(draft, operation)) {
            if (field !== 'triage_status') {
              draft.events.set(event.id, EventOutcome.PassedOver)
              break
            }
            // Many documents are moved at once. One that is elsewhere by now stays there, and holds up no other.
            movedIds.add(id)
          }
        } catch (error) {
          log.warn(`Left out a change of "${event.name}": ${(error as Error).message}`, {
            op: operation?.op,
            path: operation?.path,
          })
        }
      }
    }
    // A device that was offline may have counted in a text that has grown since.
    const documents = [...draft.documents.values()]
    moveHighlights(
      draft,
      documents.filter(({ id, location }) => location !== library.anyDocument(id)?.location),
    )
    const openedId = draft.state.get('currentlyReadingId')
    idsToRead = documents
      .filter(({ id, triage_status }) => {
        const isInLibrary = triage_status !== 'feed' && triage_status !== 'archive'
        return isInLibrary && triage_status !== library.anyDocument(id)?.triage_status
      })
      .map(({ id }) => id)
    if (typeof openedId === 'string' && !idsToRead.includes(openedId)) {
      idsToRead.push(openedId)
    }
  })
  return idsToRead
}

/** Only these are compared with a limit, written "<0.5": a text may begin with "<" itself. */
const LIMITED_FIELDS = ['scrollDepth', 'deleted_at']

/** What has no value yet counts as 0, or as an empty list or text. */
function holds(draft: LibraryDraft, { path, value }: PatchOperation): boolean {
  const [collection = '', ...keys] = parsePointer(path)
  let found: unknown =
    collection === 'documents' ? draft.readDocument(keys.shift() ?? '') : draft.member(collection)
  for (const key of keys) {
    found = (found as Record<string, unknown> | null | undefined)?.[key]
  }
  return LIMITED_FIELDS.includes(keys.at(-1) ?? '') && typeof value === 'string'
    ? Number(found ?? 0) < Number(value.slice(1))
    : isDeepStrictEqual(found ?? (Array.isArray(value) ? [] : value === '' ? '' : found), value)
}

function applyOperation(
  draft: LibraryDraft,
  operation: PatchOperation,
  isRestoring: boolean,
): void {
  const [collection, id, ...keys] = parsePointer(operation.path)
  if (collection === undefined) {
    throw new PatchMisfit('the path names no member')
  }
  if (collection !== 'documents') {
    const root = { [collection]: draft.member(collection) }
    const feedsBefore = collection === 'rssFeeds' ? { ...draft.member(collection) } : {}
    patchJson(root, id === undefined ? [collection] : [collection, id, ...keys], operation)
    draft.putMember(collection, root[collection])
    if (collection === 'rssFeeds') {
      takePostsAlong(draft, feedsBefore)
    }
  } else if (id === undefined) {
    throw new PatchMisfit('the documents can only be changed one by one')
  } else if (keys.length === 0) {
    applyToWholeDocument(draft, id, operation, isRestoring)
  } else {
    const document = draft.document(id)
    if (!document) {
      throw new PatchMisfit('there is no such document')
    }
    if (operation.value === 0 || operation.value === 1) {
      noticeNumberForBoolean(operation.path)
    }
    patchJson(document as unknown as Record<string, unknown>, keys, operation)
  }
}

const isUnsaved = ({ triage_status = 'feed' }: Document): boolean => triage_status === 'feed'

const isAnnotated = (draft: LibraryDraft, { children = [], notes, tags = {} }: Document): boolean =>
  Boolean(notes) ||
  Object.keys(tags).length > 0 ||
  children.map((id) => draft.readDocument(id)).some((it) => it && !it.deleted_at)

/**
 * Posts that nobody has saved go with their subscription, and come back with it; those with highlights, notes or tags
 * go to the Archive instead. An app does so only to what it knows.
 */
function takePostsAlong(draft: LibraryDraft, feedsBefore: object): void {
  const feeds = draft.member('rssFeeds') ?? {}
  for (const feedId of Object.keys(feedsBefore).filter((it) => !Object.hasOwn(feeds, it))) {
    // Later than what somebody has deleted just before, which stays away.
    const endedAt = Date.now() + 1
    draft.endedFeeds.set(feedId, endedAt)
    for (const { id } of draft.readPosts(feedId).filter((it) => isUnsaved(it) && !it.deleted_at)) {
      const post = draft.document(id)!
      if (isAnnotated(draft, post)) {
        post.triage_status = 'archive'
        post.saved_from_feed_at = endedAt
        post.last_status_update = endedAt
      } else {
        post.deleted_at = endedAt
      }
    }
  }
  for (const feedId of Object.keys(feeds).filter((it) => !Object.hasOwn(feedsBefore, it))) {
    const endedAt = draft.readEndOfFeed(feedId)
    const posts = endedAt ? draft.readPosts(feedId) : []
    for (const { id } of posts.filter((it) => isUnsaved(it) && it.deleted_at === endedAt)) {
      delete draft.document(id)!.deleted_at
    }
    // Not what somebody has moved since. The undo may have taken back the time of saving by itself.
    for (const { id } of posts.filter((it) => it.last_status_update === endedAt)) {
      const post = draft.document(id)!
      post.triage_status = 'feed'
      delete post.saved_from_feed_at
    }
  }
}

function applyToWholeDocument(
  draft: LibraryDraft,
  id: string,
  operation: PatchOperation,
  isRestoring: boolean,
): void {
  if (operation.op === 'remove') {
    const document = draft.document(id)
    if (document) {
      // What went with its subscription is known by that time.
      document.deleted_at ??= Date.now()
    }
    return
  }
  if (!isDocument(operation.value)) {
    throw new PatchMisfit('the value is no document')
  }
  // What other devices did to it meanwhile is known only here.
  const kept = isRestoring && operation.op === 'add' ? draft.document(id) : undefined
  const { deleted_at: _, ...document } = kept ?? operation.value
  draft.putDocument({ ...document, id })
}

function isDocument(value: unknown): value is Document {
  return (
    typeof value === 'object' &&
    value !== null &&
    typeof (value as Document).category === 'string' &&
    typeof (value as Document).saved_at === 'number'
  )
}

const BOOLEAN_FIELDS = /\/(is[A-Z]\w*|is_virtual|shows_in_feed|non_distributable|viewAsHtml)$/

/** The app's database keeps booleans as numbers; one that gets out is a fault of the app. */
function noticeNumberForBoolean(path: string): void {
  if (BOOLEAN_FIELDS.test(path)) {
    log.warn('The app sent a number for a boolean', { path })
  }
}
