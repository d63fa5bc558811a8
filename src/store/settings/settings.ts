/*
 * Writes single settings into the shared state tree through updateState. Whole fields of the
 * client branch go through setClientValue, and plain booleans through toggleClientSwitch, which
 * builds on it; nested fields, the persistent branch and the root of the tree are changed by
 * recipes of their own. Each setter fixes its event name, placed after any options spread from the
 * caller so that these can't replace it. A recipe that finds nothing to change throws
 * CancelStateUpdate, which leaves the state as it was without failing the call.
 */
import { isEqual } from 'lodash-es'
import type {
  AppIcon,
  DisplayTheme,
  DocListSwipeActionEnum,
  HeadphoneAction,
  SubMenu,
  SwipeDocList,
} from '#/foundations/screenEnums'
import type {
  Profile,
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
} from '#/foundations/stateTypes'
import type { SwipeSlots } from '#/store/settings/defaultSwipeConfig'
import { globalState } from '#/store/state/globalState'
import type {
  ClientState,
  HeadphoneGestures,
  MobileDeveloperSettings,
  SafeAreaInsets,
} from '#/store/state/stateTree'
import {
  CancelStateUpdate,
  updatePropertyInClientState,
  updateState,
} from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** Setters of the account's and the app's settings; the reading settings have their own module. */

type CallerOptions = StateUpdateOptionsWithoutEventName

/**
 * Replaces a top-level field of the client as a whole. Key ties the type of the value to the
 * field, so a theme can't be written to a switch. Nothing is compared here: a caller that wants to
 * skip equal values has to check first, as setMobileSafeAreaInsets does.
 */
export async function setClientValue<Key extends keyof ClientState>(
  key: Key,
  value: ClientState[Key],
  options: StateUpdateOptions,
): Promise<void> {
  await updateState(({ client }) => {
    client[key] = value
  }, options)
}

/**
 * The names of the client fields that are plain booleans. A field of another type maps to never
 * and drops out of the union: autoAdvance stays, theme does not. Without -? an optional field
 * would bring undefined into the union.
 */
type ClientSwitch = {
  [Key in keyof ClientState]-?: ClientState[Key] extends boolean ? Key : never
}[keyof ClientState]

/** Gives the new value. */
export async function toggleClientSwitch(
  key: ClientSwitch,
  options: StateUpdateOptions,
): Promise<boolean> {
  // Worked out once, so that the value stored and the value returned are the same.
  const value = !globalState.getState().client[key]
  await setClientValue(key, value, options)
  return value
}

export async function setProfile(
  profile: Profile,
  options: CallerOptions = { userInteraction: null },
): Promise<void> {
  // Equal profiles are left to updatePropertyInClientState: one with the same content, even with
  // its keys in another order, keeps the present client object.
  await updatePropertyInClientState('profile', profile, {
    ...options,
    eventName: 'profile-updated',
  })
}

/**
 * showToast is split off so that it does not end up among the options of the state update.
 */
export async function toggleAutoAdvance({
  showToast,
  ...options
}: CallerOptions & { showToast?: boolean }): Promise<void> {
  const value = await toggleClientSwitch('autoAdvance', {
    ...options,
    eventName: 'auto-advance-toggled',
    isUndoable: false,
  })
  // Comes after the awaited update, so the text reports the value that was written; if the update
  // rejects, no toast appears.
  if (showToast) {
    createToast({ category: 'success', content: `Auto-advance turned ${value ? 'on' : 'off'}` })
  }
}

export async function updateSwipeAction(
  docList: SwipeDocList,
  swipeType: keyof SwipeSlots,
  action: DocListSwipeActionEnum,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // The cast admits undefined because a list name can arrive at run time that the config
      // lacks.
      const slots = client.swipeConfig[docList] as SwipeSlots | undefined
      // Only a slot that already has an action can be changed. For an unknown list slots is
      // undefined, for a missing swipe the slot is; both cancel, so no entry is ever created here.
      if (!slots?.[swipeType]) {
        throw new CancelStateUpdate()
      }
      slots[swipeType] = action
    },
    {
      ...options,
      eventName: 'swipe-action-updated',
      isUndoable: false,
      shouldCreateUserEvent: false,
    },
  )
}

/**
 * openMobileLastAnnotationSubpanelOpened reads this value back: Tags leads to the tags sheet, and
 * whatever else is stored leads to the document note.
 */
export async function setMobileLastAnnotationSubpanelOpened(subMenu: SubMenu): Promise<void> {
  await setClientValue('mobileLastAnnotationSubpanelOpened', subMenu, {
    eventName: 'set-mobile-last-annotation-subpanel-opened',
    isUndoable: false,
    shouldCreateUserEvent: false,
    userInteraction: 'tap',
  })
}

