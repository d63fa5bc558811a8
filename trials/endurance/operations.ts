import { database } from '#/database/database'
import { newMoveAllDocsToNewStatus } from '#/documents/bulk/bulkActions'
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
import { getRecentUserEventsWithDataUpdates } from '#/store/state/updateState'
import { undoDocumentAction } from '#/syncing/undo'
import { claimsOn } from './ledger'
import type { Claim } from './protocol'
import type { Random } from './random'

interface Options {
  userInteraction: string
  correlationId: string
}

interface Operation {
  adds?: Claim[]
  removes?: Claim[]
  undoes?: string
  act(options: Options): Promise<unknown>
}

type Prepare = (random: Random, name: string) => Promise<Operation | undefined>

const LOCATIONS = [DocumentLocation.New, DocumentLocation.Later, DocumentLocation.Archive]

const PARAGRAPH = `<p>${'Many words make a paragraph, and some of them, with commas, an article. '.repeat(8)}</p>`

const documentClaim = (id: string) => `document ${id}`
const childClaim = (parentId: string, id: string) => `child ${parentId} ${id}`
const tagClaim = (documentId: string, name: string) => `tag ${documentId} ${name}`
const textClaim = (parentId: string, text: string) => `text ${parentId} ${text}`

/** All that was ever claimed of a document and of what hangs on it. */
const everythingOf = ({ id, children = [] }: Pick<Document, 'id' | 'children'>): Claim[] =>
  [id, ...children].flatMap((it) => [documentClaim(it), ...claimsOn(it)])

/** Few documents, so that the clients get in each other's way. */
async function pickDocument(random: Random): Promise<Document | undefined> {
  const documents = await database.collections.documents.find({
    selector: { parent: { $exists: false } },
    sort: [{ id: 'asc' }],
    limit: 40,
  })
  return random.pick(documents)
}

async function pickHighlight(random: Random): Promise<Highlight | undefined> {
  const highlights = await database.collections.documents.find<Highlight>({
    selector: { category: Category.Highlight },
    sort: [{ id: 'desc' }],
    limit: 10,
  })
  return random.pick(highlights)
}

/** What people do, each with what the library must hold afterwards, and what it need not any more. */
export const operations: Record<string, Prepare> = {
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
    const location = random.pick(LOCATIONS)
    return document && { act: (options) => updateDocumentLocation(document.id, location, options) }
  },

  read: async (random) => {
    const document = await pickDocument(random)
    const position = { scrollDepth: random.fraction(), serializedPosition: null }
    return (
      document && {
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
    const document = await pickDocument(random)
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

  note: async (random, name) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        adds: [textClaim(highlight.id, name)],
        removes: [`text ${highlight.id} `],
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
    if (!highlight || !other) {
      return undefined
    }
    const notes = await getDocuments([...(highlight.children ?? []), ...(other.children ?? [])])
    const texts = notes.flatMap(({ content }) => content?.match(/\w+/g) ?? [])
    return {
      adds: texts.map((text) => textClaim(highlight.id, text)),
      removes: [
        `text ${highlight.id} `,
        ...everythingOf(other),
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
    return document && { act: (options) => saveDocumentNote(document.id, name, options) }
  },

  'delete highlight': async (random) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        removes: [...everythingOf(highlight), childClaim(highlight.parent, highlight.id)],
        act: (options) => deleteHighlight(highlight.id, options),
      }
    )
  },

  delete: async (random) => {
    const document = await pickDocument(random)
    return (
      document && {
        removes: everythingOf(document),
        act: (options) => deleteDocumentForUser(document.id, options),
      }
    )
  },

  'move many': async (random) => {
    const documents = await Promise.all(Array.from({ length: 12 }, () => pickDocument(random)))
    const ids = documents.flatMap((document) => document?.id ?? [])
    return {
      act: (options) =>
        newMoveAllDocsToNewStatus({
          docQuery: { selector: { id: { $in: ids } } },
          newStatus: random.pick(LOCATIONS),
          options,
        }),
    }
  },

  'tag many': async (random, name) => {
    const documents = await Promise.all(Array.from({ length: 12 }, () => pickDocument(random)))
    const ids = documents.flatMap((document) => document?.id ?? [])
    return {
      adds: ids.map((id) => tagClaim(id, name)),
      act: (options) =>
        addTagToAllDocsInList({
          listQuery: { selector: { id: { $in: ids } } },
          tagName: name,
          options,
        }),
    }
  },

  'save view': async (_random, name) => ({
    adds: [`view ${name}`],
    act: (options) => saveFilteredView({ name, query: `tag:${name}` }, '', options),
  }),

  undo: async () => {
    const event = getRecentUserEventsWithDataUpdates().at(-1)
    return (
      event && {
        undoes: event.correlationId,
        act: ({ userInteraction }) => undoDocumentAction(event.id, userInteraction),
      }
    )
  },
}
