/*
 * Prepares operations on whole documents: saving, tagging, moving, annotating, deleting and
 * restoring. Each reads the database first and returns claims with an act that makes the change
 * later. Deleting gathers all that hangs on a document while it can still be read, and restoring
 * looks among the deleted ones for the same tree. The bulk operations fix their ids while
 * preparing, so that claims and action concern the same documents.
 */
import { database } from '#/database/database'
import { newMoveAllDocsToNewStatus } from '#/documents/bulk/bulkActions'
import { saveNewDocument } from '#/documents/create/createDocument'
import { deleteDocumentForUser, saveDocumentNote } from '#/documents/documentActions'
import { updateDocumentLocation } from '#/documents/locations'
import { recoverDocument } from '#/documents/remove/recoverDocument'
import { getDocuments } from '#/documents/stateGetters'
import { addTag, removeTag } from '#/documents/tags/tags'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { addTagToAllDocsInList } from '#/other-clients/tags'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import {
  documentClaim,
  locationClaim,
  postClaim,
  remarkClaim,
  savedClaim,
  splitIntoWords,
  tagClaim,
} from '../claims'
import type { Random } from '../random'
import { listShown, listWithDescendants, listWords } from './descendants'
import { inBulk, type Prepare } from './operation'
import { pickDocument } from './pickDocument'

/** One that the library has, the feed excepted. */
const pickLocation = (random: Random): DocumentLocation => {
  const { documentLocations } = globalState.getState().persistent.settings
  // The feed is left out by its position, so this relies on it being the first of the locations.
  return random.pick(fixBadDocumentLocationsValue(documentLocations).slice(1))
}

const PARAGRAPH = `<p>${'Many words make a paragraph, and some of them, with commas, an article. '.repeat(8)}</p>`

function describeMove(documents: Document[], location: DocumentLocation) {
  const moved = documents.filter(({ triage_status }) => triage_status !== location)
  // Moving a document out of the feed also saves it: it gains a saved claim and loses its claim as
  // a post. A move from Later to Archive changes the location alone.
  const saved = moved.filter(({ triage_status }) => triage_status === DocumentLocation.Feed)
  return {
    adds: [
      ...moved.map(({ id }) => locationClaim(id, location)),
      ...saved.map(({ id }) => savedClaim(id)),
    ],
    removes: [
      ...moved.map(({ id, triage_status }) => locationClaim(id, triage_status)),
      ...saved.map(({ id }) => postClaim(id)),
    ],
    mayRemove: moved.map(({ id }) => `location ${id}`),
  }
}

async function pickDocuments(random: Random): Promise<Document[]> {
  const documents = await Promise.all(Array.from({ length: 12 }, () => pickDocument(random)))
  // One entry for each id, as the twelve draws may repeat a document. A repeated one would put its
  // claims in the lists twice.
  return [...new Map(documents.flatMap((it) => (it ? [[it.id, it] as const] : []))).values()]
}

/**
 * Deleted documents are still in the collection with a mark, and have to be asked for by it.
 */
const findDeleted = (selector: object): Promise<Document[]> =>
  database.collections.documents.find({
    selector: { ...selector, _deleted: true },
    sort: [{ id: 'asc' }],
    limit: 100,
  })

/**
 * Works on the children that a deleted parent still lists, one level at a time.
 */
const findDeletedChildren = (parents: Document[]): Promise<Document[]> =>
  findDeleted({ id: { $in: parents.flatMap(({ children }) => children ?? []) } })

/** Documents: where they are, their tags and their own notes. */
export const onDocuments: Record<string, Prepare> = {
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
    return tag === undefined
      ? undefined
      : {
          removes: [tagClaim(document!.id, tag)],
          act: (options) => removeTag(document!.id, tag, options),
        }
  },

  move: async (random) => {
    const document = await pickDocument(random)
    const location = pickLocation(random)
    return (
      document && {
        ...describeMove([document], location),
        act: (options) => updateDocumentLocation(document.id, location, options),
      }
    )
  },

  'document note': async (random, name) => {
    const document = await pickDocument(random)
    const before = document?.notes ?? ''
    // Half of the time an existing note is extended instead of replaced. With "o3 o7" and the name
    // o12, extending writes "o3 o7 o12" and removes nothing, while replacing writes "o12" and
    // removes the claims for o3 and o7. An empty note can't be extended.
    const isLonger = before !== '' && random.isTrue(0.5)
    return (
      document && {
        adds: [remarkClaim(document.id, name)],
        removes: isLonger ? [] : splitIntoWords(before).map((it) => remarkClaim(document.id, it)),
        act: (options) =>
          saveDocumentNote(document.id, isLonger ? `${before} ${name}` : name, options),
      }
    )
  },

  delete: async (random) => {
    // Highlights are made on the first 8 documents, so the smaller limit makes it likelier that a
    // deleted document has some.
    const document = await pickDocument(random, random.pick([8, 40]))
    if (!document) {
      return undefined
    }
    const highlights = await getDocuments<Highlight>(document.children ?? [])
    // The post and saved claims are listed whether or not the document has them. What the
    // highlights show is claimed for the document, so it has to be listed besides the descendants.
    return {
      removes: [
        ...(await listWithDescendants([document])),
        postClaim(document.id),
        savedClaim(document.id),
        ...(await Promise.all(highlights.map(listShown))).flat(),
        ...splitIntoWords(document.notes).map((it) => remarkClaim(document.id, it)),
      ],
      act: (options) => deleteDocumentForUser(document.id, options),
    }
  },

  restore: async (random) => {
    // Without a parent, so that a whole document is restored and not a single highlight or note.
    const document = random.pick(await findDeleted({ parent: { $exists: false } }))
    if (!document) {
      return undefined
    }
    const highlights = await findDeletedChildren([document])
    // Notes are children of the highlights, so they take a second step.
    const notes = await findDeletedChildren(highlights)
    // The document, its highlights and the words of the notes must come back. The notes' own ids
    // are merely allowed to, as are the post and saved claims, which may not have held before the
    // deletion.
    return {
      adds: [
        ...[document, ...highlights].map(({ id }) => documentClaim(id)),
        ...notes.flatMap(listWords),
      ],
      mayAdd: [
        postClaim(document.id),
        savedClaim(document.id),
        ...notes.map(({ id }) => documentClaim(id)),
      ],
      restores: documentClaim(document.id),
      act: (options) => recoverDocument(document.id, () => {}, options),
    }
  },

  'move many': async (random) => {
    const documents = await pickDocuments(random)
    const ids = documents.map(({ id }) => id)
    const newStatus = pickLocation(random)
    // The claims leave out documents that are already in the new location, although the query
    // below still names them.
    return {
      ...describeMove(documents, newStatus),
      givesWay: true,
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
}
