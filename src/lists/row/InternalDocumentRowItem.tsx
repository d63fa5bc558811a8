import { isEqual } from 'lodash-es'
import { memo } from 'react'
import {
  type StyleProp,
  Text,
  type TextStyle,
  TouchableOpacity,
  useWindowDimensions,
  View,
} from 'react-native'
import type { SearchMatches } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import { getFormattedDate } from '#/foundations/text/dates'
import { getDirection } from '#/foundations/text/getDirection'
import { useTime } from '#/foundations/useTime'
import { COVER_WIDTH, Cover } from '#/lists/row/Cover'
import { DocumentIcon } from '#/lists/row/DocumentIcon'
import type { DocumentRowData } from '#/lists/row/rowData'
import { makeRowStyles } from '#/lists/row/rowStyles'
import { getAuthorMatch } from '#/lists/row/searchMatch'
import { useRenderSearchMatchHtml } from '#/lists/row/useRenderSearchMatchHtml'
import { useTitleLayout } from '#/lists/row/useTitleLayout'
import { MoreIcon } from '#/ui/icons/icons'
import { ProgressBar } from '#/ui/progress/ProgressBar'
import { SvgIcon } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { useStyleWithThemeAndProps, useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

export interface InternalDocumentRowItemProps extends DocumentRowData {
  id: string
  fontScale: number
  searchMatches?: SearchMatches
  /** Without it there is no menu button. */
  onOpenMenu?: () => void
}

/** Plain texts with colours from the row's styles: a list draws hundreds of them as it scrolls. */
const SCALABLE = { maxFontSizeMultiplier: MaxFontSizeMultiplier.BASE }

/**
 * Sets the date apart, so that the text after it decides the direction of both, and with that the end at which they
 * are cut. Browsers go by the attribute, phones by the signs around the date.
 */
const LEFT_TO_RIGHT = { dir: 'ltr' }

/** With some to spare for wide letters, and for words that go on in the next line. */
const CHARACTER_WIDTH = 8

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
  const coverWidth = imageUrl ? COVER_WIDTH : 0
  const { layout, otherLineCount, onOtherLinesLayout, isMeasured, measuringCopy } = useTitleLayout({
    id,
    title,
    tagNames,
    fontScale,
    coverWidth,
  })
  const textLineCount = 3 - otherLineCount
  const textWidth = useWindowDimensions().width - 2 * Spacing.baseHorizontalMargin - coverWidth
  const matchingText = useRenderSearchMatchHtml(
    searchMatches?.content_match,
    Math.floor((textLineCount * textWidth) / (CHARACTER_WIDTH * fontScale)),
  )
  const matchingAuthor = useRenderSearchMatchHtml(
    searchMatches && getAuthorMatch(searchMatches, author),
  )

  const dateText = useTime(() => (dateToShow ? getFormattedDate(new Date(dateToShow)) : ''))
  // In a browser a line of the title begins where its row does, and not at its own side.
  const titleDirection = { dir: getDirection(title) }
  const topTags = tagNames.slice(0, layout.topTagCount)
  const otherTags = tagNames.slice(layout.topTagCount)
  return (
    <View style={[styles.row, isMeasured ? undefined : styles.hidden]}>
      {isUnseen ? <View style={styles.unseenDot} /> : null}
      <View style={styles.sourceRow}>
        <DocumentIcon
          category={category}
          faviconUrl={favicon}
          sourceUrl={sourceUrl}
          iconColor={theme.iconTertiary}
        />
        <Text {...SCALABLE} numberOfLines={1} ellipsizeMode="tail" style={styles.sourceName}>
          {sourceName}
        </Text>
        {onOpenMenu ? <MenuButton onPress={onOpenMenu} /> : null}
      </View>
      <View {...titleDirection} style={styles.titleRow}>
        <Text {...SCALABLE} numberOfLines={1} style={styles.title}>
          {layout.titleTopRow}
        </Text>
        <Tags names={topTags} style={styles.tag} />
      </View>
      <View style={styles.content}>
        {measuringCopy}
        <View style={styles.texts}>
          {otherLineCount > 0 ? (
            <View {...titleDirection} style={styles.secondRow} onLayout={onOtherLinesLayout}>
              {layout.otherTitleRows ? (
                <Text
                  {...SCALABLE}
                  numberOfLines={otherTags.length > 0 ? 1 : 2}
                  style={styles.title}
                >
                  {layout.otherTitleRows}
                </Text>
              ) : null}
              <Tags names={otherTags} style={styles.tag} />
            </View>
          ) : null}
          <Text
            {...SCALABLE}
            numberOfLines={textLineCount}
            ellipsizeMode="tail"
            style={styles.description}
          >
            {dateText ? (
              <Text {...SCALABLE} style={styles.faint}>
                <Text {...SCALABLE} {...LEFT_TO_RIGHT}>
                  {`\u2068${dateText}\u2069`}
                </Text>
                {' · '}
              </Text>
            ) : null}
            {matchingText ?? (summary || '[No summary]')}
          </Text>
          <View style={styles.infoRow}>
            <Text {...SCALABLE} numberOfLines={1} ellipsizeMode="tail" style={styles.author}>
              {matchingAuthor ?? (author || 'Unknown')}
            </Text>
            {timeText ? (
              <Text {...SCALABLE} numberOfLines={1} ellipsizeMode="tail" style={styles.time}>
                <Text {...SCALABLE} style={styles.faint}>
                  {'\u00a0· '}
                </Text>
                {timeText}
              </Text>
            ) : null}
          </View>
        </View>
        {imageUrl ? <Cover imageUrl={imageUrl} /> : null}
      </View>
      <View style={styles.progress}>
        {readingDepth > 0 || scrollDepth > 0 ? (
          <ProgressBar thin readingDepth={readingDepth} scrollDepth={scrollDepth} />
        ) : null}
      </View>
    </View>
  )
}, isEqual)

const AT_END = { marginStart: 'auto' } as const

/** The same in every row, so it isn't drawn again when a row is used for another document. */
const MenuButton = memo(function MenuButton({ onPress }: { onPress: () => void }) {
  const { iconSecondary } = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label="Document actions"
      {...HEADER_BUTTON_TOUCH}
      style={AT_END}
      onPress={onPress}
    >
      <SvgIcon svg={MoreIcon} color={iconSecondary} />
    </TouchableOpacity>
  )
})

function Tags({ names, style }: { names: string[]; style: StyleProp<TextStyle> }) {
  return names.map((name) => (
    <Text key={name} {...SCALABLE} numberOfLines={1} style={style}>
      {name}
    </Text>
  ))
}
