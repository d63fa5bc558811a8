import type { SQLiteStorageInstance } from '#/database/storage/storageInstance'

const COLLECTION = 'documents'
const FIRST_UPDATE_MS = 10_000
const UPDATE_INTERVAL_MS = 300_000

/** Documents have many indexes that look alike; SQLite picks the right one by its statistics. */
export function keepStatisticsFresh(instance: SQLiteStorageInstance): void {
  if (instance.collectionName !== COLLECTION) {
    return
  }
  const update = () => {
    // The failure is reported where statements run; queries then go by the older statistics.
    instance.updateStatistics().catch(() => {})
  }
  const firstUpdate = setTimeout(update, FIRST_UPDATE_MS)
  const updates = setInterval(update, UPDATE_INTERVAL_MS)
  instance.changeStream().subscribe({
    complete() {
      clearTimeout(firstUpdate)
      clearInterval(updates)
    },
  })
}
