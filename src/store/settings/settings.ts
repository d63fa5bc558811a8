import { isEqual } from 'lodash-es'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import {
  type AppIcon,
  DisplayTheme,
  type DocListSwipeActionEnum,
  type HeadphoneAction,
  type SubMenu,
  type SwipeDocList,
} from '#/foundations/screenEnums'
import type {
  Profile,
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
  UserInteraction,
} from '#/foundations/stateTypes'
import type { SwipeSlots } from '#/store/settings/defaultSwipeConfig'
import { getAutoKindleEmailDelivery } from '#/store/settings/kindleDelivery'
import { globalState } from '#/store/state/globalState'
import type {
  ClientState,
  GlobalState,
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

const onOrOff = (isOn: boolean): string => (isOn ? 'on' : 'off')
const enabledOrDisabled = (isOn: boolean): string => (isOn ? 'enabled' : 'disabled')

const showSuccess = (content: string, undoableUserEventId?: string): void => {
  createToast({ category: 'success', content, undoableUserEventId })
}

async function setClientValue<Key extends keyof ClientState>(
  key: Key,
  value: ClientState[Key],
  options: StateUpdateOptions,
): Promise<void> {
  await updateState(({ client }) => {
    client[key] = value
  }, options)
}

type ClientSwitch = {
  [Key in keyof ClientState]-?: ClientState[Key] extends boolean ? Key : never
}[keyof ClientState]

/** Gives the new value. */
async function toggleClientSwitch(
  key: ClientSwitch,
  options: StateUpdateOptions,
): Promise<boolean> {
  const value = !globalState.getState().client[key]
  await setClientValue(key, value, options)
  return value
}

export async function setProfile(
  profile: Profile,
  options: CallerOptions = { userInteraction: null },
): Promise<void> {
  await updatePropertyInClientState('profile', profile, {
    ...options,
    eventName: 'profile-updated',
  })
}

export async function toggleCorvalenEmailPreferences({
  stateUpdateOptions,
  emailPreferenceKey,
  prettyNameForToast,
}: {
  stateUpdateOptions: CallerOptions
  emailPreferenceKey: string
  prettyNameForToast: string
}): Promise<void> {
  const value = !globalState.getState().client.profile?.email_preferences?.[emailPreferenceKey]
  await updateState(
    ({ client: { profile } }) => {
      if (profile) {
        profile.email_preferences = { ...profile.email_preferences, [emailPreferenceKey]: value }
      }
    },
    { ...stateUpdateOptions, eventName: 'email-subscription-toggled', isUndoable: false },
  )
  await requestWithAuth(
    `${getServerBaseUrl()}/ombrel/api/email_preferences_toggle/${encodeURIComponent(emailPreferenceKey)}/${value}`,
    { credentials: 'include', method: 'POST', mode: 'cors' },
  )
  // The preference says what is not to be sent.
  showSuccess(`${prettyNameForToast} turned ${onOrOff(!value)}`)
}

export async function toggleAutoAdvance({
  showToast,
  ...options
}: CallerOptions & { showToast?: boolean }): Promise<void> {
  const value = await toggleClientSwitch('autoAdvance', {
    ...options,
    eventName: 'auto-advance-toggled',
    isUndoable: false,
  })
  if (showToast) {
    showSuccess(`Auto-advance turned ${onOrOff(value)}`)
  }
}

export async function toggleDisableWhisperkind({
  showToast,
  ...options
}: CallerOptions & { showToast?: boolean }): Promise<void> {
  const value = !globalState.getState().persistent.settings.isWhisperkindEnabled
  const { userEvent } = await updateState(
    ({ persistent }) => {
      persistent.settings.isWhisperkindEnabled = value
    },
    { ...options, eventName: 'whisperkind-enabled-toggled' },
  )
  if (showToast) {
    showSuccess(`Whisperkind (AI) ${enabledOrDisabled(value)}`, userEvent?.id)
  }
}

export async function toggleShouldOpenOmbrelLinksInDesktopApp({
  shouldShowToast,
  ...options
}: CallerOptions & { shouldShowToast?: boolean }): Promise<void> {
  const value = await toggleClientSwitch('shouldOpenOmbrelLinksInDesktopApp', {
    ...options,
    eventName: 'open-ombrel-links-on-desktop-toggled',
    isUndoable: false,
  })
  if (shouldShowToast) {
    showSuccess(`Open Ombrel links in desktop app turned ${onOrOff(value)}`)
  }
}

type KindleSettings = NonNullable<NonNullable<GlobalState['persistent']['integrations']>['kindle']>

function getOrCreateKindleSettings({ persistent }: GlobalState): KindleSettings {
  persistent.integrations ??= {}
  persistent.integrations.kindle ??= {}
  return persistent.integrations.kindle
}

export async function toggleAutoKindleEmailSend(userInteraction: UserInteraction): Promise<void> {
  const value = !getAutoKindleEmailDelivery()
  await updateState(
    (state) => {
      getOrCreateKindleSettings(state).isAutomaticKindleEmailEnabled = value
    },
    { eventName: 'auto-kindle-email-send-setting-updated', userInteraction },
  )
  showSuccess(`Automatic Delivery ${enabledOrDisabled(value)}`)
}

export async function setKindleExportFrequency({
  exportFrequency,
  userInteraction,
  shouldShowToast = true,
}: {
  exportFrequency: string
  userInteraction: UserInteraction
  shouldShowToast?: boolean
}): Promise<void> {
  await updateState(
    (state) => {
      getOrCreateKindleSettings(state).exportFrequency = exportFrequency
    },
    { eventName: 'kindle-export-frequency-updated', userInteraction },
  )
  if (shouldShowToast) {
    showSuccess(`Frequency set to '${exportFrequency}'`)
  }
}

type HiddenPanels = Pick<
  ClientState,
  'hideLeftPanelOnEnteringReadingView' | 'hideRightPanelOnEnteringReadingView'
>

async function setHiddenPanels(panels: HiddenPanels, options: StateUpdateOptions): Promise<void> {
  await updateState(({ client }) => void Object.assign(client, panels), {
    ...options,
    isUndoable: false,
  })
}

export async function toggleHidePanelsOnEnteringReadingView(options: CallerOptions): Promise<void> {
  const value = !globalState.getState().client.hideLeftPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: value, hideRightPanelOnEnteringReadingView: value },
    { ...options, eventName: 'reading-view-panels-toggled-hidden-by-default' },
  )
  showSuccess(`Hide panels on entering reading view ${onOrOff(value)}`)
}

