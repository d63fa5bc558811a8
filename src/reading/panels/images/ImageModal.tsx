/*
 * Shows the picture held in the global state over the page, with a toolbar for closing, notes,
 * tags and actions. That state drives opening and closing: the viewer is mounted while there is a
 * source, and closing sets it back to null. The close button, the back press and a picture dragged
 * far enough away all call the same close function. A highlight is made only when a note or tags
 * are asked for, and closing has it deleted if it stayed bare. Until the picture's natural size is
 * known, the window's size stands in for it in both layout and gestures.
 */
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import {
  ActivityIndicator,
  Image,
  StyleSheet,
  TouchableOpacity,
  useWindowDimensions,
  View,
} from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { Easing, useAnimatedStyle, useDerivedValue } from 'react-native-reanimated'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { openHighlightSheet } from '#/reading/annotationBar/openHighlightSheet'
import { SvgImage } from '#/reading/panels/images/SvgImage'
import { useShownPicture } from '#/reading/panels/images/useShownPicture'
import { useZoomGestures } from '#/reading/panels/images/useZoomGestures'
import { fitIntoWindow, type Size } from '#/reading/panels/images/zoom'
import { deleteHighlightIfBare } from '#/reading/panels/notes/saveHighlightNote'
import { isImageSrcSVG } from '#/reading-page/headerHtml'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { openHighlightSubMenu, openImageActionsSheet } from '#/store/sheets'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import type { DocumentImageModalData } from '#/store/state/stateTree'
import { createToast } from '#/store/toasts'
import {
  setMobileDocumentImageModalData,
  unsetFocusedHighlightIdIfSafe,
} from '#/store/transientState'
import { isMotionOn, withQVTiming } from '#/store/window/animationTiming'
import { ActionsIcon, CloseIcon, NoteIcon, TagIcon } from '#/ui/icons/icons'
import { Spinner } from '#/ui/progress/Spinner'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { BehindSheets, useHiddenBehind } from '#/ui/sheet/BehindSheets'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useTheme } from '#/ui/theming'
import { useHeldFocus } from '#/ui/window/focus'
import { useBackPress } from '#/ui/window/useBackPress'

const logger = makeLogger('ImageModal')
const TOOLBAR_HEIGHT = 90

/** The picture that was tapped, over everything. */
export function ImageModal() {
  const image = globalState((state) => state.mobileDocumentImageModalData)
  // The work is all in the cleanup, which runs when the modal itself unmounts. Without it the
  // picture would stay in the state and come up again at the next mount.
  useEffect(
    () => () => {
      void setMobileDocumentImageModalData(null)
      unsetFocusedHighlightIdIfSafe()
    },
    [],
  )
  // Keyed by its source, so that another picture starts with a fresh viewer: the toolbar shown and
  // no highlight id left from the picture before.
  return image?.src ? (
    <BehindSheets style={styles.layer}>
      <ImageViewer key={image.src} image={image} />
    </BehindSheets>
  ) : null
}

