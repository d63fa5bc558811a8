import { sortBy } from 'lodash-es'
import { identifyPage, isSavedAs } from '../../src/foundations/text/identifyPage'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import type { Category, Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { fetchFromWeb } from './fetchFromWeb'

/** Apps refuse a document with a longer one. */
const LONGEST_ADDRESS = 1000

/** Marks what a list has brought, perhaps with a title that somebody gave it. */
export const IMPORT_SOURCE = 'Ombrel import'

/** As it is stored and compared. */
export function readWebAddress(text: string): string | undefined {
  const url = parseUrl(text)
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href : undefined
}

/** Nothing when no page can be saved under it. */
export function savableAddress(text: string): string | undefined {
  const url = readWebAddress(text)
  return url && url.length <= LONGEST_ADDRESS ? url : undefined
}

/** Links in mails may be longer, and lead to a short address. */
export const findSavableAddress = async (url: string): Promise<string | undefined> =>
  savableAddress(url) ?? savableAddress((await fetchFromWeb(url)).url)

const PAGES: Category[] = ['article', 'epub', 'pdf', 'tweet', 'video']

/** Feeds and mails bring texts of their own, perhaps with less than the page has: in the library, too, they stay apart. */
export const isPage = ({ category }: Document): boolean => PAGES.includes(category)

export const listSavedPages = (library: Library): Document[] =>
  library.liveDocuments().filter(isPage)

/** Of several, the one that was saved last has the text that the page had then. */
export function findSavedPage(library: Library, address: string): Document | undefined {
  const page = identifyPage(address)
  const saved = listSavedPages(library).filter((it) => isSavedAs(it, page))
  return sortBy(saved, 'saved_at').at(-1)
}
