import type { ServerContext } from '../serverContext'
import { refreshFeeds } from './importPosts'

/** A long journey or illness should cost nobody a post; who stays away for longer has left. */
const HALF_A_YEAR = 183 * 86_400_000

/** A short feed would let go of posts before somebody opens an app again. Gives a function that ends it. */
export function watchFeeds(server: ServerContext, pause: number): () => void {
  const timer = setInterval(() => {
    for (const { id, lastVisit = 0 } of server.accounts.all.values()) {
      if (Date.now() - lastVisit < HALF_A_YEAR) {
        void server.jobs.inBackground(() => refreshFeeds(server, server.libraryOf(id)))
      }
    }
  }, pause)
  return () => clearInterval(timer)
}
