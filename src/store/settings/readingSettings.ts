/*
 * Writes display choices into the global state, each under an event name of its own. Most setters
 * go through one of two helpers: one assigns a field of the mobile reading settings, the other
 * sets or flips a switch directly on the client state. Both end in `updateState`, whose recipe
 * changes the draft in place. The functions are async, so await them before relying on the new
 * value.
 */
import { union, without } from 'lodash-es'
import type { Category, TextDirection } from '#/foundations/documents/documentEnums'
import { type Font, ReadingProgressViewVariant, type TshirtSize } from '#/foundations/screenEnums'
import type {
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
} from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import type { ClientState, MobileReadingSettings } from '#/store/state/stateTree'
import { isStaffProfile, updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** Setters of how documents are shown on this device. */

type CallerOptions = StateUpdateOptionsWithoutEventName

/**
 * Key and value are tied by the type parameter, so a value of another field's type does not
 * compile.
 */
async function setReadingSetting<Key extends keyof MobileReadingSettings>(
  key: Key,
  value: MobileReadingSettings[Key],
  options: StateUpdateOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // The options are spread first, so a caller can't make these changes undoable.
      client.ombrelSettings.mobile[key] = value
    },
    { ...options, isUndoable: false },
  )
}

/**
 * Names of the client fields that hold nothing but a boolean or null. `isHighContrastMode`
 * qualifies; `mobileReadingProgressViewVariant` does not, so `flipOrSet` can't be called with it.
 */
type DisplaySwitch = {
  [Key in keyof ClientState]-?: ClientState[Key] extends boolean | null ? Key : never
}[keyof ClientState]

/** Without a value: negates the current one, where null counts as off. */
async function flipOrSet(
  key: DisplaySwitch,
  value: boolean | undefined,
  options: StateUpdateOptions,
): Promise<void> {
  // The current value is read inside the recipe, so the flip starts from the state being updated.
  // An explicit false passes through `??` and is stored; only a missing value flips, null to true.
  await updateState(({ client }) => {
    client[key] = value ?? !client[key]
  }, options)
}

/**
 * The event name comes after the caller's options, here and in the setters below, so it can't be
 * replaced by them.
 */
export async function setFontSize(size: TshirtSize, options: CallerOptions): Promise<void> {
  await setReadingSetting('fontSize', size, { ...options, eventName: 'font-size-updated' })
}

export async function setLineSpacing(
  lineHeight: TshirtSize,
  options: CallerOptions,
): Promise<void> {
  await setReadingSetting('lineHeight', lineHeight, {
    ...options,
    eventName: 'line-spacing-updated',
  })
}

export async function setOmbrelHorizontalMargin(
  pageWidth: TshirtSize,
  options: CallerOptions,
): Promise<void> {
  // The margin is stored as a page width, so look for `pageWidth` when reading it back.
  await setReadingSetting('pageWidth', pageWidth, {
    ...options,
    eventName: 'horizontal-margin-updated',
  })
}

export async function setOmbrelTextHeight(
  textHeight: TshirtSize,
  options: CallerOptions,
): Promise<void> {
  await setReadingSetting('textHeight', textHeight, {
    ...options,
    eventName: 'text-height-updated',
  })
}

export async function setFont(font: Font, options: CallerOptions): Promise<void> {
  await setReadingSetting('font', font, { ...options, eventName: 'mobile-font-updated' })
}

export async function toggleShouldJustifyText(options: CallerOptions): Promise<void> {
  // Uses `updateState` directly because the new value depends on the current one, while
  // `setReadingSetting` takes a finished value.
  await updateState(
    ({ client: { ombrelSettings } }) => {
      ombrelSettings.mobile.justifyText = !ombrelSettings.mobile.justifyText
    },
    { ...options, eventName: 'justify-text-updated', isUndoable: false },
  )
}

export async function setTextDirection(direction: TextDirection): Promise<void> {
  // Choosing the current direction again ends here, without an event or a toast.
  if (globalState.getState().client.ombrelSettings.mobile.direction === direction) {
    return
  }
  await setReadingSetting('direction', direction, {
    eventName: 'text-direction-changed',
    userInteraction: null,
  })
  // Comes after the awaited write, so a write that throws is not announced as a success.
  createToast({
    category: 'success',
    content: `Text direction changed to ${direction.toUpperCase()}`,
  })
}

export async function setPaginationAnimationsDisabled(areDisabled: boolean): Promise<void> {
  await setReadingSetting('arePaginationAnimationsDisabled', areDisabled, {
    eventName: 'mobile-pagination-animations-toggled',
    userInteraction: null,
  })
}

/**
 * Changes only the categories passed in; the others in the list keep their state.
 */
