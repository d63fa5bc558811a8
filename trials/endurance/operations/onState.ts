/*
 * Prepares changes to saved views, their place on Home, feeds with their posts, and the folders
 * that feeds are filed in. A preparer reads the state, and for the removal of a feed also the
 * database, then words claims from what it finds and returns an act that makes the change later.
 * The claims therefore describe the library at the time of preparing, not of acting. Views and
 * feeds are drawn from a short tail of the state, and undefined comes back where nothing suits.
 */
import { database } from '#/database/database'
import { removeFeeds } from '#/documents/bulk/bulkActions'
import { createRssFolder } from '#/documents/feeds/feedFolders'
import {
  removeFilteredViews,
  saveFilteredView,
  updateFilteredViews,
} from '#/documents/filteredViews'
import { getDocuments } from '#/documents/stateGetters'
import { isRssFolder, todaysDailyDigestId } from '#/filters-compiler/viewConstants'
import { delay } from '#/foundations/delay'
import {
  Category,
  DocumentLocation,
  SortKey,
  SortOrder,
} from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { updateFilteredViewSortRule } from '#/library/sorting/listSortRules'
import {
  addViewToHome,
  removeViewFromHome,
  reorderViewInHome,
} from '#/lists/home/homeConfiguration'
import { addPinnedFeed, removeFeedIdFromSidebar, updateFeedTitle } from '#/other-clients/feeds'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { FEED_ADDED_EVENT_NAME } from '#/syncing/steeringEvents'
import {
  documentClaim,
  feedClaim,
  feedNameClaim,
  filedClaim,
  folderClaim,
  getViewKey,
  homeClaim,
  locationClaim,
  pinnedClaim,
  postClaim,
  savedClaim,
  viewClaim,
  viewNameClaim,
} from '../claims'
import { listClaimsOfState } from '../listClaims'
import type { Claim } from '../protocol'
import type { Random } from '../random'
import { describeChoice } from './choice'
import { listShown, listWithDescendants } from './descendants'
import { inBulk, type Operation, type Prepare, STORING_MS } from './operation'

/** Only the newest few are picked, so that the clients get in each other's way. */
const FEW = 5
/**
 * Counted while preparing: with five folders a sixth can still be made, with six the operation is
 * passed over.
 */
const MOST_FOLDERS = 6

const getState = () => globalState.getState().persistent
/**
 * Lists the claims of the whole state anew on each call and looks for exactly the same text.
 */
const isHeld = (claim: Claim): boolean => listClaimsOfState(getState()).includes(claim)
const getFolders = () => (getState().rssFoldersAndItems ?? []).filter(isRssFolder)

/**
 * The digest's view is filtered out before the cut, so it takes up none of the five slots. Of
 * seven other views the last five can be drawn; with no views the result is undefined.
 */
const pickView = (random: Random) =>
  random.pick(
    Object.values(getState().filteredViews ?? {})
      .filter(({ id }) => id !== todaysDailyDigestId)
      .slice(-FEW),
  )

/** Those of the sample library have posts in which other operations meet. */
const pickFeedId = (random: Random) =>
  random.pick(
    Object.keys(getState().rssFeeds ?? {})
      .filter((id) => /^o\d+$/.test(id))
      .slice(-FEW),
  )

/**
 * Feed "o12" has the posts "o12a", "o12b" and "o12c". Adding and removing a feed both rely on this
 * scheme, which lets a removal name posts that this device does not hold yet.
 */
const namePosts = (feedId: string): string[] =>
  ['a', 'b', 'c'].map((letter) => `${feedId}${letter}`)

/**
 * The feed id and the Feed location are the two things by which 'remove feed' finds posts, so both
 * must be set here.
 */
const makePost = (id: string, feedId: string): Document => ({
  id,
  category: Category.RSS,
  children: [],
  saved_at: Date.now(),
  source_specific_data: { rss_feed: feedId },
  tags: {},
  title: id,
  triage_status: DocumentLocation.Feed,
})