function ImageViewer({ image }: { image: DocumentImageModalData }) {
  const window = useWindowDimensions()
  const [isToolbarShown, setIsToolbarShown] = useState(true)
  const annotation = useImageAnnotation(image)
  // biome-ignore lint/correctness/useExhaustiveDependencies(annotation.finish): it reads nothing but references
  const close = useCallback(() => {
    // Marks the annotation as finished, so that a highlight still being made is dealt with when
    // its id arrives.
    annotation.finish()
    unsetFocusedHighlightIdIfSafe()
    void setMobileDocumentImageModalData(null)
  }, [])
  useBackPress(true, close)
  const viewer = useRef<View>(null)
  // Browsers go on offering what has the focus.
  useHeldFocus(viewer, true)
  useHiddenBehind(true)
  // The size is undefined at first, and src may change to the linked picture later, while the
  // viewer stays mounted because its key is the source in the text.
  const { src, size: naturalSize } = useShownPicture(image, window)
  const { gesture, pictureStyle, viewerStyle } = useZoomGestures({
    picture: naturalSize ?? window,
    window,
    onTap: useCallback(() => setIsToolbarShown((isShown) => !isShown), []),
    onClose: close,
  })
  return (
    <Animated.View
      ref={viewer}
      role="dialog"
      aria-label="Image"
      style={[styles.viewer, viewerStyle]}
    >
      <GestureDetector gesture={gesture}>
        <Animated.View style={[StyleSheet.absoluteFill, styles.middle, pictureStyle]}>
          <Picture
            src={src}
            {...fitIntoWindow(naturalSize ?? window, window)}
            hasPaper={Boolean(naturalSize)}
          />
        </Animated.View>
      </GestureDetector>
      <Toolbar isShown={isToolbarShown}>
        <ToolbarButton label="Close" icon={CloseIcon} onPress={close} />
        <ToolbarButton
          label="Note"
          icon={NoteIcon}
          onPress={() => annotation.open(SubMenu.HighlightNote)}
        />
        <ToolbarButton
          label="Tags"
          icon={TagIcon}
          onPress={() => annotation.open(SubMenu.HighlightTags)}
        />
        <ToolbarButton
          label="Image actions"
          icon={ActionsIcon}
          onPress={() => void openImageActionsSheet()}
        />
      </Toolbar>
    </Animated.View>
  )
}

/** A picture gets a highlight when it is to hold a note or tags, and loses it when it got neither. */
function useImageAnnotation(image: DocumentImageModalData) {
  // Holds only a highlight that was made from this viewer. It is the one id that removeIfBare acts
  // on, so a highlight that the picture had before is left alone.
  const createdId = useRef<string>(undefined)
  // A ref and not state, since highlightImage has to see the change after its awaits, from within
  // the render that started it.
  const isFinished = useRef(false)
  // Read once, at mount, so a focus that moves later doesn't change it. The focused highlight
  // counts only when the picture is marked as highlighted; otherwise it would belong to something
  // else.
  const [existingId] = useState(
    () =>
      image.highlightId ??
      (image.highlighted ? focusedHighlightIdState.getState().focusedHighlightId : null),
  )
  // The picture is selected first, as the event carries no id of its own. Of the answers to the
  // event the first that isn't empty is taken: [null, 'a'] gives 'a', and [null] gives undefined.
  const highlightImage = async () => {
    await contentFrame.mobileSelectImageElementToHighlight(image.id)
    const ids: (string | null)[] = await appEventEmitter.emitAsync('highlight')
    const id = ids.find(Boolean) ?? undefined
    // Highlighting it again gives the id of the highlight that it had.
    createdId.current = image.highlighted ? undefined : id
    // The viewer may have been closed during the awaits. finish() had no id to work with then, so
    // the removal happens here, and undefined keeps open() from bringing up a sheet.
    if (isFinished.current) {
      removeIfBare()
      return undefined
    }
    return id
  }
  const removeIfBare = () => {
    if (createdId.current) {
      deleteHighlightIfBare(createdId.current).catch((error) =>
        logger.error('Could not delete a highlight', { error }),
      )
    }
  }
  const open = async (tab: SubMenu) => {
    // The highlight made here comes first, then the one that the picture had, and only without
    // either is a new one made. Going from the note to the tags thus reuses the same highlight.
    const highlightId = createdId.current ?? existingId ?? (await highlightImage())
    if (highlightId) {
      await openHighlightSheet(highlightId, () => openHighlightSubMenu(tab))
    }
  }
  return {
    // Returns nothing to wait for: a failure on the way ends here, in the log and in a toast, and
    // not as an unhandled rejection.
    open: (tab: SubMenu) =>
      void open(tab).catch((error) => {
        logger.error('Could not highlight the image', { error })
        createToast({ content: 'This image can’t be highlighted', category: 'error' })
      }),
    // Covers both moments of closing: a highlight that is already known is removed now if it is
    // bare, and one still on its way is left to highlightImage, which reads the flag.
    finish() {
      isFinished.current = true
      removeIfBare()
    },
  }
}