/**
 * The comparison is by value, so a new object with the same insets counts as unchanged and returns
 * before updateState is called.
 */
export async function setMobileSafeAreaInsets(insets: SafeAreaInsets): Promise<void> {
  // Reported at every layout; not even a draft is made for the same again.
  if (isEqual(insets, globalState.getState().client.mobileSafeAreaInsets)) {
    return
  }
  await setClientValue('mobileSafeAreaInsets', insets, {
    eventName: 'set-mobile-safe-area-insets-updated',
    isUndoable: false,
    shouldCreateUserEvent: false,
    userInteraction: null,
  })
}

export async function toggleMobileDeveloperSetting(
  key: keyof MobileDeveloperSettings,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // Flipped inside the recipe, from the value the draft holds at that moment. A key that is
      // not set yet becomes true.
      client.mobileDeveloperSettings[key] = !client.mobileDeveloperSettings[key]
    },
    { ...options, eventName: 'developer-options-toggled', isUndoable: false },
  )
}

/**
 * Of the options only userInteraction is used; when it is null or missing, the change counts as a
 * click.
 */
export async function setIsLibraryCollapsed(
  isCollapsed: boolean,
  options?: CallerOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      client.navigationSidebar.isLibraryCollapsed = isCollapsed
    },
    {
      eventName: 'is-library-collapsed-changed',
      isUndoable: false,
      userInteraction: options?.userInteraction ?? 'click',
    },
  )
}

export async function setIsTagsCollapsed(
  isCollapsed: boolean,
  options?: CallerOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      client.navigationSidebar.isTagsCollapsed = isCollapsed
    },
    {
      eventName: 'is-tags-collapsed-changed',
      isUndoable: false,
      userInteraction: options?.userInteraction ?? 'click',
    },
  )
}

export async function toggleAskToPasteUrls(): Promise<void> {
  await toggleClientSwitch('askToPasteUrls', {
    eventName: 'mobile-toggle-ask-to-paste-url',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

/**
 * isUndoable is not given here, unlike in toggleAskToPasteUrls, so the default of updateState
 * applies.
 */
export async function toggleKeepAwakeWhileReading(): Promise<void> {
  await toggleClientSwitch('keepAwakeWhileReading', {
    eventName: 'mobile-toggle-keep-awake',
    userInteraction: 'unknown',
  })
}

export async function toggleOpenLinksInApp(): Promise<void> {
  await toggleClientSwitch('openLinksInApp', {
    eventName: 'mobile-toggle-open-links-in-app',
    userInteraction: 'unknown',
  })
}

export async function updateMobileAppIcon(icon: AppIcon): Promise<void> {
  await setClientValue('mobileAppIcon', icon, {
    eventName: 'mobile-change-app-icon',
    userInteraction: 'unknown',
  })
}

export async function updateHeadphoneGesture({
  name,
  action,
}: {
  name: keyof HeadphoneGestures
  action: HeadphoneAction
}): Promise<void> {
  await updateState(
    ({ client }) => {
      client.headphoneGestures[name] = action
    },
    { eventName: 'mobile-headphone-gesture-updated', userInteraction: 'unknown' },
  )
}

export async function setTheme(theme: DisplayTheme, options: CallerOptions): Promise<void> {
  await setClientValue('theme', theme, {
    ...options,
    eventName: 'theme-updated',
    isUndoable: false,
  })
}

export async function setHasBeenShownReview(
  hasBeenShown: boolean,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    ({ persistent }) => {
      // This flag lives in the persistent branch, not in client, so saveClientState, which writes
      // only client, does not store it.
      persistent.hasBeenShownReview = hasBeenShown
    },
    { ...options, eventName: 'shown-review-prompt-updated' },
  )
}

export async function saveDocumentCoverDimensions(
  imageUrl: string,
  width: number,
  height: number,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // Keyed by the address of the image, not by document: documents with the same cover share
      // one entry, and a later call for the same address overwrites the size.
      client.documentCoverDimensionsMap[imageUrl] = { width, height }
    },
    { eventName: 'save-document-cover-image-dimensions', userInteraction: null },
  )
}

/** While true, the app shows that the database is being prepared. */
export async function setActiveSchemaMigration(isActive: boolean): Promise<void> {
  await updateState(
    (state) => {
      // A field at the root of the tree, outside client, so it is not among the settings that
      // saveClientState writes.
      state.activeSchemaMigration = isActive
    },
    { eventName: 'active-schema-migration-updated', userInteraction: null },
  )
}
