import { useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions } from 'react-native'
import { splitTitle, TAG_END, TAG_START, type TitleLayout } from '#/lists/row/titleLayout'
import { TAG_TEXT, TITLE_TEXT } from '#/lists/row/titleStyle'
import { ThemedText } from '#/ui/text/ThemedText'
import type { UseTitleLayout } from './useTitleLayout.types'

/** For the app's life: a row that comes back into view shows at once. */
const knownLayouts = new Map<string, TitleLayout>()

/** A phone lays a text out before it tells where its lines end: an invisible copy is drawn first. */
export const useTitleLayout: UseTitleLayout = ({ id, title, tagNames, fontScale }) => {
  const { width } = useWindowDimensions()
  const key = JSON.stringify([title, tagNames, width, fontScale])
  const [, setMeasuredKey] = useState('')
  const layout = knownLayouts.get(key)

  // While a changed title is measured, the row goes on showing its old one.
  const shown = useRef<{ id: string; layout: TitleLayout }>(undefined)
  if (layout) {
    shown.current = { id, layout }
  }
  const heldLayout = shown.current?.id === id ? shown.current.layout : undefined
  const shownLayout = layout ?? heldLayout ?? splitTitle([title])

  const [otherLinesHeight, setOtherLinesHeight] = useState(0)
  const hasOtherLines =
    shownLayout.otherTitleRows !== '' || shownLayout.topTagCount < tagNames.length
  const isTwoLinesHigh = otherLinesHeight > 1.5 * TITLE_TEXT.lineHeight * fontScale

  return {
    layout: shownLayout,
    otherLineCount: hasOtherLines ? (isTwoLinesHigh ? 2 : 1) : 0,
    onOtherLinesLayout: ({ nativeEvent }) => setOtherLinesHeight(nativeEvent.layout.height),
    isMeasured: Boolean(layout ?? heldLayout),
    measuringCopy: layout ? null : (
      <ThemedText
        key={key}
        aria-hidden
        style={styles.copy}
        onTextLayout={({ nativeEvent }) => {
          knownLayouts.set(key, splitTitle(nativeEvent.lines.map(({ text }) => text)))
          setMeasuredKey(key)
        }}
      >
        {title}
        {tagNames.map((name) => (
          <ThemedText key={name} style={TAG_TEXT}>
            <ThemedText style={styles.startMark}>{` ${TAG_START}`}</ThemedText>
            {` ${name} `}
            <ThemedText style={styles.endMark}>{`${TAG_END} `}</ThemedText>
          </ThemedText>
        ))}
      </ThemedText>
    ),
  }
}

const styles = StyleSheet.create({
  copy: { ...TITLE_TEXT, position: 'absolute', width: '100%', opacity: 0 },
  startMark: { fontSize: 5 },
  endMark: { fontSize: 1 },
})
