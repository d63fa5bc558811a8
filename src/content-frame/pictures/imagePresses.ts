/*
 * Turns touches and clicks on the pictures of the text into messages to the app. Listeners on the
 * root pass each event to one `ImagePresses`, which uses two timers to tell long press, single tap
 * and double tap apart. It notes what the picture was when the press began, and that state decides
 * the answer: a plain picture is opened, followed as a link or highlighted, while a highlighted
 * one reports its highlight or opens. Pictures must have been through `nameImages` to be answered.
 */
import { portalGate } from '#/content-frame/gate'
import { highlightMarkup } from '#/content-frame/highlights/markup'
import { getATagAncestor, getInternalHref } from '#/content-frame/navigation/internalLinks'
import { getLinkedPicture, isURLToImage } from '#/content-frame/pictures/images'
import {
  IMAGE_ID_PREFIX,
  isPressedImage,
  OWN_ID_ATTRIBUTE,
} from '#/content-frame/pictures/pressedImages'
import { createRangeOverNode } from '#/content-frame/ranges/ranges'
import { setSelectedRanges } from '#/content-frame/ranges/selections'
import { isPageTurnTap } from '#/content-frame/scrolling/scrollingManagers'
import { getLastPress, isClickWithoutTouch } from '#/content-frame/selection/lastPress'
import { delay } from '#/foundations/delay'

const LONG_PRESS_MS = 300
/**
 * Counted from one lift of the finger to the next: lifts at 0 and 200 ms make a double tap. A
 * single tap is therefore answered 250 ms late.
 */
const DOUBLE_TAP_MS = 250
/**
 * Measured along each axis by itself: 4 across and 4 down still counts as resting, 5 across does
 * not.
 */
const MOVE_TOLERANCE = 5
/** The page tells the app of a selection with a little delay. */
const SELECTION_SETTLE_MS = 50

type ImageHighlightState = 'ActiveHighlight' | 'Highlight' | 'NotHighlight'
type Gesture = 'longPress' | 'singleTap' | 'doubleTap'

function getImageHighlightState({ classList }: HTMLImageElement): ImageHighlightState {
  const name = highlightMarkup.imageHighlightClassName
  if (!classList.contains(name)) {
    return 'NotHighlight'
  }
  return classList.contains(`${name}--active`) ? 'ActiveHighlight' : 'Highlight'
}

/** The app makes an image highlight of what is selected then. */
export async function selectImageElementToHighlight(image: Element): Promise<void> {
  const selection = getSelection()
  if (!selection) {
    throw new Error('The page has no selection')
  }
  setSelectedRanges(selection, [createRangeOverNode(image)])
  await delay(SELECTION_SETTLE_MS)
}

let imagesNamed = 0

/** By these ids the app names a picture; only one that has its id answers presses. Links know it by its own. */
export function nameImages(content: Element): void {
  for (const image of content.querySelectorAll('img')) {
    // A picture named before carries an id of ours, which must not be saved as its own.
    if (image.id && !isPressedImage(image)) {
      image.setAttribute(OWN_ID_ATTRIBUTE, image.id)
    }
    image.id = `${IMAGE_ID_PREFIX}${imagesNamed++}`
  }
}

/** Answers one finger's presses on the pictures of the text, whenever they came, until `signal` ends it. */
export function initImagePresses(root: HTMLElement, signal: AbortSignal): void {
  // `setUpContent` calls this before it names any picture, so the numbers start at 0 for each
  // content and run on through chunks that load later.
  imagesNamed = 0
  const presses = new ImagePresses()
  // Listening on the root covers pictures that are added later. The touch listeners are passive
  // and can't hold up scrolling; the others are not, as `keepLongPress` has to prevent the
  // default.
  const onImage = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    handler: (image: HTMLImageElement, event: HTMLElementEventMap[Name]) => void,
  ) =>
    root.addEventListener(
      name,
      (event) => {
        if (isPressedImage(event.target as Element)) {
          handler(event.target as HTMLImageElement, event)
        }
      },
      { signal, passive: name.startsWith('touch') },
    )
  onImage('touchstart', (image, event) => presses.start(image, event))
  onImage('touchmove', (_image, event) => presses.move(event))
  onImage('touchend', (image, event) => presses.end(image, event))
  onImage('touchcancel', () => presses.cancel())
  onImage('dragstart', (_image, event) => keepLongPress(event))
  onImage('contextmenu', (_image, event) => keepLongPress(event))
  onImage('click', (image, event) => {
    // A tap also ends in a click, and would be answered twice.
    if (isClickWithoutTouch(event)) {
      presses.click(image)
    }
  })
  // The signal removes the listeners but not a running timer, which could still act on a picture
  // that is gone.
  signal.addEventListener('abort', () => presses.cancel())
}

