/*
 * Keeps the rows of `global_tags` in step with the tags that documents hold. Each change event of
 * the documents is compared with the data before it, and the differences are summed per tag in a
 * shared map. A timer then flushes the map: the stored tags are read, the differences added, and
 * the results upserted or deleted. At start-up, additionalMiddleware first recounts everything if
 * the cache lacks the mark of complete counts, and subscribes to changes after that.
 */
import { Cache } from '#/database/cache'
import type { Database } from '#/database/database'
import { withDatabaseFile } from '#/database/databaseFile'
import { getStorage } from '#/database/live/storedQueries'
import { quoteIdentifier } from '#/database/storage/tables'
import { makeGlobalTagData } from '#/database/tags/globalTags'
import { populateMetadataSearchMiddleware } from '#/database/upperRoomCalls'
import { batchifyDatabaseUpdate } from '#/database/writes/batchedUpdates'
import type { ChangeEvent } from '#/database/writes/changePatches'
import { Category } from '#/foundations/documents/documentEnums'
import type { DocumentTag, DocumentTags, GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName, cleanUpTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('globalTagCounts')

/**
 * Each change starts the wait again, so a run of quick writes ends in one flush after the last of
 * them.
 */
const FLUSH_DELAY_MS = 1000
/** In the cache while the counts hold every change. A start without it counts anew, such as after a killed app. */
const COUNTED_KEY = 'areTagsCounted'

/**
 * A difference to be added to a stored tag, not a count. `id` is the cleaned name in lower case,
 * so 'News' and 'news' share one entry.
 */
interface TagCountChange {
  id: string
  name: string
  totalCountDelta: number
  firstClassDocumentCountDelta: number
  highlightCountDelta: number
  /**
   * A new spelling leaves the deltas at 0; without this flag it would not be saved.
   */
  hasNameChanged: boolean
  /** Removals leave the tag's spelling alone. */
  isNameFromRemoval: boolean
}

/** What changed since the last flush, by tag. */
let accumulator = new Map<string, TagCountChange>()
let flushTimer: ReturnType<typeof setTimeout> | undefined
let lastFlush: Promise<void> = Promise.resolve()
/**
 * Starts as true, so that the first change of a session removes the mark from the cache.
 */
let isMarkedAsCounted = true

/**
 * Merges a change into the entry of its tag. The first change becomes the entry itself and is
 * altered by later ones, so callers must not use it again.
 */
function accumulate(change: TagCountChange): void {
  const known = accumulator.get(change.id)
  if (!known) {
    accumulator.set(change.id, change)
    return
  }
  known.totalCountDelta += change.totalCountDelta
  known.firstClassDocumentCountDelta += change.firstClassDocumentCountDelta
  known.highlightCountDelta += change.highlightCountDelta
  known.hasNameChanged ||= change.hasNameChanged
  // The latest spelling that doesn't come from a removal wins: after adding 'News' and removing
  // 'news' it is still 'News'.
  if (!change.isNameFromRemoval) {
    known.name = change.name
    known.isNameFromRemoval = false
  }
}

export function upsertTagInAccumulator({
  database,
  tags,
  delta,
  isFromHighlight,
  hasNameChanged = false,
}: {
  database: Database
  tags: DocumentTag[]
  delta: 1 | -1 | 0
  isFromHighlight: boolean
  hasNameChanged?: boolean
}): void {
  // An event often has nothing for one of its groups; returning here keeps it from dropping the
  // mark and restarting the timer.
  if (tags.length === 0) {
    return
  }
  for (const tag of tags) {
    const name = cleanUpTagName(tag.name)
    accumulate({
      id: name.toLowerCase(),
      name,
      totalCountDelta: delta,
      firstClassDocumentCountDelta: isFromHighlight ? 0 : delta,
      highlightCountDelta: isFromHighlight ? delta : 0,
      hasNameChanged,
      isNameFromRemoval: delta < 0,
    })
  }
  scheduleFlush(database)
}

function scheduleFlush(database: Database): void {
  // Done before the wait and not at the flush: if the app ends in between, the collected changes
  // are lost and the next start has to recount.
  markAsCounted(false)
  clearTimeout(flushTimer)
  flushTimer = setTimeout(() => flushTagCounts(database), FLUSH_DELAY_MS)
}

function markAsCounted(areCounted: boolean): void {
  // Compares with the state in memory, so a burst of changes touches the cache once.
  if (isMarkedAsCounted === areCounted) {
    return
  }
  isMarkedAsCounted = areCounted
  const marking = areCounted ? Cache.setItem(COUNTED_KEY, 1) : Cache.removeItem(COUNTED_KEY)
  marking.catch((error) =>
    logger.warn('Whether all tags are counted could not be marked', { error: String(error) }),
  )
}

/** One after the other: a flush reads the counts that the one before has written. */
export function flushTagCounts(database: Database): Promise<void> {
  // saveCollectedChanges catches failed saves itself. If its promise rejected, the chain would
  // stay rejected and later flushes would be skipped.
  lastFlush = lastFlush.then(() => saveCollectedChanges(database))
  return lastFlush
}

async function saveCollectedChanges(database: Database): Promise<void> {
  // Copied and replaced without an `await` in between, so changes that arrive during the save land
  // in the new map and none is lost or saved twice.
  const changes = [...accumulator.values()]
  accumulator = new Map()
  // A tag that one document gained and then lost within the wait sums to 0 and needs no write.
  const isWorthSaving = changes.some((change) => change.totalCountDelta || change.hasNameChanged)
  // After sign-out there is no library left whose tags could count.
  if (!database.isInitialized()) {
    return
  }
  try {
    if (isWorthSaving) {
      await saveGlobalTagsChanges(changes, database)
    }
    // Changes that came in during the save are not stored yet; the mark then waits for their
    // flush.
    markAsCounted(accumulator.size === 0)
  } catch (error) {
    logger.error('Saving the counts of tags failed, they are saved with the next change', {
      error: String(error),
    })
    // Merges with what has come in meanwhile. No timer is started here, so the next change or an
    // explicit flush saves them.
    changes.forEach(accumulate)
  }
}

/**
 * Expects at most one change per tag, as the accumulator ensures: each is applied to the count
 * read at the beginning, so a second one would overwrite the first.
 */
export async function saveGlobalTagsChanges(
  changes: readonly TagCountChange[],
  database: Database,
): Promise<void> {
  const collection = database.collections.global_tags
  const storedTags = new Map((await collection.findAll()).map((tag) => [tag.id, tag]))
  const idsToDelete: string[] = []
  const tagsToUpsert: GlobalTag[] = []
  for (const change of changes) {
    const tag = applyTagChange(change, storedTags)
    if (tag && tag.totalCount > 0) {
      tagsToUpsert.push(tag)
    } else if (tag) {
      idsToDelete.push(tag.id)
    }
  }
  // An empty list makes no batches and thus no call. The empty options must be there, since
  // batchifyDatabaseUpdate throws unless the last argument is an object.
  await Promise.all([
    batchifyDatabaseUpdate({
      args: [idsToDelete, {}],
      collectionName: 'global_tags',
      func: collection.deleteByIds,
    }),
    batchifyDatabaseUpdate({
      args: [tagsToUpsert, {}],
      collectionName: 'global_tags',
      func: collection.bulkUpsert,
    }),
  ])
}

/** The tag after the change; without a count above 0 it is to be deleted. */
function applyTagChange(
  change: TagCountChange,
  storedTags: Map<string, GlobalTag>,
): GlobalTag | undefined {
  const { cleanTagName, validationError } = cleanAndValidateTagName(change.name, { isInUse: true })
  // The change is dropped, not tried again, and the others go on.
  if (validationError) {
    logger.warn('Invalid tag name', { validationError: validationError.message })
    return undefined
  }
  const storedTag = storedTags.get(cleanTagName.toLowerCase())
  // There is nothing to subtract from; going on would build a tag with a negative count.
  if (!storedTag && change.totalCountDelta < 0) {
    return undefined
  }
  const tag = storedTag ?? makeGlobalTagData(cleanTagName)
  // A stored 3, 2, 1 with one highlight removed becomes 2, 2, 0. The time of assignment moves on a
  // net gain alone, so a recount that confirms the count leaves it.
  return {
    ...tag,
    name: change.isNameFromRemoval ? tag.name : cleanTagName,
    totalCount: tag.totalCount + change.totalCountDelta,
    firstClassDocumentsCount: tag.firstClassDocumentsCount + change.firstClassDocumentCountDelta,
    highlightsCount: tag.highlightsCount + change.highlightCountDelta,
    lastAssignedAt: change.totalCountDelta > 0 ? Date.now() : tag.lastAssignedAt,
  }
}

/**
 * Missing, deleted and untagged data all give an empty object. An insert thus counts every tag as
 * added, a deletion every tag as removed.
 */
const getTags = (stored: ChangeEvent['documentData'] | undefined): DocumentTags =>
  (stored && !stored._deleted && stored.tags) || {}

/** Counts what has been stored: a write that fails changes no counts. */
export function saveGlobalTagsCountMiddleware(database: Database): void {
  const countTags = ({ documentData, previousDocumentData }: ChangeEvent) => {
    const oldTags = getTags(previousDocumentData)
    const newTags = getTags(documentData)
    // Decides for the removed tags as well, so the data of a deletion must still carry its
    // category.
    const isFromHighlight = documentData.category === Category.Highlight
    const count = (tags: DocumentTag[], delta: 1 | -1 | 0, hasNameChanged = false) =>
      upsertTagInAccumulator({ database, tags, delta, isFromHighlight, hasNameChanged })

    const pick = (tags: DocumentTags, isWanted: (key: string) => boolean) =>
      Object.keys(tags)
        .filter(isWanted)
        .map((key) => tags[key]!)
    // `Object.hasOwn` ignores inherited keys; with `in`, a tag such as `constructor` would seem to
    // be there already.
    count(
      pick(newTags, (key) => !Object.hasOwn(oldTags, key)),
      1,
    )
    count(
      pick(oldTags, (key) => !Object.hasOwn(newTags, key)),
      -1,
    )
    // The same key with another spelling, such as 'Reading' turned 'READING': no count moves, but
    // the name has to be saved.
    count(
      pick(
        newTags,
        (key) => Object.hasOwn(oldTags, key) && newTags[key]!.name !== oldTags[key]!.name,
      ),
      0,
      true,
    )
  }
  database.getInstance().collections.documents!.eventBulks$.subscribe(({ events }) => {
    for (const event of events as ChangeEvent[]) {
      countTags(event)
    }
  })
}

/** Brings the counts from what is stored to what the documents hold, once the database stands. */
async function countTagsAnew(database: Database): Promise<void> {
  const table = quoteIdentifier(getStorage(database.getInstance().collections.documents!).tableName)
  const storedTags = await database.collections__force.global_tags.findAll()
  // JSON_EACH makes one row per tag of a document. A tag without a name goes by its key, and each
  // spelling is counted apart for highlights and for other records.
  const counts = await withDatabaseFile((connection) =>
    connection.read((run) =>
      run<{ name: string; isFromHighlight: 0 | 1; count: number }>({
        query: `SELECT COALESCE(JSON_EXTRACT(tag.value, '$.name'), tag.key) AS name,
            JSON_EXTRACT(data, '$.category') = '${Category.Highlight}' AS isFromHighlight,
            COUNT(1) AS count
          FROM ${table}, JSON_EACH(data, '$.tags') AS tag
          WHERE deleted = 0 AND JSON_EXTRACT(data, '$.localOnly.allTagsJoined') <> '||||||'
          GROUP BY 1, 2;`,
        method: 'countTagsAnew',
      }),
    ),
  )
  // Takes away all that is stored, then adds what was found: 3 stored and 4 found give -3 + 4 =
  // +1. A tag that no document holds ends at 0 and is deleted.
  const changes = storedTags.map(
    (tag): TagCountChange => ({
      id: tag.id,
      name: tag.name,
      totalCountDelta: -tag.totalCount,
      firstClassDocumentCountDelta: -tag.firstClassDocumentsCount,
      highlightCountDelta: -tag.highlightsCount,
      hasNameChanged: false,
      isNameFromRemoval: true,
    }),
  )
  // Spellings meet again here: 2 of 'News' and 1 of 'news' add 3 to one tag. Marked like removals,
  // they keep the stored spelling; a tag not stored yet takes the name given here.
  for (const { name, isFromHighlight, count } of counts) {
    const cleanName = cleanUpTagName(name)
    changes.push({
      id: cleanName.toLowerCase(),
      name: cleanName,
      totalCountDelta: count,
      firstClassDocumentCountDelta: isFromHighlight ? 0 : count,
      highlightCountDelta: isFromHighlight ? count : 0,
      hasNameChanged: false,
      isNameFromRemoval: true,
    })
  }
  changes.forEach(accumulate)
  // The cache has no mark, but the flag in memory starts as true. Without this, marking after the
  // flush would return early and the next start would recount.
  markAsCounted(false)
  // A flush before the database is initialized would discard the changes, so it waits for that
  // without holding up the caller.
  database.initialize().then(
    () => flushTagCounts(database),
    // Whoever started the database hears of it; the mark stays for the next start.
    () => {},
  )
}

export async function additionalMiddleware(database: Database): Promise<void> {
  try {
    // Nobody writes documents yet, so none is counted twice.
    if (!(await Cache.getItem(COUNTED_KEY))) {
      await countTagsAnew(database)
    }
  } catch (error) {
    logger.error('Counting tags anew failed, it is tried again at the next start', {
      error: String(error),
    })
  }
  saveGlobalTagsCountMiddleware(database)
  populateMetadataSearchMiddleware(database.getInstance())
}
