/*
 * Prepares random operations on a library and says beforehand what each should change. An entry of
 * operations reads the local database, picks its target and returns claims together with an act;
 * nothing is written until act is called. The claims describe the library as it was read, so a
 * change that arrives between the two steps is not in them. An entry gives undefined when it finds
 * nothing to work on. Undo differs from the rest in that it builds its claims from an earlier
 * attempt, found by correlation id.
 */
import { database } from '#/database/database'
import { newMoveAllDocsToNewStatus } from '#/documents/bulk/bulkActions'
import { claimBulkRun, endBulkRun } from '#/documents/bulk/bulkRunner'
import { saveNewDocument } from '#/documents/create/createDocument'
import { deleteDocumentForUser, saveDocumentNote } from '#/documents/documentActions'
import { saveFilteredView } from '#/documents/filteredViews'
import {
  createHighlight,
  deleteHighlight,
  mergeHighlights,
  updateHighlightNote,
} from '#/documents/highlights/highlights'
import { updateDocumentLocation } from '#/documents/locations'
import { updateReadingPosition } from '#/documents/reading/readingProgress'
import { getDocuments } from '#/documents/stateGetters'
import { addTag, addTagToAllDocsInList, removeTag } from '#/documents/tags/tags'
import { Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { getRecentUserEventsWithDataUpdates } from '#/store/state/recordedEvents'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import {
  childClaim,
  depthClaims,
  documentClaim,
  locationClaim,
  remarkClaim,
  splitIntoWords,
  tagClaim,
  viewClaim,
  wordClaim,
} from './claims'
import type { Attempt, Claim } from './protocol'
import type { Random } from './random'

interface Options {
  userInteraction: string
  correlationId: string
}

/**
 * The lists hold what must be there afterwards, what must be gone, and what may be gone without
 * counting as required. mayRemove also takes a kind with an id but no value, such as "location"
 * and a document id, where the value can't be known beforehand.
 */
interface Operation extends Partial<Pick<Attempt, 'adds' | 'removes' | 'mayRemove'>> {
  act(options: Options): Promise<unknown>
}

/**
 * The name is used as the id, tag or text that the operation writes, which ties a claim in the
 * library to the operation that made it.
 */
type Prepare = (
  random: Random,
  name: string,
  earlierAttempts: Map<string, Attempt>,
) => Promise<Operation | undefined>

const LOCATIONS = [DocumentLocation.New, DocumentLocation.Later, DocumentLocation.Archive]

/**
 * A sentence of 13 words, 8 times over. A saved article repeats the paragraph 9 times, which makes
 * 936 words, enough for reading positions to differ.
 */
const PARAGRAPH = `<p>${'Many words make a paragraph, and some of them, with commas, an article. '.repeat(8)}</p>`

/** The app turns a bulk action away while another goes on, and says so in a toast only. */
const inBulk =
  (act: Operation['act']): Operation['act'] =>
  async (options) => {
    const run = claimBulkRun()
    if (!run) {
      throw new Error('Another bulk action is going on')
    }
    // The run is ended before act begins, so the claim merely tests whether another bulk action is
    // going on. It doesn't cover the action itself.
    endBulkRun(run)
    await act(options)
  }

/** A document goes with its highlights, and these with their notes. */
async function listWithDescendants(documents: Document[]): Promise<Claim[]> {
  // Each round goes one level down, from documents to highlights to notes, and the recursion ends
  // at a level without children.
  const childIds = documents.flatMap(({ children }) => children ?? [])
  // The words of a note are claimed for its parent, so they have to be listed from the note, which
  // knows both.
  return [
    ...documents.flatMap(({ id, category, parent, content }) => [
      documentClaim(id),
      ...(category === Category.Note ? splitIntoWords(content) : []).map((word) =>
        wordClaim(parent!, word),
      ),
    ]),
    ...(childIds.length > 0 ? await listWithDescendants(await getDocuments(childIds)) : []),
  ]
}

const readWordsOfNotes = async ({ children = [] }: Highlight): Promise<string[]> =>
  (await getDocuments(children)).flatMap(({ content }) => splitIntoWords(content))

function describeMove(documents: Document[], location: DocumentLocation) {
  // Documents that are already there are left out. Otherwise the same claim would stand in both
  // adds and removes. With A in New and B in Later, a move to Later yields claims for A alone.
  const moved = documents.filter(({ triage_status }) => triage_status !== location)
  return {
    adds: moved.map(({ id }) => locationClaim(id, location)),
    removes: moved.map(({ id, triage_status }) => locationClaim(id, triage_status)),
    mayRemove: moved.map(({ id }) => `location ${id}`),
  }
}

/** A note gets its id only as it is written, so its operation could not name it. */
const listCreated = (correlationId: string): Claim[] =>
  getRecentUserEventsWithDataUpdates()
    .filter((event) => event.correlationId === correlationId)
    .flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? [])
    .flatMap(({ op, path }) => (op === 'add' && /^\/documents\/([^/]+)$/.exec(path)?.[1]) || [])
    .map(documentClaim)

