import { type ReactNode, useMemo } from 'react'
import { makeLogger } from '#/foundations/logger'
import { bringMatchIntoView, parseSearchMatch } from '#/lists/row/searchMatch'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const logger = makeLogger('useRenderSearchMatchHtml')

/** A snippet of a search result as text runs, the matched words set off; an empty one stays as it is. */
export function useRenderSearchMatchHtml(
  searchMatch: string | null | undefined,
  visibleCharacters = Number.POSITIVE_INFINITY,
): ReactNode {
  const { selection } = useTheme()
  return useMemo(() => {
    if (!searchMatch) {
      return searchMatch
    }
    const runs = parseSearchMatch(searchMatch, (position) =>
      logger.error('cannot render HTML node into native', { position }),
    )
    return bringMatchIntoView(runs, visibleCharacters).map(({ text, isMatch }, position) => (
      <ThemedText
        // biome-ignore lint/suspicious/noArrayIndexKey: runs have nothing but their place
        key={position}
        style={isMatch ? { backgroundColor: selection, fontWeight: 'bold' } : undefined}
      >
        {text}
      </ThemedText>
    ))
  }, [searchMatch, visibleCharacters, selection])
}
