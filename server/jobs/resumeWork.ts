import { completeWaitingPosts } from '../feeds/completePosts'
import { parseDocuments } from '../saving/parseDocument'
import { IMPORT_SOURCE } from '../saving/savedPages'
import type { ServerContext } from '../serverContext'
import { answerWaiting } from '../whisperkind/runAutomaticPrompts'

/** Takes up what the end of the last run cut short. */
export function resumeWork(server: ServerContext): void {
  for (const accountId of server.accounts.all.keys()) {
    const library = server.libraryOf(accountId)
    // Deleted ones too: they may come back.
    const unread = library
      .allDocuments()
      .filter(({ parsed_doc_id, source }) =>
        parsed_doc_id
          ? library.contents.get(String(parsed_doc_id))?.value.status === 'pending'
          : source === IMPORT_SOURCE,
      )
    void server.jobs.startQueued(accountId, { withStarted: true })
    // A job that parses one of them has given it a new content by now.
    const stillUnread = unread
      .filter(({ id, parsed_doc_id }) => library.anyDocument(id)?.parsed_doc_id === parsed_doc_id)
      .map(({ id }) => id)
    void server.jobs.inBackground(() => parseDocuments(server, library, stillUnread))
    void server.jobs.inBackground(() => completeWaitingPosts(server, library))
    answerWaiting(server, library)
  }
}
