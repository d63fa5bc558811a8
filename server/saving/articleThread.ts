/*
 * Runs the extraction of an article as an answer to calls between threads.
 */
import { answerCalls } from '../threads/answerCalls'
import { extractArticle } from './extractArticle'

export const extractFromPage = ({ page, url }: { page: string; url: string }) =>
  extractArticle(page, url)

answerCalls(extractFromPage)
