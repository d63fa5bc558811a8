/*
 * Lets rows of equal height be reordered by a handle, through dragging, arrow keys or screen
 * reader actions. A drag only shifts rows by transforms; the order changes on the drop. All three
 * ways end in the same drop function, which takes a distance, so a step is passed as a whole
 * number of row heights. The dropped order is shown at once and gives way to `ids` when `onMove`
 * resolves.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated from 'react-native-reanimated'
import { useLiveValueRef } from '#/foundations/hooks'
import { reorder } from '#/lists/home/homeConfiguration'
import { isMotionOn } from '#/store/window/animationTiming'
import { DragHandleIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

interface ReorderableRowsProps {
  ids: string[]
  /**
   * Turns distances into places, so the rendered rows must really be this high.
   */
  rowHeight: number
  /** Resolves when the new order has come back as `ids`, or never will. */
  onMove: (id: string, newIndex: number) => Promise<void>
  getName: (id: string) => string
  /**
   * Has to place the given handle somewhere in the row, as nothing else starts a drag.
   */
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
export function ReorderableRows({
  ids,
  rowHeight,
  onMove,
  getName,
  renderRow,
}: ReorderableRowsProps) {
  const [drag, setDrag] = useState<Drag>()
  // A moved row stays where it was dropped until the new order is stored.
  const [droppedIds, setDroppedIds] = useState<string[]>()
  const shownIds = droppedIds ?? ids
  // Both are -1 without a drag, and then no row meets the conditions for making room below.
  const from = drag ? shownIds.indexOf(drag.id) : -1
  // From place 1 with rows of 50, a distance of 130 gives 1 + round(2.6) = 4, which is cut to 3 if
  // there are four rows.
  const to = drag ? getDropIndex(from, drag.distance, rowHeight, shownIds.length) : -1

  const drop = async (id: string, distance: number) => {
    setDrag(undefined)
    const index = ids.indexOf(id)
    const newIndex = getDropIndex(index, distance, rowHeight, ids.length)
    // Also the way out for a cancelled drag and for keys without a meaning, which both come with
    // distance 0. Nothing is stored then.
    if (newIndex === index) {
      return
    }
    // Shown before storing, or the row would jump back to its old place for the time of the await.
    setDroppedIds(reorder(ids, index, newIndex))
    await onMove(id, newIndex)
    setDroppedIds(undefined)
  }

  return shownIds.map((id, index) => {
    const isDragged = id === drag?.id
    // Rows between the old and the new place move one height towards the gap. Dragging from 1 to 3
    // moves rows 2 and 3 up; from 3 to 1, rows 1 and 2 move down. Without a drag the transition
    // takes 0 ms, so offsets vanish together with the change of order instead of sliding.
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
                transitionDuration: drag && isMotionOn() ? 150 : 0,
              }
        }
      >
        {renderRow(
          id,
          <Handle
            label={`Move ${getName(id)}`}
            position={{ now: index + 1, max: shownIds.length }}
            onStep={(rows) => drop(id, rows * rowHeight)}
            onDrag={(distance) => setDrag({ id, distance })}
            onDrop={(distance) => drop(id, distance)}
          />,
        )}
      </Animated.View>
    )
  })
}

/**
 * Keys and screen reader actions share one table. The value of the slider is the place counted
 * from the top, so `increment` moves a row down.
 */
const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, decrement: -1, increment: 1 }
const STEP_ACTIONS = [{ name: 'increment' }, { name: 'decrement' }]

interface HandleProps {
  label: string
  /**
   * Counted from 1, as it is read out.
   */
  position: { now: number; max: number }
  onDrag: (distance: number) => void
  onDrop: (distance: number) => void
  /** By an arrow key or a screen reader. */
  onStep: (rows: number) => void
}

function Handle({ label, position, onStep, ...callbacks }: HandleProps) {
  const { iconSecondary } = useTheme()
  // The gesture is made once, while the callbacks are new on each render. Reading them through the
  // ref makes it call the current ones.
  const latest = useLiveValueRef(callbacks)
  // Each update of a drag renders the rows again, and the memo keeps the same gesture through all
  // of that. An unsuccessful end is passed on as distance 0, which puts the row back.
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
  // Other keys, such as Tab, give 0 and move nothing.
  const step = (name: string) => onStep(STEPS[name] ?? 0)
  // Only a browser has it.
  const keys = { onKeyDown: ({ key }: { key: string }) => step(key) }
  return (
    <GestureDetector gesture={pan} touchAction="none">
      <View
        accessible
        tabIndex={0}
        role="slider"
        aria-label={label}
        aria-valuemin={1}
        aria-valuenow={position.now}
        aria-valuemax={position.max}
        accessibilityActions={STEP_ACTIONS}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName)}
        {...keys}
        style={styles.handle}
      >
        <SvgIcon svg={DragHandleIcon} color={iconSecondary} />
      </View>
    </GestureDetector>
  )
}

/**
 * A lifted row is drawn above its neighbours, whatever their order.
 */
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
