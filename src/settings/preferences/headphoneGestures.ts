/*
 * Supplies the headphone gestures in force, the actions on offer and their labels. Stored gestures
 * take the place of the defaults as a whole; the two are not merged key by key.
 */
import { HeadphoneAction } from '#/foundations/screenEnums'
import { globalState } from '#/store/state/globalState'
import type { HeadphoneGestures } from '#/store/state/stateTree'

/**
 * Kept as one constant so that the selector returns the same object on each call; a literal built
 * inside it would look like a change every time.
 */
const DEFAULT_GESTURES: HeadphoneGestures = {
  nextTrack: HeadphoneAction.JumpForward,
  previousTrack: HeadphoneAction.JumpBackward,
}

/** In the order in which they are offered. */
export const HEADPHONE_ACTIONS = [
  { id: HeadphoneAction.Highlight, text: 'Highlight' },
  { id: HeadphoneAction.JumpBackward, text: 'Jump Backward' },
  { id: HeadphoneAction.JumpForward, text: 'Jump Forward' },
]

/**
 * Undefined for an action that is not on offer.
 */
export const labelForHeadphoneAction = (action: HeadphoneAction): string | undefined =>
  HEADPHONE_ACTIONS.find(({ id }) => id === action)?.text

export const useHeadphoneGestures = (): HeadphoneGestures =>
  globalState(({ client }) => client.headphoneGestures ?? DEFAULT_GESTURES)
