import { database } from '#/database/database'
import { newMoveAllDocsToNewStatus } from '#/documents/bulk/bulkActions'
import { saveNewDocument } from '#/documents/create/createDocument'
import { deleteDocumentForUser, saveDocumentNote } from '#/documents/documentActions'
import {
  createHighlight,
  deleteHighlight,
  mergeHighlights,
  updateHighlightNote,
} from '#/documents/highlights/highlights'
import { updateDocumentLocation } from '#/documents/locations'
import { recoverDocument } from '#/documents/remove/recoverDocument'
import { getDocument, getDocuments } from '#/documents/stateGetters'
import { addTag, addTagToAllDocsInList, removeTag } from '#/documents/tags/tags'
import { Category, type DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import {
  childClaim,
  commentClaim,
  documentClaim,
  labelClaim,
  locationClaim,
  passageClaim,
  remarkClaim,
  splitIntoWords,
  tagClaim,
  wordClaim,
} from '../claims'
import { listPassages } from '../listClaims'
import type { Claim } from '../protocol'
import type { Random } from '../random'
import { inBulk, type Options, type Prepare } from './operation'
import { pickDocument } from './pickDocument'

/** One that the library has, the feed excepted. */
const pickLocation = (random: Random): DocumentLocation => {
  const { documentLocations } = globalState.getState().persistent.settings
  return random.pick(fixBadDocumentLocationsValue(documentLocations).slice(1))
}

const PARAGRAPH = `<p>${'Many words make a paragraph, and some of them, with commas, an article. '.repeat(8)}</p>`

const listWords = ({ parent, content }: Document): Claim[] =>
  splitIntoWords(content).map((word) => wordClaim(parent!, word))

/** A document goes with its highlights, and these with their notes, also with those that they don't list. */
async function listWithDescendants(documents: Document[]): Promise<Claim[]> {
  const noteIds = await database.collections.documents.findIds({
    selector: { parent: { $in: documents.map(({ id }) => id) }, category: Category.Note },
  })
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

const readWordsOfNotes = async ({ children = [] }: Highlight): Promise<string[]> =>
  (await getDocuments(children)).flatMap(({ content }) => splitIntoWords(content))

function describeMove(documents: Document[], location: DocumentLocation) {
  const moved = documents.filter(({ triage_status }) => triage_status !== location)
  return {
    adds: moved.map(({ id }) => locationClaim(id, location)),
    removes: moved.map(({ id, triage_status }) => locationClaim(id, triage_status)),
    mayRemove: moved.map(({ id }) => `location ${id}`),
  }
}

async function pickDocuments(random: Random): Promise<Document[]> {
  const documents = await Promise.all(Array.from({ length: 12 }, () => pickDocument(random)))
  return [...new Map(documents.flatMap((it) => (it ? [[it.id, it] as const] : []))).values()]
}

/** Of a document that can be opened: another device may have deleted it while this one highlighted. */
async function pickHighlight(random: Random): Promise<Highlight | undefined> {
  const highlights = await database.collections.documents.find<Highlight>({
    selector: { category: Category.Highlight },
    sort: [{ id: 'desc' }],
    limit: 10,
  })
  const parents = await getDocuments(highlights.map(({ parent }) => parent))
  return random.pick(highlights.filter(({ parent }) => parents.some(({ id }) => id === parent)))
}

/** What a highlight shows in its document. */
const listShown = async (highlight: Highlight): Promise<Claim[]> => [
  ...listPassages(highlight).map((word) => passageClaim(highlight.parent, word)),
  ...(await readWordsOfNotes(highlight)).map((word) => commentClaim(highlight.parent, word)),
  ...Object.keys(highlight.tags ?? {}).map((name) => labelClaim(highlight.parent, name)),
]

const listNotes = async (highlight: Highlight): Promise<Claim[]> => [
  ...(await listWithDescendants(await getDocuments(highlight.children ?? []))),
  ...(await readWordsOfNotes(highlight)).map((word) => commentClaim(highlight.parent, word)),
]

/** A note that has moved here is still claimed for the highlight that it was written on. */
const listMovedWords = async (highlight: Highlight): Promise<Claim[]> =>
  (await readWordsOfNotes(highlight)).map((word) => wordClaim('*', word))

const getPassage = (highlight: Highlight): Claim =>
  passageClaim(highlight.parent, listPassages(highlight)[0] ?? highlight.id)

/** Any two of a document are neighbours here, so merges on two devices overlap in every way. */
async function prepareMerge(random: Random) {
  const highlight = await pickHighlight(random)
  const other = random.pick(
    await database.collections.documents.find<Highlight>({
      selector: { parent: highlight?.parent, id: { $ne: highlight?.id } },
      sort: [{ id: 'desc' }],
      limit: 3,
    }),
  )
  if (!highlight || !other) {
    return undefined
  }
  const texts = [highlight.content, other.content]
  const content = texts.find((text) => texts.every((it) => text.includes(it))) ?? texts.join(' ')
  return {
    highlight,
    other,
    replaced: [
      ...(highlight.children ?? []).map(documentClaim),
      ...(await listWithDescendants([other])),
      childClaim(other.parent, other.id),
    ],
    merge: (options: Options) =>
      mergeHighlights(
        {
          otherHighlightIds: [other.id],
          remainingHighlightDetails: { id: highlight.id, content, html: content },
          sourceUrl: '',
        },
        options,
      ),
  }
}

const findDeleted = (selector: object): Promise<Document[]> =>
  database.collections.documents.find({
    selector: { ...selector, _deleted: true },
    sort: [{ id: 'asc' }],
    limit: 100,
  })

const findDeletedChildren = (parents: Document[]): Promise<Document[]> =>
  findDeleted({ id: { $in: parents.flatMap(({ children }) => children ?? []) } })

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

  highlight: async (random, name) => {
    // Only highlights of one document can be merged.
    const document = await pickDocument(random, 8)
    return (
      document && {
        adds: [documentClaim(name), childClaim(document.id, name), passageClaim(document.id, name)],
        act: (options) =>
          createHighlight(
            { id: name, parent: document.id, content: `[${name}]`, html: name, markdown: name },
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
        adds: [wordClaim(highlight.id, name), commentClaim(highlight.parent, name)],
        removes: await listNotes(highlight),
        // They don't count as held while the highlight's place in its document is still on its way.
        mayRemove: [...(await listNotes(highlight)), ...(await listMovedWords(highlight))],
        extends: documentClaim(highlight.id),
        act: (options) => updateHighlightNote(highlight, name, options),
      }
    )
  },

  'tag highlight': async (random, name) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        adds: [labelClaim(highlight.parent, name)],
        hangsOn: getPassage(highlight),
        extends: documentClaim(highlight.id),
        act: (options) => addTag(highlight.id, name, options),
      }
    )
  },

  'merge highlights': async (random) => {
    const plan = await prepareMerge(random)
    return (
      plan && {
        adds: (await readWordsOfNotes(plan.other)).map((it) => wordClaim(plan.highlight.id, it)),
        removes: plan.replaced,
        extends: documentClaim(plan.highlight.id),
        act: plan.merge,
      }
    )
  },

  'undo a merge after a note': async (random, name) => {
    const plan = await prepareMerge(random)
    if (!plan) {
      return undefined
    }
    const { highlight, other, replaced, merge } = plan
    return {
      adds: [wordClaim(highlight.id, name), commentClaim(highlight.parent, name)],
      mayAdd: replaced,
      // A kill may come before the undo.
      mayRemove: [...replaced, ...(await listNotes(highlight)), ...(await listNotes(other))],
      hangsOn: getPassage(highlight),
      extends: documentClaim(highlight.id),
      act: async (options) => {
        const { userEvent } = await merge({ ...options, correlationId: `${name} merge` })
        await updateHighlightNote((await getDocument<Highlight>(highlight.id))!, name, options)
        await undoDocumentAction(userEvent!.id, options.userInteraction)
      },
    }
  },

  'document note': async (random, name) => {
    const document = await pickDocument(random)
    const before = document?.notes ?? ''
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

  'delete highlight': async (random) => {
    const highlight = await pickHighlight(random)
    return (
      highlight && {
        removes: [
          ...(await listWithDescendants([highlight])),
          ...(await listShown(highlight)),
          childClaim(highlight.parent, highlight.id),
        ],
        mayRemove: [...(await listShown(highlight)), ...(await listMovedWords(highlight))],
        act: (options) => deleteHighlight(highlight.id, options),
      }
    )
  },

  delete: async (random) => {
    const document = await pickDocument(random, random.pick([8, 40]))
    if (!document) {
      return undefined
    }
    const highlights = await getDocuments<Highlight>(document.children ?? [])
    return {
      removes: [
        ...(await listWithDescendants([document])),
        ...(await Promise.all(highlights.map(listShown))).flat(),
      ],
      act: (options) => deleteDocumentForUser(document.id, options),
    }
  },

  restore: async (random) => {
    const document = random.pick(await findDeleted({ parent: { $exists: false } }))
    if (!document) {
      return undefined
    }
    const highlights = await findDeletedChildren([document])
    const notes = await findDeletedChildren(highlights)
    return {
      adds: [
        ...[document, ...highlights].map(({ id }) => documentClaim(id)),
        ...notes.flatMap(listWords),
      ],
      mayAdd: notes.map(({ id }) => documentClaim(id)),
      restores: documentClaim(document.id),
      act: (options) => recoverDocument(document.id, () => {}, options),
    }
  },

  'move many': async (random) => {
    const documents = await pickDocuments(random)
    const ids = documents.map(({ id }) => id)
    const newStatus = pickLocation(random)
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
}