/** Takes away all that names the view or the feed. */
function describeRemoval(key: string): Omit<Operation, 'act'> {
  // Works on the claims held now, so it has to be called before the view or feed is gone.
  return {
    removes: listClaimsOfState(getState()).filter((claim) => {
      const [kind, first, second] = claim.split(' ')
      // A "filed" claim names the view first and the feed second, so "filed v3 o12" goes with
      // either of them. For other kinds only the first word counts; otherwise a name that happens
      // to contain the key would match too.
      return first === key || (kind === 'filed' && second === key)
    }),
    mayRemove: [`* ${key}`, filedClaim('*', key)],
  }
}

/** Puts the feed into the folder or among the pinned ones, or takes it out where it is there. */
function toggleFeed(claim: Claim, feedId: string, rssFolderId?: string): Operation {
  // Looked up once, so that the announced claim and the act go the same way even if the state
  // changes in between.
  const isThere = isHeld(claim)
  return {
    [isThere ? 'removes' : 'adds']: [claim],
    act: (options) => {
      if (isThere) {
        // Without a folder id this concerns the pinned feeds, and excludeFolders is set to true.
        removeFeedIdFromSidebar({ feedId, rssFolderId, excludeFolders: !rssFolderId, options })
      } else {
        addPinnedFeed({ rssSourceId: feedId, rssFolderId, options })
      }
      // Neither call above is awaited, so the act stays open for STORING_MS to give the write time
      // to be stored.
      return delay(STORING_MS)
    },
  }
}