export async function setPaginationDefaultForCategories(
  categories: Category[],
  isEnabled: boolean,
): Promise<void> {
  await editCategoryList('paginationOnByDefaultList', categories, isEnabled, {
    eventName: 'mobile-default-pagination-for-category-toggled',
    userInteraction: null,
  })
}

export async function setLongFormInterfaceDefaultForCategories(
  categories: Category[],
  isEnabled: boolean,
): Promise<void> {
  await editCategoryList('longFormInterfaceOnByDefaultList', categories, isEnabled, {
    eventName: 'mobile-default-long-form-interface-for-category-toggled',
    userInteraction: null,
  })
}

async function editCategoryList(
  key: 'paginationOnByDefaultList' | 'longFormInterfaceOnByDefaultList',
  categories: Category[],
  isEnabled: boolean,
  options: StateUpdateOptions,
): Promise<void> {
  // A missing list counts as empty.
  const current = globalState.getState().client.ombrelSettings.mobile[key] ?? []
  // The categories are taken out first in both cases. Switching on then appends them without
  // duplicates: 'epub' plus 'article' and 'rss' gives all three in that order, while a category
  // already listed moves to the end.
  const others = without(current, ...categories)
  await setReadingSetting(key, isEnabled ? union(others, categories) : others, options)
}

/**
 * Takes no value, so it can only flip.
 */
export async function toggleShouldInvertPDFColors(): Promise<void> {
  await flipOrSet('shouldInvertPDFColors', undefined, {
    eventName: 'toggle-should-invert-pdf-colors',
    userInteraction: 'unknown',
  })
}

export async function toggleMobileShouldUseVolumeButtonsToAdvancePage(
  value?: boolean,
): Promise<void> {
  // The stored field speaks of scrolling pages while the function and event speak of advancing;
  // all three mean the same switch.
  await flipOrSet('mobileShouldUseVolumeButtonsToScrollPages', value, {
    eventName: 'toggle-mobile-should-use-volume-buttons-to-advance-page',
    userInteraction: 'tap',
  })
}

export async function toggleMobileAreAnimationsDisabled(value?: boolean): Promise<void> {
  await flipOrSet('mobileAreAnimationsDisabled', value, {
    eventName: 'toggle-mobile-are-animations-disabled',
    userInteraction: 'tap',
  })
}

/**
 * Changes this one field only. The switches that e-ink mode stands for keep their stored values
 * and are overridden when they are read.
 */
export async function toggleMobileIsEinkModeEnabled(value?: boolean): Promise<void> {
  await flipOrSet('mobileIsEinkModeEnabled', value, {
    eventName: 'mobile-toggle-is-eink-mode-enabled',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

export async function toggleMobileTapToShowMenusDisabled(): Promise<void> {
  await flipOrSet('mobileTapToShowMenusDisabled', undefined, {
    eventName: 'mobile-toggle-tap-to-show-menus',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

/**
 * The field says "disabled", so true hides the button's function and a flip from false turns it
 * off.
 */
export async function toggleMobileReadingProgressButtonDisabled(): Promise<void> {
  await flipOrSet('mobileReadingProgressButtonDisabled', undefined, {
    eventName: 'mobile-toggle-reading-button-disabled',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

export async function toggleHighContrast(value?: boolean): Promise<void> {
  await flipOrSet('isHighContrastMode', value, {
    eventName: 'toggle-high-contrast-mode',
    userInteraction: 'tap',
  })
}

/** For staff; off for everybody else. */
export async function toggleDailyReview(value?: boolean): Promise<void> {
  // For anybody else the value becomes false, not undefined, so even a call without a value can't
  // flip the review on.
  const isStaff = isStaffProfile(globalState.getState())
  await flipOrSet('showDailyReview', isStaff ? value : false, {
    eventName: 'toggle-daily-review',
    userInteraction: 'tap',
  })
}

export async function toggleReadingProgressViewVariant(): Promise<void> {
  await updateState(
    ({ client }) => {
      const variants = Object.values(ReadingProgressViewVariant)
      // A stored value that is not in the enum gives -1, so the next step lands on the first
      // variant.
      const index = variants.indexOf(client.mobileReadingProgressViewVariant)
      // Past the last variant the lookup is undefined and the cycle starts again at the first.
      client.mobileReadingProgressViewVariant = variants[index + 1] ?? variants[0]!
    },
    { eventName: 'toggle-mobile-reading-progress-view-variant', userInteraction: 'tap' },
  )
}

/** The reading assistant, for the whole account. */
export async function toggleIsWhisperkindEnabled(): Promise<void> {
  // Writes to `persistent.settings`, unlike the setters above, which change the `client` part.
  await updateState(
    ({ persistent: { settings } }) => {
      settings.isWhisperkindEnabled = !settings.isWhisperkindEnabled
    },
    { eventName: 'toggle-enable-whisperkind', userInteraction: 'tap' },
  )
}
