import { type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated from 'react-native-reanimated'
import { useLiveValueRef } from '#/foundations/hooks'
import { reorder } from '#/lists/home/homeConfiguration'
import { DragHandleIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

interface ReorderableRowsProps {
  ids: string[]
  rowHeight: number
  /** Resolves when the new order has come back as `ids`, or never will. */
  onMove: (id: string, newIndex: number) => Promise<void>
  renderRow: (id: string, handle: ReactNode) => ReactNode
}

interface Drag {
  id: string
  /** How far from its place the row has been drawn. */
  distance: number
}

/** Where a row lands that was drawn a distance down or up from its place. */
export const getDropIndex = (
  index: number,
  distance: number,
  rowHeight: number,
  rowCount: number,
): number => Math.min(Math.max(index + Math.round(distance / rowHeight), 0), rowCount - 1)

/** Rows of one height that change places by the handle at their end. */
export function ReorderableRows({ ids, rowHeight, onMove, renderRow }: ReorderableRowsProps) {
  const [drag, setDrag] = useState<Drag>()
  // A moved row stays where it was dropped until the new order is stored.
  const [droppedIds, setDroppedIds] = useState<string[]>()
  const shownIds = droppedIds ?? ids
  const from = drag ? shownIds.indexOf(drag.id) : -1
  const to = drag ? getDropIndex(from, drag.distance, rowHeight, shownIds.length) : -1

  const drop = async (id: string, distance: number) => {
    setDrag(undefined)
    const index = ids.indexOf(id)
    const newIndex = getDropIndex(index, distance, rowHeight, ids.length)
    if (newIndex === index) {
      return
    }
    setDroppedIds(reorder(ids, index, newIndex))
    await onMove(id, newIndex)
    setDroppedIds(undefined)
  }

  return shownIds.map((id, index) => {
    const isDragged = id === drag?.id
    const makesRoom = index > from && index <= to ? -1 : index < from && index >= to ? 1 : 0
    return (
      <Animated.View
        key={id}
        style={
          isDragged
            ? [styles.lifted, { transform: [{ translateY: drag.distance }, { scale: 1.05 }] }]
            : {
                transform: [{ translateY: drag ? makesRoom * rowHeight : 0 }, { scale: 1 }],
                transitionProperty: 'transform',
                transitionDuration: drag ? 150 : 0,
              }
        }
      >
        {renderRow(
          id,
          <Handle
            onDrag={(distance) => setDrag({ id, distance })}
            onDrop={(distance) => drop(id, distance)}
          />,
        )}
      </Animated.View>
    )
  })
}

function Handle(callbacks: {
  onDrag: (distance: number) => void
  onDrop: (distance: number) => void
}) {
  const { iconSecondary } = useTheme()
  const latest = useLiveValueRef(callbacks)
  const pan = useMemo(
    () =>
      Gesture.Pan()
        .runOnJS(true)
        // Sooner than the sheet, which would move with it.
        .activeOffsetY([-3, 3])
        .onUpdate(({ translationY }) => latest.current.onDrag(translationY))
        .onEnd(({ translationY }, isSuccess) =>
          latest.current.onDrop(isSuccess ? translationY : 0),
        ),
    [],
  )
  return (
    <GestureDetector gesture={pan} touchAction="none">
      <View style={styles.handle} aria-label="Move">
        <SvgIcon svg={DragHandleIcon} color={iconSecondary} />
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  lifted: { zIndex: 1 },
  handle: {
    width: 56,
    height: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    cursor: 'pointer',
  },
})