/** It has been answered; the browser would drag the picture or offer its menu on top of that. */
function keepLongPress(event: Event): void {
  if (getLastPress().hasTouches) {
    event.preventDefault()
  }
}

type Timer = ReturnType<typeof setTimeout>

class ImagePresses {
  /** What the image was when the finger came down: the press itself may change it. */
  private state: ImageHighlightState | undefined
  private startPoint = { x: 0, y: 0 }
  private longPressTimer: Timer | undefined
  private tapTimer: Timer | undefined

  start(image: HTMLImageElement, { changedTouches: [touch] }: TouchEvent): void {
    // Kept from the first touch of a double tap, so the second doesn't read a state that the first
    // has changed.
    this.state ??= getImageHighlightState(image)
    if (this.longPressTimer === undefined) {
      this.startPoint = { x: touch!.pageX, y: touch!.pageY }
      this.longPressTimer = setTimeout(() => {
        // Cleared before acting: `end` takes a missing timer as a sign that the press was already
        // answered or given up.
        this.longPressTimer = undefined
        if (getLastPress().isResting) {
          this.act('longPress', image)
        } else {
          this.cancel()
        }
      }, LONG_PRESS_MS)
    }
  }

  move({ changedTouches: [touch] }: TouchEvent): void {
    const distance = Math.max(
      Math.abs(touch!.pageX - this.startPoint.x),
      Math.abs(touch!.pageY - this.startPoint.y),
    )
    if (this.longPressTimer !== undefined && distance >= MOVE_TOLERANCE) {
      this.cancelLongPress()
      this.state = undefined
    }
  }

  end(image: HTMLImageElement, { changedTouches: [touch] }: TouchEvent): void {
    // Such a touch belongs to the scrolling, so a tap still waiting for its second is dropped too.
    if (isPageTurnTap(touch!) || getLastPress().stopsGliding) {
      this.cancel()
      return
    }
    if (this.longPressTimer === undefined) {
      return
    }
    this.cancelLongPress()
    if (this.tapTimer !== undefined) {
      this.cancelTap()
      this.act('doubleTap', image)
      return
    }
    this.tapTimer = setTimeout(() => {
      this.tapTimer = undefined
      this.act('singleTap', image)
    }, DOUBLE_TAP_MS)
  }

  click(image: HTMLImageElement): void {
    this.state = getImageHighlightState(image)
    this.act('singleTap', image)
  }

  cancel(): void {
    this.cancelLongPress()
    this.cancelTap()
    this.state = undefined
  }

  private cancelLongPress(): void {
    clearTimeout(this.longPressTimer)
    this.longPressTimer = undefined
  }

  private cancelTap(): void {
    clearTimeout(this.tapTimer)
    this.tapTimer = undefined
  }

  private act(gesture: Gesture, image: HTMLImageElement): void {
    // Taken and cleared first, so the next press reads the picture afresh. With no state, as after
    // a move, nothing is sent.
    const { state } = this
    this.state = undefined
    if (state === 'NotHighlight') {
      actOnPlainImage(gesture, image)
    } else if (state === 'Highlight') {
      portalGate.emit('highlight-clicked', { id: image.dataset['highlightId']! })
    } else if (state === 'ActiveHighlight') {
      actOnActiveHighlight(gesture, image)
    }
  }
}

function actOnPlainImage(gesture: Gesture, image: HTMLImageElement): void {
  const { src, id } = image
  if (gesture !== 'singleTap') {
    // Not awaited, but the selection is set before the function first pauses, so it precedes the
    // message.
    selectImageElementToHighlight(image)
    portalGate.emit('highlight-image')
    return
  }
  if (getInternalHref(image)) {
    // The click has brought the reader to another place of the document.
    return
  }
  const link = getATagAncestor(image)
  // A link to a picture lost its `href` in `unlinkImageLinks`, and so takes the other branch,
  // where its target goes along as `linkedSrc`.
  if (link?.getAttribute('href') && !isURLToImage(link.href)) {
    portalGate.emit('image_clicked', { src, id, highlighted: false, isLink: true })
    portalGate.emit('link-clicked', link.href)
  } else {
    portalGate.emit('image_clicked', {
      src,
      linkedSrc: getLinkedPicture(image),
      id,
      highlighted: false,
    })
  }
}

function actOnActiveHighlight(gesture: Gesture, image: HTMLImageElement): void {
  const { src, id, dataset } = image
  const highlightId = dataset['highlightId']
  if (gesture === 'doubleTap') {
    portalGate.emit('highlight-double-clicked', { id: highlightId! })
  } else {
    // Single tap and long press both end here, but the highlight's id is sent with the single tap
    // alone.
    portalGate.emit('image_clicked', {
      src,
      linkedSrc: getLinkedPicture(image),
      id,
      highlighted: true,
      ...(gesture === 'singleTap' && { highlightId }),
    })
  }
}