/** Few documents, so that the clients get in each other's way. */
async function pickDocument(random: Random, limit = 40): Promise<Document | undefined> {
  // Highlights and notes have a parent, so this finds top-level documents. The fixed order makes
  // the choice depend on the random source and the ids, not on the order in which the database
  // happens to answer.
  const documents = await database.collections.documents.find({
    selector: { parent: { $exists: false } },
    sort: [{ id: 'asc' }],
    limit,
  })
  return random.pick(documents)
}

async function pickDocuments(random: Random): Promise<Document[]> {
  const documents = await Promise.all(Array.from({ length: 12 }, () => pickDocument(random)))
  // Twelve draws may hit the same document more than once or find none. The Map keeps one entry
  // for each id, so the result holds between 0 and 12 documents.
  return [...new Map(documents.flatMap((it) => (it ? [[it.id, it] as const] : []))).values()]
}

/** Of a document that can be opened: another device may have deleted it while this one highlighted. */
async function pickHighlight(random: Random): Promise<Highlight | undefined> {
  // The ten highest ids, so that the choice stays within a small group and operations meet on the
  // same highlights.
  const highlights = await database.collections.documents.find<Highlight>({
    selector: { category: Category.Highlight },
    sort: [{ id: 'desc' }],
    limit: 10,
  })
  const parents = await getDocuments(highlights.map(({ parent }) => parent))
  // A highlight whose parent isn't found is dropped here.
  return random.pick(highlights.filter(({ parent }) => parents.some(({ id }) => id === parent)))
}

