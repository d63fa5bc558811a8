import { useEffect } from 'react'
import { useFind } from '#/database/live/hooks'
import { Category } from '#/foundations/documents/documentEnums'
import { addDefaultProtocol, normalizeUrl } from '#/foundations/text/urls'
import { forgetLink, useUnsavedLinks } from '#/store/unsavedLinks'

/** By as much may the server's clock be behind. */
const CLOCKS_DIFFER_MS = 60_000

/** Feeds and mails bring texts of their own, perhaps only the summary of a page. */
const PAGES = [Category.Article, Category.EPUB, Category.PDF, Category.Tweet, Category.Video]

const toAddress = (url: string) => normalizeUrl(addDefaultProtocol(url))

/** The server may have saved a link whose answer was lost, and so may another device. */
export function useForgetSavedLinks(): void {
  const links = useUnsavedLinks().filter(({ hasFailed }) => hasFailed)
  const firstAskedAt = Math.min(...links.map(({ askedAt }) => askedAt))
  const [documents] = useFind(
    'documents',
    links.length > 0
      ? {
          selector: {
            category: { $in: PAGES },
            saved_at: { $gt: firstAskedAt - CLOCKS_DIFFER_MS },
          },
        }
      : null,
  )
  useEffect(() => {
    for (const { url, askedAt } of links) {
      const isSaved = documents.some(
        (it) =>
          it.saved_at > askedAt - CLOCKS_DIFFER_MS && toAddress(it.url ?? '') === toAddress(url),
      )
      if (isSaved) {
        forgetLink(url)
      }
    }
  })
}
