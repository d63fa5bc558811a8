/*
 * Draws one highlight of the notebook as a menu button above a pressable body. The stored content
 * goes through getHighlightBlocks, and the resulting blocks are drawn in their order, as marked
 * text or as pictures, followed by tags and a note where there are any. The component keeps no
 * state of its own: a press on the body or on the button hands the whole highlight back through
 * the matching callback.
 */
import { useMemo } from 'react'
import { Image, StyleSheet, TouchableOpacity, View } from 'react-native'
import { useHighlightNoteText } from '#/documents/highlights/highlightHooks'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { Tag } from '#/reading/panels/info/Tag'
import { HighlightText } from '#/reading/panels/notebook/HighlightText'
import { getHighlightBlocks } from '#/reading/panels/notebook/highlightBlocks'
import { useDocumentTagsAsArray, useIsPDFViewAsHTML } from '#/store/documentHooks'
import { MoreIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

interface HighlightContainerProps {
  doc: Pick<Document, 'id' | 'category'>
  highlight: Highlight
  onPress: (highlight: Highlight) => void
  onPressHighlightEllipsis: (highlight: Highlight) => void
}

/** A highlight in the notebook, with its tags and its note. */
export function HighlightContainer({
  doc,
  highlight,
  onPress,
  onPressHighlightEllipsis,
}: HighlightContainerProps) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const note = useHighlightNoteText(highlight)
  // Looked up by the highlight's own id, so these are the tags of this passage and not those of
  // the document.
  const [tags] = useDocumentTagsAsArray(highlight.id)
  const isPdfAsText = useIsPDFViewAsHTML(doc.id)
  const isFromPages = Boolean(highlight.source_specific_data?.pdf_highlight)
  // A PDF highlight can be seen only in the view it was made in. One from the pages (true) while
  // the text view is on (true) is out of view, and so is one from the text (false) while the pages
  // are shown (false). Such a highlight is dimmed but can still be pressed.
  const isOutOfView = doc.category === Category.PDF && isFromPages === isPdfAsText
  const { content, html, markdown, source_specific_data } = highlight
  // Parsing HTML is too much work for every render. The memo depends on the fields that are read
  // and not on the highlight, so a new object with the same fields keeps its blocks.
  const blocks = useMemo(
    () => getHighlightBlocks({ content, html, markdown, source_specific_data }, doc.category),
    [content, html, markdown, source_specific_data, doc.category],
  )
  return (
    <View style={styles.highlight}>
      <TouchableOpacity
        role="button"
        aria-label="Highlight actions"
        style={styles.menu}
        onPress={() => onPressHighlightEllipsis(highlight)}
      >
        <SvgIcon svg={MoreIcon} color={theme.iconSecondary} />
      </TouchableOpacity>
      <TouchableOpacity
        delayPressIn={100}
        style={[styles.body, isOutOfView && { opacity: 0.7 }]}
        onPress={() => onPress(highlight)}
      >
        {[...blocks.entries()].map(([place, block]) =>
          'text' in block ? (
            <HighlightText key={place} text={block.text} />
          ) : (
            <Image
              key={place}
              source={{ uri: block.imageUrl }}
              resizeMode="contain"
              style={styles.image}
            />
          ),
        )}
        {tags.length > 0 ? (
          <View style={styles.tags}>
            {tags.map(({ name }) => (
              <Tag key={name}>{name}</Tag>
            ))}
          </View>
        ) : null}
        {note ? (
          <ThemedText size={15} style={styles.note}>
            {note}
          </ThemedText>
        ) : null}
      </TouchableOpacity>
      <View style={styles.rule} />
    </View>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    highlight: { paddingHorizontal: 16 },
    menu: {
      width: 32,
      height: 32,
      alignSelf: 'flex-end',
      alignItems: 'center',
      justifyContent: 'center',
    },
    body: { gap: 8 },
    image: { width: '100%', height: 200 },
    tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
    note: { lineHeight: 21 },
    rule: { width: 20, height: 1, marginTop: 16, backgroundColor: theme.borderPrimary },
  })