interface PictureProps extends Size {
  src: string
  hasPaper: boolean
}

/**
 * With hasPaper, width and height have the picture's own proportions, so stretching distorts
 * nothing. Before that they are the window's, and 'contain' has to keep the form.
 */
function Picture({ src, width, height, hasPaper }: PictureProps) {
  const { activityIndicatorColor } = useTheme()
  // Only Image reports loading. A picture that SvgImage draws from the start leaves this false, so
  // it gets its paper without waiting and no indicator.
  const [isLoading, setIsLoading] = useState(false)
  return (
    <>
      {/* Dark lines on a clear ground would be lost on the viewer's black. */}
      <View style={hasPaper && !isLoading && styles.paper}>
        {isImageSrcSVG(src) ? (
          <SvgImage uri={src} width={width} height={height} />
        ) : (
          <Image
            source={{ uri: src }}
            // Once its size is known, it covers the paper to the last pixel.
            resizeMode={hasPaper ? 'stretch' : 'contain'}
            // A photo that faded in would let the paper through.
            fadeDuration={0}
            style={{ width, height }}
            onLoadStart={() => setIsLoading(true)}
            onLoadEnd={() => setIsLoading(false)}
          />
        )}
      </View>
      {isLoading && !isMotionOn() ? <Spinner size={36} style={styles.stillSpinner} /> : null}
      {isLoading && isMotionOn() ? (
        <ActivityIndicator
          size="large"
          color={activityIndicatorColor}
          style={[StyleSheet.absoluteFill, { top: 20 }]}
        />
      ) : null}
    </>
  )
}

function Toolbar({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  // Hidden, the bar lies 100 below its place: its height of 90 and 10 more. It stays mounted, and
  // the viewer's hidden overflow cuts it off.
  const offset = useDerivedValue(() =>
    withQVTiming(areAnimationsDisabled, isShown ? 0 : TOOLBAR_HEIGHT + 10, {
      duration: 150,
      easing: Easing.ease,
    }),
  )
  const slide = useAnimatedStyle(() => ({ transform: [{ translateY: offset.value }] }))
  return <Animated.View style={[styles.toolbar, slide]}>{children}</Animated.View>
}

interface ToolbarButtonProps {
  label: string
  icon: Drawing
  onPress: () => void
}

/**
 * The slop makes the 32 by 32 icon easier to hit: the target is 52 wide (32 + 2 × 10) and 72 high
 * (32 + 2 × 20).
 */
const ToolbarButton = ({ label, icon, onPress }: ToolbarButtonProps) => (
  <TouchableOpacity
    role="button"
    aria-label={label}
    hitSlop={{ top: 20, bottom: 20, left: 10, right: 10 }}
    onPress={onPress}
  >
    <SvgIcon svg={icon} color={BASE_COLORS.neutral95} width={32} height={32} />
  </TouchableOpacity>
)

/**
 * The spinner's margin of -18 is half of its size of 36, which puts its centre and not its corner
 * on the 50% point. The two numbers have to change together.
 */
const styles = StyleSheet.create({
  stillSpinner: { position: 'absolute', top: '50%', left: '50%', margin: -18 },
  layer: { ...StyleSheet.absoluteFill, zIndex: 199 },
  middle: { alignItems: 'center', justifyContent: 'center' },
  paper: { backgroundColor: BASE_COLORS.white },
  viewer: {
    flex: 1,
    overflow: 'hidden',
    backgroundColor: BASE_COLORS.black,
  },
  toolbar: {
    position: 'absolute',
    bottom: 0,
    left: 0,
    right: 0,
    height: TOOLBAR_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-evenly',
    backgroundColor: BASE_COLORS.black,
  },
})
