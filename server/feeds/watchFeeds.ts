import type { ServerContext } from '../serverContext'
import { refreshFeeds } from './importPosts'

const THREE_WEEKS = 21 * 86_400_000

/** A short feed would let go of posts before somebody opens an app again. Gives a function that ends it. */
export function watchFeeds(server: ServerContext, pause: number): () => void {
  const timer = setInterval(() => {
    for (const { id, lastVisit = 0 } of server.accounts.all.values()) {
      if (Date.now() - lastVisit < THREE_WEEKS) {
        void server.jobs.inBackground(() => refreshFeeds(server, server.libraryOf(id)))
      }
    }
  }, pause)
  return () => clearInterval(timer)
}