export async function toggleHideRightPanelOnEnteringReadingView(
  options: CallerOptions,
): Promise<void> {
  const value = !globalState.getState().client.hideRightPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: false, hideRightPanelOnEnteringReadingView: value },
    { ...options, eventName: 'reading-view-right-panel-toggled-hidden-by-default' },
  )
  showSuccess(`Hide right panel on entering reading view ${onOrOff(value)}`)
}

export async function toggleHideLeftPanelOnEnteringReadingView(
  options: CallerOptions,
): Promise<void> {
  const value = !globalState.getState().client.hideLeftPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: value, hideRightPanelOnEnteringReadingView: false },
    { ...options, eventName: 'reading-view-left-panel-toggled-hidden-by-default' },
  )
  showSuccess(`Hide left panel on entering reading view ${onOrOff(value)}`)
}

export async function updateSwipeAction(
  docList: SwipeDocList,
  swipeType: keyof SwipeSlots,
  action: DocListSwipeActionEnum,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    ({ client }) => {
      const slots = client.swipeConfig[docList] as SwipeSlots | undefined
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

export async function setMobileLastAnnotationSubpanelOpened(subMenu: SubMenu): Promise<void> {
  await setClientValue('mobileLastAnnotationSubpanelOpened', subMenu, {
    eventName: 'set-mobile-last-annotation-subpanel-opened',
    isUndoable: false,
    shouldCreateUserEvent: false,
    userInteraction: 'tap',
  })
}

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
      client.mobileDeveloperSettings[key] = !client.mobileDeveloperSettings[key]
    },
    { ...options, eventName: 'developer-options-toggled', isUndoable: false },
  )
}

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

export async function setHasUserAuthedIntoBookstore(hasAuthed: boolean): Promise<void> {
  await updatePropertyInClientState('hasUserAuthedIntoBookstore', hasAuthed, {
    eventName: 'user-authed-into-bookstore',
    userInteraction: null,
  })
}

export async function toggleMobileLargeFeedView(options: CallerOptions): Promise<void> {
  await toggleClientSwitch('largeFeedView', {
    ...options,
    eventName: 'mobile-toggle-large-feed-view',
    isUndoable: false,
  })
}

export async function toggleAskToPasteUrls(): Promise<void> {
  await toggleClientSwitch('askToPasteUrls', {
    eventName: 'mobile-toggle-ask-to-paste-url',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

export async function toggleKeepAwakeWhileReading(): Promise<void> {
  await toggleClientSwitch('keepAwakeWhileReading', {
    eventName: 'mobile-toggle-keep-awake',
    userInteraction: 'unknown',
  })
}

export async function toggleHapticFeedback(): Promise<void> {
  await toggleClientSwitch('mobileHapticsEnabled', {
    eventName: 'mobile-toggle-haptics',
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

export async function toggleDarkModeTheme(): Promise<void> {
  const isLight = globalState.getState().client.theme === DisplayTheme.Default
  await setClientValue('theme', isLight ? DisplayTheme.Dark : DisplayTheme.Default, {
    eventName: 'dark-mode-theme-updated',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

export async function setHasBeenShownReview(
  hasBeenShown: boolean,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    ({ persistent }) => {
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
      client.documentCoverDimensionsMap[imageUrl] = { width, height }
    },
    { eventName: 'save-document-cover-image-dimensions', userInteraction: null },
  )
}

/** While true, the app shows that the database is being prepared. */
export async function setActiveSchemaMigration(isActive: boolean): Promise<void> {
  await updateState(
    (state) => {
      state.activeSchemaMigration = isActive
    },
    { eventName: 'active-schema-migration-updated', userInteraction: null },
  )
}
