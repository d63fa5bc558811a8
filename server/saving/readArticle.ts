import { Thread } from '../threads/Thread'
import type { extractFromPage } from './articleThread'
import type { Article } from './extractArticle'

const thread = new Thread<typeof extractFromPage>('server/saving/articleThread.ts')

/** The readable part of a web page. Even a short page can take hours, so none is read in the server itself. */
export const readArticle = (page: string, url: string): Promise<Article | undefined> =>
  thread.call({ page, url })