/** What people do, each with what the library must hold afterwards, and what it need not any more. */
export const operations: Record<string, Prepare> = {
  // The name becomes the id of the document, so the claim can be made before the document exists.
  save: async (_random, name) => ({
    adds: [documentClaim(name)],
    act: (options) =>
      saveNewDocument(
        {
          id: name,
          url: `https://saved.example/${name}`,
          html: `<html><title>${name}</title><body><article>${PARAGRAPH.repeat(9)}</article></body></html>`,
        },
        options,
      ),
  }),

  tag: async (random, name) => {
    const document = await pickDocument(random)
    return (
      document && {
        adds: [tagClaim(document.id, name)],
        act: (options) => addTag(document.id, name, options),
      }
    )
  },

  untag: async (random) => {
    const document = await pickDocument(random)
    const tag = random.pick(Object.keys(document?.tags ?? {}))
    // A tag can come only from a document that was found, which is why the assertions on document
    // below hold.
    return tag === undefined
      ? undefined
      : {
          removes: [tagClaim(document!.id, tag)],
          act: (options) => removeTag(document!.id, tag, options),
        }
  },

  move: async (random) => {
    const document = await pickDocument(random)
    const location = random.pick(LOCATIONS)
    return (
      document && {
        ...describeMove([document], location),
        act: (options) => updateDocumentLocation(document.id, location, options),
      }
    )
  },

  read: async (random) => {
    const document = await pickDocument(random)
    const position = { scrollDepth: random.fraction(), serializedPosition: null }
    // The claims cover each step up to the new depth. Where a position is already known, no
    // earlier depth may go; on a first position mayRemove allows it.
    return (
      document && {
        adds: depthClaims(document.id, position.scrollDepth),
        // The server keeps the deeper of two positions, except against the first of a device.
        mayRemove: document.readingPosition ? [] : [`depth ${document.id}`],
        act: (options) =>
          updateReadingPosition(document.id, position, {
            ...options,
            eventName: 'document-progress-position-updated',
            isUndoable: false,
          }),
      }
    )
  },

  highlight: async (random, name) => {
    // Only highlights of one document can be merged.
    const document = await pickDocument(random, 8)
    return (
      document && {
        adds: [documentClaim(name), childClaim(document.id, name)],
        act: (options) =>
          createHighlight(
            { id: name, parent: document.id, content: name, html: name, markdown: name },
            {},
            options,
          ),
      }
    )
  },

  // The new text takes the place of the old note, so the old note and its words are expected to
  // go.
  note: async (random, name) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        adds: [wordClaim(highlight.id, name)],
        removes: await listWithDescendants(await getDocuments(highlight.children ?? [])),
        act: (options) => updateHighlightNote(highlight, name, options),
      }
    )
  },

  'merge highlights': async (random) => {
    const highlight = await pickHighlight(random)
    const [other] = await database.collections.documents.find<Highlight>({
      selector: { parent: highlight?.parent, id: { $ne: highlight?.id } },
      limit: 1,
    })
    // The query above also runs without a highlight, so its result counts only after this check.
    if (!highlight || !other) {
      return undefined
    }
    // The words from the notes of the other highlight must turn up on the remaining one. The
    // remaining highlight's old notes are expected to go as documents, but their words are not
    // listed as removed.
    return {
      adds: (await readWordsOfNotes(other)).map((word) => wordClaim(highlight.id, word)),
      removes: [
        ...(highlight.children ?? []).map(documentClaim),
        ...(await listWithDescendants([other])),
        childClaim(other.parent, other.id),
      ],
      act: (options) =>
        mergeHighlights(
          {
            otherHighlightIds: [other.id],
            remainingHighlightDetails: { id: highlight.id, html: 'merged' },
            sourceUrl: '',
          },
          options,
        ),
    }
  },

  'document note': async (random, name) => {
    const document = await pickDocument(random)
    return (
      document && {
        adds: [remarkClaim(document.id, name)],
        removes: [remarkClaim(document.id, document.notes)],
        mayRemove: [`remark ${document.id}`],
        act: (options) => saveDocumentNote(document.id, name, options),
      }
    )
  },

  'delete highlight': async (random) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        removes: [
          ...(await listWithDescendants([highlight])),
          childClaim(highlight.parent, highlight.id),
        ],
        act: (options) => deleteHighlight(highlight.id, options),
      }
    )
  },

  // Descendants are listed now, because they can't be read from the document once it is gone.
  delete: async (random) => {
    const document = await pickDocument(random)
    return (
      document && {
        removes: await listWithDescendants([document]),
        act: (options) => deleteDocumentForUser(document.id, options),
      }
    )
  },

  'move many': async (random) => {
    // The ids are fixed here, so act works on the very documents that the claims name, whatever a
    // new query would find by then.
    const documents = await pickDocuments(random)
    const ids = documents.map(({ id }) => id)
    const newStatus = random.pick(LOCATIONS)
    return {
      ...describeMove(documents, newStatus),
      act: inBulk((options) =>
        newMoveAllDocsToNewStatus({
          docQuery: { selector: { id: { $in: ids } } },
          newStatus,
          options,
        }),
      ),
    }
  },

  'tag many': async (random, name) => {
    const ids = (await pickDocuments(random)).map(({ id }) => id)
    return {
      adds: ids.map((id) => tagClaim(id, name)),
      act: inBulk((options) =>
        addTagToAllDocsInList({
          listQuery: { selector: { id: { $in: ids } } },
          tagName: name,
          options,
        }),
      ),
    }
  },

  'save view': async (_random, name) => ({
    adds: [viewClaim(name)],
    act: (options) => saveFilteredView({ name, query: `tag:${name}` }, '', options),
  }),

  undo: async (_random, _name, earlierAttempts) => {
    // The newest event may come from something other than a recorded attempt; then there are no
    // claims to turn around, and the undo is skipped.
    const event = getRecentUserEventsWithDataUpdates().at(-1)
    const undone = earlierAttempts.get(event?.correlationId ?? '')
    if (!event || !undone) {
      return undefined
    }
    // Undoing swaps the two lists: after a tag was added, its claim moves from adds to removes. A
    // removed tag goes the other way and must come back.
    return {
      adds: undone.removes,
      removes: undone.adds,
      // Also what the operation was still writing while this one looked at the library.
      mayRemove: [...undone.mayRemove, ...undone.adds, ...listCreated(event.correlationId)],
      // The event is the one that was newest during preparation. Taking the newest again here
      // could undo something that the claims don't describe.
      act: ({ userInteraction }) => undoDocumentAction(event.id, userInteraction),
    }
  },
}