/** Saved views, Home, feeds and their folders. */
export const onState: Record<string, Prepare> = {
  'save view': async (_random, name) => ({
    adds: [viewClaim(name)],
    act: (options) => saveFilteredView({ name, query: `tag:${name}` }, '', options),
  }),

  'change view': async (random, id) => {
    const view = pickView(random)
    if (!view) {
      return undefined
    }
    const key = getViewKey(view)
    // The key stays at the front of the name and the operation's own id follows: "v1" changed by
    // "v9" becomes "v1 v9".
    const name = `${key} ${id}`
    return {
      adds: [viewNameClaim(key, name)],
      removes: [viewNameClaim(key, view.name)],
      mayRemove: [`view-name ${key}`],
      act: (options) => updateFilteredViews([{ id: view.id, name }], options),
    }
  },

  'sort view': async (random) => {
    const view = pickView(random)
    const key = random.pick([SortKey.Title, SortKey.Published, SortKey.Author])
    const order = random.pick([SortOrder.Asc, SortOrder.Desc])
    // Keeps the id and other fields of the view's first rule, and falls back to the id "first"
    // where there is none. It also runs when no view was drawn, which is why the view is tested
    // only further down.
    const [rule = { id: 'first' }] = view?.sortRules ?? []
    const sortRules = [{ ...rule, key, order }]
    return (
      view && {
        ...describeChoice('sorted', getViewKey(view), view.sortRules, sortRules),
        // The same rule object that the claim was made from, so that claim and change agree.
        act: (options) =>
          updateFilteredViewSortRule({ id: view.id, updatedSortRule: sortRules[0]!, options }),
      }
    )
  },

  'delete view': async (random) => {
    // Half of the time this aims at the view behind a folder, which need not be among the newest
    // few. Without folders the pick is undefined, and an ordinary view is drawn instead.
    const folder = random.isTrue(0.5) && random.pick(getFolders())
    const view = folder ? getState().filteredViews?.[folder.filteredViewId] : pickView(random)
    return (
      view && {
        ...describeRemoval(getViewKey(view)),
        act: (options) => removeFilteredViews([view.id], options),
      }
    )
  },

  'change Home': async (random) => {
    const view = pickView(random)
    if (!view) {
      return undefined
    }
    const { id } = view
    const claim = homeClaim(getViewKey(view))
    // One more than the number of views, so that the end is a possible place too: with three views
    // on Home the index runs from 0 to 3, and on an empty Home it is 0.
    const index = random.below((getState().home?.views.length ?? 0) + 1)
    if (!isHeld(claim)) {
      return { adds: [claim], act: (options) => addViewToHome({ id, index }, options) }
    }
    // Moving a view within Home carries no claims, as it stays on Home either way.
    return random.isTrue(0.5)
      ? { removes: [claim], act: (options) => removeViewFromHome({ id, ...options }) }
      : { act: (options) => reorderViewInHome({ id, newIndex: index }, options) }
  },

  'add feed': async (_random, id) => {
    const postIds = namePosts(id)
    return {
      adds: [feedClaim(id), ...postIds.flatMap((it) => [documentClaim(it), postClaim(it)])],
      // The import of its posts would take the server to the feed's address.
      act: async (options) => {
        // The feed is stored before its posts, so there is a time when it exists without them.
        // Both writes carry the operation's options.
        await updateState(
          ({ persistent }) => {
            // A library without feeds may lack the map altogether.
            persistent.rssFeeds ??= {}
            persistent.rssFeeds[id] = { name: id, url: `https://feeds.example/${id}` }
          },
          { ...options, eventName: FEED_ADDED_EVENT_NAME },
        )
        await database.collections.documents.bulkInsert(
          postIds.map((postId) => makePost(postId, id)),
          { ...options, eventName: 'posts-imported' },
        )
      },
    }
  },

  'change feed': async (random, name) => {
    const id = pickFeedId(random)
    // The assertions below hold because the id was taken from the keys of the same rssFeeds, with
    // no await in between.
    return id === undefined
      ? undefined
      : {
          adds: [feedNameClaim(id, name)],
          removes: [feedNameClaim(id, getState().rssFeeds![id]!.name)],
          mayRemove: [`feed-name ${id}`],
          act: (options) => updateFeedTitle(id, name, options),
        }
  },

  'remove feed': async (random) => {
    const id = pickFeedId(random)
    if (id === undefined) {
      return undefined
    }
    const { removes = [], mayRemove = [] } = describeRemoval(id)
    // Posts that have been moved out of the Feed do not match, so their removal is not claimed.
    const posts = await database.collections.documents.find({
      selector: { 'source_specific_data.rss_feed': id, triage_status: DocumentLocation.Feed },
    })
    // Loaded while preparing, when the posts can still tell their children; a post without any
    // adds nothing.
    const highlights = await getDocuments<Highlight>(
      posts.flatMap(({ children }) => children ?? []),
    )
    return {
      removes: [...removes, ...posts.map((post) => postClaim(post.id))],
      // A device may know the feed and not yet its posts.
      mayRemove: [
        ...mayRemove,
        ...(await listWithDescendants(posts)),
        // Another device's older undo may bring the posts back without them.
        ...(await Promise.all(highlights.map(listShown))).flat(),
        // An undo may have put them into the feed by name.
        ...namePosts(id).flatMap((it) => [documentClaim(it), postClaim(it), `location ${it}`]),
      ],
      // What somebody has annotated stays in the Archive.
      mayAdd: [...posts.map((post) => post.id), ...namePosts(id)].flatMap((it) => [
        savedClaim(it),
        locationClaim(it, DocumentLocation.Archive),
      ]),
      act: inBulk((options) => removeFeeds([id], options)),
    }
  },

  'make folder': async (_random, name) =>
    getFolders().length < MOST_FOLDERS
      ? { adds: [folderClaim(name)], act: (options) => createRssFolder(name, '', options) }
      : undefined,

  'file feed': async (random) => {
    const feedId = pickFeedId(random)
    const folder = random.pick(getFolders())
    // The claim goes by the key of the folder's view, while the change itself needs the folder's
    // own id. A folder whose view is missing is passed over.
    const view = folder && getState().filteredViews?.[folder.filteredViewId]
    return feedId && view
      ? toggleFeed(filedClaim(getViewKey(view), feedId), feedId, folder.id)
      : undefined
  },

  'pin feed': async (random) => {
    const feedId = pickFeedId(random)
    // No folder id is passed, which makes the toggle pin or unpin the feed.
    return feedId ? toggleFeed(pinnedClaim(feedId), feedId) : undefined
  },
}
