/*
 * Turns a library into a flat set of claims, so that a fact can be looked up without knowing where
 * the library keeps it. The claims of the documents and those of the remaining state are gathered
 * apart and joined in a Set, which folds equal ones together. The functions walk the data, leave
 * the form of a claim to the builders in ./claims, and mostly take an absent part as empty. Some
 * of the helpers are exported, since the operations have to name the same claims before they act.
 */
import { omit } from 'lodash-es'
import type { PersistentSettings } from '../../src/foundations/stateTypes'
import {
  childClaim,
  choiceClaim,
  commentClaim,
  depthClaim,
  digestClaim,
  documentClaim,
  feedClaim,
  feedNameClaim,
  filedClaim,
  folderClaim,
  getPromptKey,
  getViewKey,
  homeClaim,
  labelClaim,
  locationClaim,
  passageClaim,
  pinnedClaim,
  placeClaim,
  postClaim,
  promptClaim,
  remarkClaim,
  savedClaim,
  splitIntoWords,
  tagClaim,
  viewClaim,
  viewNameClaim,
  wordClaim,
} from './claims'
import type { Claim, Library, LibraryDocument } from './protocol'

/** A view that only the server changes. */
const DIGEST_ID = 'todays-digest'

/** Who has read that far has also read all before it. */
export const listDepths = (depth: number): number[] =>
  Array.from({ length: 21 }, (_, step) => step / 20).filter((step) => step <= depth)

/**
 * Without the documents, so that the persistent state of a running client can be passed in as
 * well.
 */
type State = Omit<Library, 'documents'>

/** All that is true of a library. */
export const listClaims = (library: Library): Set<Claim> =>
  new Set([...listClaimsOfDocuments(library), ...listClaimsOfState(library)])

/**
 * Highlights and notes are entries of the same map as the documents that they belong to, so they
 * get claims of their own here too. The word of a note is therefore claimed twice: for the
 * highlight that lists the note, and for the document that lists the highlight. If a document
 * loses a highlight from its children, the second claim goes while the first stays.
 */
function listClaimsOfDocuments({ documents }: Library): Claim[] {
  // An id in children that has no entry in the map, or one of another category, yields nothing
  // here. The link itself is still claimed by childClaim below.
  const listChildren = ({ children = [] }: LibraryDocument, category: string) =>
    children.flatMap((id) => (documents[id]?.category === category ? documents[id] : []))
  const listWordsOfNotes = (document: LibraryDocument) =>
    listChildren(document, 'note').flatMap(({ content }) => splitIntoWords(content))

  return Object.entries(documents).flatMap(([id, document]) => {
    // A document without a reading position counts as depth 0, which still yields the claim for
    // step 0. A depth of 0.12 yields the steps 0, 0.05 and 0.1.
    const depth = document.readingPosition?.scrollDepth ?? 0
    return [
      documentClaim(id),
      locationClaim(id, document.triage_status),
      ...(document.triage_status === 'feed' ? [postClaim(id)] : []),
      ...(document.saved_from_feed_at ? [savedClaim(id)] : []),
      ...splitIntoWords(document.notes).map((word) => remarkClaim(id, word)),
      ...(document.children ?? []).map((child) => childClaim(id, child)),
      ...Object.keys(document.tags ?? {}).map((name) => tagClaim(id, name)),
      ...listWordsOfNotes(document).map((word) => wordClaim(id, word)),
      ...listDepths(depth).map((step) => depthClaim(id, step)),
      choiceClaim('reached', id, document.readingPosition),
      choiceClaim('scrolled', id, document.currentScrollPosition),
      choiceClaim('heard', id, getPlaceHeard(document)),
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

/** The part of the text, and the place in it. */
export const getPlaceHeard = ({ source_specific_data, ttsPosition }: LibraryDocument) =>
  ttsPosition && { part: source_specific_data?.current_chunk_id, ...ttsPosition }

/**
 * Apart from listClaims, as these need no documents.
 */
export const listClaimsOfState = (state: State): Claim[] => [
  ...listClaimsOfViewsAndFeeds(state),
  ...listClaimsOfSettings(state.settings),
  ...listClaimsOfDigest(state),
]

function listClaimsOfViewsAndFeeds(state: State): Claim[] {
  const { filteredViews = {}, rssFeeds = {}, rssFoldersAndItems = [], home } = state
  // Views are claimed by getViewKey, while the home page and the folders refer to them by id. This
  // translates the id, so that the claims about one view agree; an id without a view stands for
  // itself.
  const keyOf = (id: string) => (filteredViews[id] ? getViewKey(filteredViews[id]) : id)
  // The digest is left out of the views, but a reference to it from the home page or a folder is
  // still claimed. An entry with an rssSourceId is a feed outside any folder; the others are
  // folders, with one more claim for each feed inside.
  return [
    ...Object.values(omit(filteredViews, DIGEST_ID)).flatMap((view) => [
      viewClaim(getViewKey(view)),
      viewNameClaim(getViewKey(view), view.name),
      choiceClaim('sorted', getViewKey(view), view.sortRules),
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

function listClaimsOfSettings(settings: PersistentSettings): Claim[] {
  const { documentLocations, tts_v2, createdPrompts = {}, overriddenPrompts2 = {} } = settings
  const voices = Object.entries(tts_v2?.chosenVoiceForLanguage ?? {})
  // The locations are claimed one by one and also as a whole, so a change of their order alone
  // shows up in the second claim. Prompts lie two levels deep, and created ones are claimed by a
  // key made from their title, not by where they are stored.
  return [
    ...documentLocations.map(placeClaim),
    choiceClaim('places', 'all', documentLocations),
    // Until somebody listens for the first time there is none, and that is nothing to lose.
    ...(tts_v2 ? [choiceClaim('listening', 'speed', tts_v2.playbackRate)] : []),
    ...voices.map(([language, voice]) => choiceClaim('listening', `voice-${language}`, voice)),
    ...Object.entries(overriddenPrompts2).flatMap(([scope, prompts]) =>
      Object.entries(prompts).map(([type, { title }]) =>
        choiceClaim('built-in-prompt', `${scope}-${type}`, title),
      ),
    ),
    ...Object.values(createdPrompts)
      .flatMap((prompts) => Object.values(prompts))
      .flatMap(({ title }) => [
        promptClaim(getPromptKey(title)),
        choiceClaim('prompt-title', getPromptKey(title), title),
      ]),
  ]
}

/** How far somebody has come in it. */
function listClaimsOfDigest(state: State): Claim[] {
  const { dailyDigestProgress: progress } = state
  // The end of the digest is part of each claim, so progress in one digest is not taken for
  // progress in the next.
  const endsAt = getEndOfDigest(state)
  // Page 0 and a false done are turned into undefined, so they read the same as no progress at
  // all.
  return [
    digestClaim(endsAt),
    choiceClaim('page', endsAt, progress?.currentIndex || undefined),
    choiceClaim('finished', endsAt, progress?.done || undefined),
  ]
}

/**
 * Without a digest this gives the string "undefined", so callers have a key in any case.
 */
export const getEndOfDigest = ({ filteredViews }: State): string =>
  String(filteredViews?.[DIGEST_ID]?.expires_at)
