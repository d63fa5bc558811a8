import { Thread } from '../threads/Thread'
import type { extractFromPage } from './articleThread'
import { type Article, extractArticle } from './extractArticle'

/** Less HTML than this is read sooner than a thread starts. */
const SHORT_PAGE = 30_000

const thread = new Thread<typeof extractFromPage>('server/saving/articleThread.ts')

/** The readable part of a web page, found without holding up other answers. */
export async function readArticle(page: string, url: string): Promise<Article | undefined> {
  return page.length < SHORT_PAGE ? extractArticle(page, url) : thread.call({ page, url })
}
