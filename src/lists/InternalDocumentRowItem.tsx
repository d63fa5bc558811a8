/*
 * Draws one document as a row: source, title with tags, description, author and time, cover and
 * progress. `useTitleLayout` splits title and tags between a first line across the full width and
 * further lines beside the cover. Its measuring copy is rendered within the row, which stays
 * transparent until the measurement is there but already takes up its space. The number of further
 * lines then decides how many are left for the description.
 */
import { isEqual } from 'lodash-es'
import { memo } from 'react'
import { TouchableOpacity, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { getFormattedDate } from '#/foundations/dates'
import type { SearchMatches } from '#/foundations/documentTypes'
import { DocumentIcon } from '#/lists/DocumentIcon'
import { COVER_WIDTH, Cover } from '#/lists/row/Cover'
import type { DocumentRowData } from '#/lists/row/rowData'
import { makeRowStyles } from '#/lists/row/rowStyles'
import { TagPill } from '#/lists/row/TagPill'
import { useTitleLayout } from '#/lists/row/useTitleLayout'
import { useRenderSearchMatchHtml } from '#/lists/useRenderSearchMatchHtml'
import { useMobileAreAnimationsDisabled } from '#/store/displayModes'
import { MoreIcon } from '#/ui/icons/icons'
import { ProgressBar } from '#/ui/ProgressBar'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/ThemedText'
import { useStyleWithThemeAndProps, useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

/**
 * The row compares old and new props by content, so a new `tagNames` array with the same names
 * does not draw it again. Functions are equal only when they are the same one: a caller that
 * creates `onOpenMenu` anew at each render loses the benefit.
 */
export interface InternalDocumentRowItemProps extends DocumentRowData {
  id: string
  fontScale: number
  searchMatches?: SearchMatches
  /** Without it there is no menu button. */
  onOpenMenu?: () => void
}

/** What a row shows. It is drawn again only when something of that changes. */
export const InternalDocumentRowItem = memo(function InternalDocumentRowItem({
  id,
  title,
  author,
  imageUrl,
  summary,
  sourceName,
  favicon,
  timeText,
  dateToShow,
  readingDepth,
  scrollDepth,
  category,
  sourceUrl,
  tagNames,
  isUnseen,
  fontScale,
  searchMatches,
  onOpenMenu,
}: InternalDocumentRowItemProps) {
  const theme = useTheme()
  const styles = useStyleWithThemeAndProps(makeRowStyles, fontScale)
  // Only the fade-in is animated, over 100 ms. While the row is not measured the duration is 0, so
  // it turns transparent at once when a new measurement is due.
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  // The cover takes width from the further lines only, as the first line runs above it. Without an
  // image that width is 0.
  const { layout, otherLineCount, onOtherLinesLayout, isMeasured, measuringCopy } = useTitleLayout({
    id,
    title,
    tagNames,
    fontScale,
    coverWidth: imageUrl ? COVER_WIDTH : 0,
  })
  // A null or undefined result falls back to the summary below, and likewise to the author. An
  // empty summary or author is replaced by a placeholder text.
  const matchingText = useRenderSearchMatchHtml(searchMatches?.content_match)
  const matchingAuthor = useRenderSearchMatchHtml(searchMatches?.author_match)

  // With three tags and a `topTagCount` of 1, the first tag stands beside the first line of the
  // title and the other two go to the line below.
  const topTags = tagNames.slice(0, layout.topTagCount)
  // Tags left over here also cut the rest of the title from two lines to one, to make room for
  // them.
  const otherTags = tagNames.slice(layout.topTagCount)
  // The description gets 3 lines less `otherLineCount`: with one further title line it has 2, with
  // two it has 1. The count has to stay below 3, because React Native takes a `numberOfLines` of 0
  // as no limit.
  return (
    <Animated.View
      style={[
        styles.row,
        {
          opacity: isMeasured ? 1 : 0,
          transitionProperty: 'opacity',
          transitionDuration: areAnimationsDisabled || !isMeasured ? 0 : 100,
        },
      ]}
    >
      {isUnseen ? <View style={styles.unseenDot} /> : null}
      <View style={styles.sourceRow}>
        <View style={styles.source}>
          <DocumentIcon
            category={category}
            faviconUrl={favicon}
            sourceUrl={sourceUrl}
            iconColor={theme.iconTertiary}
          />
          <ThemedText secondary numberOfLines={1} ellipsizeMode="tail" style={styles.sourceName}>
            {sourceName}
          </ThemedText>
        </View>
        {onOpenMenu ? (
          <TouchableOpacity
            role="button"
            aria-label="Document actions"
            {...HEADER_BUTTON_TOUCH}
            onPress={onOpenMenu}
          >
            <SvgIcon svg={MoreIcon} color={theme.iconSecondary} />
          </TouchableOpacity>
        ) : null}
      </View>
      <View>
        <View style={styles.titleRow}>
          <ThemedText numberOfLines={1} style={styles.title}>
            {layout.titleTopRow}
          </ThemedText>
          <Tags names={topTags} fontScale={fontScale} />
        </View>
        {measuringCopy}
      </View>
      <View style={styles.content}>
        <View style={styles.texts}>
          {otherLineCount > 0 ? (
            <View style={styles.secondRow} onLayout={onOtherLinesLayout}>
              {layout.otherTitleRows ? (
                <ThemedText numberOfLines={otherTags.length > 0 ? 1 : 2} style={styles.title}>
                  {layout.otherTitleRows}
                </ThemedText>
              ) : null}
              <Tags names={otherTags} fontScale={fontScale} />
            </View>
          ) : null}
          <View style={styles.details}>
            <ThemedText
              secondary
              numberOfLines={3 - otherLineCount}
              ellipsizeMode="tail"
              style={styles.description}
            >
              <ThemedText tertiary>
                {dateToShow ? `${getFormattedDate(new Date(dateToShow))} · ` : ''}
              </ThemedText>
              {matchingText ?? (summary || '[No summary]')}
            </ThemedText>
            <View style={styles.infoRow}>
              <ThemedText secondary numberOfLines={1} ellipsizeMode="tail" style={styles.author}>
                {matchingAuthor ?? (author || 'Unknown')}
              </ThemedText>
              {timeText ? (
                <ThemedText secondary numberOfLines={1} ellipsizeMode="tail" style={styles.time}>
                  <ThemedText tertiary>{'\u00a0· '}</ThemedText>
                  {timeText}
                </ThemedText>
              ) : null}
            </View>
          </View>
        </View>
        {imageUrl ? <Cover imageUrl={imageUrl} /> : null}
      </View>
      <View style={styles.progress}>
        {readingDepth > 0 || scrollDepth > 0 ? (
          <ProgressBar thin readingDepth={readingDepth} scrollDepth={scrollDepth} />
        ) : null}
      </View>
    </Animated.View>
  )
}, isEqual)

/**
 * The name is the key, so the names within one list have to be distinct. An empty list renders
 * nothing.
 */
function Tags({ names, fontScale }: { names: string[]; fontScale: number }) {
  return names.map((name) => <TagPill key={name} name={name} fontScale={fontScale} />)
}
