/*
 * Draws one document as a pressable cover with title and author, plus a placeholder of matching
 * size for a row that is still loading. Title, author and picture address all go through
 * getDocumentOverrideOrReal, so they follow one lookup. The cover goes from picture to fallback
 * when there is no address or loading fails, and an EPUB with an image gets a narrower book shape.
 * A tap is passed to the caller, while a long press is handled here through the focused document
 * and the actions sheet.
 */
import { LinearGradient } from 'expo-linear-gradient'
import { memo } from 'react'
import { type ImageStyle, Pressable, StyleSheet, View } from 'react-native'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { DisplayTheme } from '#/foundations/screenEnums'
import {
  bookCoverImageWidth,
  coverImageBorderWidth,
  coverImageSize,
  margin,
} from '#/lists/home/cardMeasures'
import type { ListedDocument } from '#/lists/listedDocument'
import { useFallbackCover } from '#/lists/row/fallbackCovers'
import { PRESSABLE_DOCUMENT } from '#/lists/row/pressableDocument'
import { openDocumentInboxActionsSubMenu } from '#/store/sheets'
import { setFocusedDocumentId } from '#/store/transientState'
import { ArticleIcon, BookIcon, EmailIcon, PdfIcon, TweetIcon, VideoIcon } from '#/ui/icons/icons'
import { Picture } from '#/ui/Picture'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useThemeType } from '#/ui/theming'
import { useBrokenPicture } from '#/ui/useBrokenPicture'

/**
 * Partial, as a category may have no entry: the lookup then gives undefined and the cover goes
 * without an icon.
 */
const CATEGORY_ICONS: Partial<Record<Category, Drawing>> = {
  [Category.Article]: ArticleIcon,
  [Category.RSS]: ArticleIcon,
  [Category.Email]: EmailIcon,
  [Category.EPUB]: BookIcon,
  [Category.PDF]: PdfIcon,
  [Category.Tweet]: TweetIcon,
  [Category.Video]: VideoIcon,
}

interface DocumentCardProps {
  doc: ListedDocument
  /**
   * Gets the document back, so that a row can hand one function to all its cards and memo can skip
   * those whose `doc` is unchanged.
   */
  onOpen: (doc: ListedDocument) => void
}

/** A cover with title and author. */
export const DocumentCard = memo(function DocumentCard({ doc, onOpen }: DocumentCardProps) {
  const styles = useStyleWithTheme(makeStyles)
  // The sheet is opened without naming a document, so the focused id is stored first and awaited.
  // A deleted card has no long press and doesn't come here, though a tap still opens it.
  const openActions = async () => {
    await setFocusedDocumentId(doc.id, { userInteraction: 'long-press' })
    await openDocumentInboxActionsSubMenu()
  }
  const title = getDocumentOverrideOrReal(doc, 'title')
  return (
    <Pressable
      {...PRESSABLE_DOCUMENT}
      aria-label={title}
      style={[styles.card, doc.isDeleted && styles.deleted]}
      onPress={() => onOpen(doc)}
      onLongPress={doc.isDeleted ? undefined : () => void openActions()}
    >
      <CardCover doc={doc} />
      <ThemedTextXS numberOfLines={3} style={styles.title}>
        {title}
      </ThemedTextXS>
      <ThemedTextXS secondary numberOfLines={1} style={styles.author}>
        {getDocumentOverrideOrReal(doc, 'author') || 'Unknown author'}
      </ThemedTextXS>
    </Pressable>
  )
})

function CardCover({ doc }: { doc: Document }) {
  const styles = useStyleWithTheme(makeStyles)
  const FallbackCover = useFallbackCover()
  const iconColor = useThemeType() === DisplayTheme.Dark ? 'white' : 'black'
  const uri = getDocumentOverrideOrReal(doc, 'image_url')
  const [isBroken, onError] = useBrokenPicture(uri)
  // An empty or missing address counts as no picture, just like one that failed to load.
  const hasPicture = Boolean(uri) && !isBroken
  // A function, because the two layouts below differ in style only and share the address and the
  // error handler.
  const picture = (style: ImageStyle) => <Picture uri={uri} style={style} onError={onError} />

  // If the picture of a book fails, the fallback is drawn inside the book shape, under the same
  // spine shading.
  if (doc.category === Category.EPUB && doc.image_url) {
    return (
      <View style={styles.bookPlace}>
        <View style={styles.book}>
          {hasPicture ? picture(styles.bookPicture) : <FallbackCover />}
          <LinearGradient
            colors={['transparent', 'rgba(0,0,0,0.05)', 'rgba(0,0,0,0.1)', 'transparent']}
            locations={[0, 0.5417, 0.6406, 1]}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 0 }}
            style={styles.spine}
          />
        </View>
      </View>
    )
  }
  // Only a document without an image_url gets the icon. One whose picture failed to load shows the
  // fallback cover alone.
  const icon = doc.image_url ? undefined : CATEGORY_ICONS[doc.category]
  return (
    <View style={styles.cover}>
      {hasPicture ? picture(styles.picture) : <FallbackCover />}
      {icon ? (
        <View style={styles.icon}>
          <SvgIcon svg={icon} color={iconColor} width={32} height={32} />
        </View>
      ) : null}
    </View>
  )
}

/** As high as a card with short texts. */
export function DocumentCardLoading() {
  // The dots are laid out but transparent, so they hold the height of one title line and one
  // author line. With a cover of 96 that makes 96 + 12 + 17 + 2 + 16 = 143, margins not counted.
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.card} aria-hidden>
      <View style={styles.cover} />
      <ThemedTextXS style={[styles.title, styles.transparent]}>...</ThemedTextXS>
      <ThemedTextXS style={[styles.author, styles.transparent]}>...</ThemedTextXS>
    </View>
  )
}

/**
 * Line heights are fixed because the loading card relies on them. The book picture is 2 narrower
 * than the book with a margin of 1 at each side, so 62 within 64 for the smaller size.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    card: { width: coverImageSize, margin },
    deleted: { opacity: 0.5 },
    cover: {
      width: coverImageSize,
      height: coverImageSize,
      borderRadius: 8,
      borderWidth: coverImageBorderWidth,
      borderColor: 'rgba(0,0,0,0.08)',
      backgroundColor: theme.backgroundTertiary,
      overflow: 'hidden',
    },
    picture: { width: '100%', height: '100%' },
    icon: {
      position: 'absolute',
      width: '100%',
      height: '100%',
      alignItems: 'center',
      justifyContent: 'center',
      opacity: 0.3,
    },
    bookPlace: { height: coverImageSize, justifyContent: 'flex-end' },
    book: {
      width: bookCoverImageWidth,
      height: coverImageSize,
      borderRadius: 3,
      backgroundColor: theme.backgroundPrimary,
      ...theme.shadow200,
    },
    bookPicture: {
      width: bookCoverImageWidth - 2,
      height: coverImageSize,
      borderRadius: 3,
      marginHorizontal: 1,
    },
    spine: { position: 'absolute', left: 0, width: 7, height: '100%' },
    title: { marginTop: 12, fontSize: 13, lineHeight: 17, fontWeight: '500' },
    author: { marginTop: 2, fontSize: 12, lineHeight: 16 },
    transparent: { opacity: 0 },
  })
