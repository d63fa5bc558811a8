/*
 * Lays out the inside of a sheet and moves the content with a transform worked out from shared
 * values that BottomSheet passes in. The measured heights go the other way: layout events write
 * them into two of those shared values. Before the content is drawn, its element tree is walked,
 * so that the virtualized lists in it get the position from which they choose their rows.
 */
import { Children, cloneElement, isValidElement, type ReactNode, useMemo } from 'react'
import {
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { getContentOffset } from '#/ui/sheet/geometry'
import {
  VirtualizedBottomSheetList,
  type VirtualizedBottomSheetListProps,
} from '#/ui/sheet/VirtualizedBottomSheetList'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface BottomSheetWrapperProps {
  children?: ReactNode
  topRowComponent?: ReactNode
  topRowStyle?: StyleProp<ViewStyle>
  showGrabber: boolean
  grabberScale: SharedValue<number>
  /**
   * The lists get this value alone, while the content's offset uses its sum with `panDeltaY`. A
   * change of `panDeltaY` by itself therefore doesn't change which rows are mounted.
   */
  currentPosition: SharedValue<number>
  panDeltaY: SharedValue<number>
  maxMainSheetPoint: SharedValue<number>
  maxScrollDeltaFromInternalWrapper: SharedValue<number>
  /** Written here, as measured. */
  currentTopRowHeight: SharedValue<number>
  /**
   * Includes the container's bottom padding: children 500 high are written as 520.
   */
  currentInternalContainerHeight: SharedValue<number>
}

/** The inside of a sheet: grabber, top row and the content, which moves instead of scrolling. */
export function BottomSheetWrapper({
  children,
  topRowComponent,
  topRowStyle,
  showGrabber,
  grabberScale,
  currentPosition,
  panDeltaY,
  maxMainSheetPoint,
  maxScrollDeltaFromInternalWrapper,
  currentTopRowHeight,
  currentInternalContainerHeight,
}: BottomSheetWrapperProps) {
  const styles = useStyleWithTheme(PaletteWrapperStyles)
  const grabberStyle = useAnimatedStyle(() => ({ transform: [{ scaleX: grabberScale.value }] }))
  // Reads the shared values inside the worklet, so the content follows a finger without a React
  // render.
  const contentStyle = useAnimatedStyle(() => ({
    transform: [
      {
        translateY: getContentOffset(
          currentPosition.value + panDeltaY.value,
          maxMainSheetPoint.value,
          maxScrollDeltaFromInternalWrapper.value,
        ),
      },
    ],
  }))
  // The walk clones elements, so it is repeated only for new children or another shared value
  // object. Movement changes the number inside that object, not the object, and doesn't start it
  // again.
  const content = useMemo(
    () => UpdateVirtualizedLists(children, currentPosition),
    [children, currentPosition],
  )
  // Makes a layout handler for one height. A transform doesn't alter layout, so moving the content
  // never writes a new height here.
  const measureInto = (height: SharedValue<number>) => (event: LayoutChangeEvent) => {
    height.value = event.nativeEvent.layout.height
  }
  return (
    <View style={styles.container}>
      <View
        role="toolbar"
        style={[styles.topRow, topRowStyle]}
        onLayout={measureInto(currentTopRowHeight)}
      >
        {showGrabber ? <Animated.View style={[styles.grabber, grabberStyle]} /> : null}
        <View style={styles.topRowWrapper}>{topRowComponent}</View>
      </View>
      <Animated.View
        style={[styles.contentContainer, contentStyle]}
        onLayout={measureInto(currentInternalContainerHeight)}
      >
        {content}
      </Animated.View>
    </View>
  )
}

/** Hands the sheet's position to every list among the children; one that a component draws is not found. */
export function UpdateVirtualizedLists(
  children: ReactNode,
  scrollPosition: SharedValue<number>,
): ReactNode {
  // Text, numbers and null pass through as they are. The result is an array even for a single
  // child.
  return Children.map(children, (child) => {
    if (!isValidElement<VirtualizedBottomSheetListProps>(child)) {
      return child
    }
    if (child.type === VirtualizedBottomSheetList) {
      // Replaces a `scrollPosition` that the list may already have; its other props, its key and
      // its rows stay.
      return cloneElement(child, { scrollPosition })
    }
    // Goes down through any element with children, so a list inside two nested views is found too.
    // A function as children can't be walked and is left to its component.
    return child.props.children && typeof child.props.children !== 'function'
      ? cloneElement(child, {
          children: UpdateVirtualizedLists(child.props.children, scrollPosition),
        })
      : child
  })
}

/**
 * The top row lies above the content and has a background of its own, so content that moves up
 * disappears beneath it. The container cuts off what reaches past its edges.
 */
const PaletteWrapperStyles = (theme: Theme) =>
  StyleSheet.create({
    container: { ...StyleSheet.absoluteFill, alignItems: 'center', overflow: 'hidden' },
    topRow: {
      backgroundColor: theme.backgroundElevated,
      flexDirection: 'column',
      width: '100%',
      justifyContent: 'center',
      alignItems: 'center',
      borderTopLeftRadius: 20,
      borderTopRightRadius: 20,
      zIndex: 10,
    },
    grabber: {
      width: 32,
      height: 4,
      marginTop: 8,
      borderRadius: 8,
      backgroundColor: theme.tagBackgroundColor,
    },
    topRowWrapper: { flexDirection: 'row', width: '100%', justifyContent: 'space-between' },
    contentContainer: {
      width: '100%',
      zIndex: 1,
      flexDirection: 'row',
      flexWrap: 'wrap',
      paddingBottom: 20,
      position: 'relative',
    },
  })
