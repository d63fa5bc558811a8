/*
 * Prepares operations on highlights: making, annotating, tagging, merging and deleting them. A
 * highlight's text names the operations that made its parts, so a merge can be followed by the
 * passages that remain in the document. Notes are claimed both for the highlight and for the
 * document that shows them, and the lists here have to cover both sides. Both merging operations
 * share prepareMerge, which picks the pair and returns the replaced claims together with a
 * function that merges.
 */
import { database } from '#/database/database'
import {
  createHighlight,
  deleteHighlight,
  mergeHighlights,
  updateHighlightNote,
} from '#/documents/highlights/highlights'
import { getDocument, getDocuments } from '#/documents/stateGetters'
import { addTag } from '#/documents/tags/tags'
import { Category } from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import {
  childClaim,
  commentClaim,
  documentClaim,
  labelClaim,
  passageClaim,
  wordClaim,
} from '../claims'
import { listPassages } from '../listClaims'
import type { Claim } from '../protocol'
import type { Random } from '../random'
import { listShown, listWithDescendants, readWordsOfNotes } from './descendants'
import type { Options, Prepare } from './operation'
import { pickDocument } from './pickDocument'

/** Of a document that can be opened: another device may have deleted it while this one highlighted. */
async function pickHighlight(random: Random): Promise<Highlight | undefined> {
  const highlights = await database.collections.documents.find<Highlight>({
    selector: { category: Category.Highlight },
    sort: [{ id: 'desc' }],
    limit: 10,
  })
  // The parents are read in one query, and a highlight stays in the choice only if its own is
  // among them.
  const parents = await getDocuments(highlights.map(({ parent }) => parent))
  return random.pick(highlights.filter(({ parent }) => parents.some(({ id }) => id === parent)))
}

/**
 * The first part covers the notes and their words on the highlight, the second the same words as
 * the document shows them.
 */
const listNotes = async (highlight: Highlight): Promise<Claim[]> => [
  ...(await listWithDescendants(await getDocuments(highlight.children ?? []))),
  ...(await readWordsOfNotes(highlight)).map((word) => commentClaim(highlight.parent, word)),
]

/** A note that has moved here is still claimed for the highlight that it was written on. */
const listMovedWords = async (highlight: Highlight): Promise<Claim[]> =>
  (await readWordsOfNotes(highlight)).map((word) => wordClaim('*', word))

/**
 * A merged text names several operations; the first stands for the highlight. A text without any
 * name in brackets falls back to the highlight's id.
 */
const getPassage = (highlight: Highlight): Claim =>
  passageClaim(highlight.parent, listPassages(highlight)[0] ?? highlight.id)

/** Any two of a document are neighbours here, so merges on two devices overlap in every way. */
async function prepareMerge(random: Random) {
  const highlight = await pickHighlight(random)
  // One of three, so that several devices often choose the same pair or share one highlight of it.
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
  // If one text already contains the other, it is kept as it is: "[o12] [o40]" and "[o40]" give
  // "[o12] [o40]". Otherwise both are joined, so "[o12]" and "[o40]" give the same text. Either
  // way no passage of the two is lost.
  const content = texts.find((text) => texts.every((it) => text.includes(it))) ?? texts.join(' ')
  return {
    highlight,
    other,
    replaced: [
      ...(highlight.children ?? []).map(documentClaim),
      ...(await listWithDescendants([other])),
      childClaim(other.parent, other.id),
    ],
    // Left to the caller, as one operation merges alone and the other goes on to write a note and
    // undo the merge.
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

/** Highlights with their notes and tags. */
export const onHighlights: Record<string, Prepare> = {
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

  // The words of the old note go from the highlight and from its document, so listNotes gathers
  // both. The highlight itself must stay, and is named in extends instead of adds.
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
    // The tag is claimed for the document, through the highlight that shows it, so the claim
    // depends on the passage named in hangsOn.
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
    // The remaining highlight has to take over the words of the other's notes. Passages don't
    // appear in removes, because the merged text keeps them.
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
    // What the merge replaces may be there or not afterwards, depending on how far act came, so it
    // stands in both of the optional lists. The new note is the one thing that must hold.
    return {
      adds: [wordClaim(highlight.id, name), commentClaim(highlight.parent, name)],
      mayAdd: replaced,
      // A kill may come before the undo.
      mayRemove: [...replaced, ...(await listNotes(highlight)), ...(await listNotes(other))],
      hangsOn: getPassage(highlight),
      extends: documentClaim(highlight.id),
      act: async (options) => {
        // The merge gets a correlation id of its own, so its event can be told from that of the
        // note, which keeps the operation's id.
        const { userEvent } = await merge({ ...options, correlationId: `${name} merge` })
        // Read again, because the merge has changed the highlight since it was picked.
        await updateHighlightNote((await getDocument<Highlight>(highlight.id))!, name, options)
        // Undoes the merge by its event id. The note is the newer event by now, so undoing the
        // latest one would take back the wrong change.
        await undoDocumentAction(userEvent!.id, options.userInteraction)
      },
    }
  },

  'delete highlight': async (random) => {
    // What the highlight shows in the document is listed besides its descendants, as those claims
    // are kept under the parent's id.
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
}
