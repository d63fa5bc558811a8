/*
 * Reads and changes user settings, both those in `client` and those in `persistent`. A toggle
 * works out the new value from the current state first, writes it through the store's update
 * functions, and lets the toast and any request use that same value. The Kindle functions share a
 * helper that creates their nested settings on demand, the reading view toggles share one writer
 * for both panel flags, and the API key functions share one that receives a mask and never the
 * key. Toasts come after the awaited update, so a rejected update shows none.
 */
import { toastSuccess } from '#/documents/toastSuccess'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import type { Font } from '#/foundations/screenEnums'
import { DisplayTheme } from '#/foundations/screenEnums'
import type {
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
  UserInteraction,
} from '#/foundations/stateTypes'
import { WEB_FONTS_SANS_SERIF, WEB_FONTS_SERIF } from '#/other-clients/typography'
import { setFont } from '#/store/settings/readingSettings'
import { setClientValue, toggleClientSwitch } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import type { ClientState, GlobalState } from '#/store/state/stateTree'
import { updatePropertyInClientState, updateState } from '#/store/state/updateState'

type CallerOptions = StateUpdateOptionsWithoutEventName

/**
 * The default is evaluated at each call, so leaving out `state` reads the current one. Missing
 * integrations or Kindle settings count as off.
 */
export function getAutoKindleEmailDelivery(state: GlobalState = globalState.getState()): boolean {
  return Boolean(state.persistent.integrations?.kindle?.isAutomaticKindleEmailEnabled)
}

/**
 * Falls back to 'weekly' when nothing is stored at any level. Since `??` is used, a stored empty
 * string would be returned as it is.
 */
export function getKindleExportFrequency(state: GlobalState = globalState.getState()): string {
  return (state.persistent.integrations?.kindle?.exportFrequency as string | undefined) ?? 'weekly'
}

const onOrOff = (isOn: boolean): string => (isOn ? 'on' : 'off')

const enabledOrDisabled = (isOn: boolean): string => (isOn ? 'enabled' : 'disabled')

export async function toggleCorvalenEmailPreferences({
  stateUpdateOptions,
  emailPreferenceKey,
  prettyNameForToast,
}: {
  stateUpdateOptions: CallerOptions
  emailPreferenceKey: string
  prettyNameForToast: string
}): Promise<void> {
  // A missing profile or key counts as false, so the first toggle gives true. The value is fixed
  // before the update so that state, request and toast agree.
  const value = !globalState.getState().client.profile?.email_preferences?.[emailPreferenceKey]
  await updateState(
    ({ client: { profile } }) => {
      if (profile) {
        // Copies the preferences with one key replaced. Spreading undefined is allowed, so a
        // profile without preferences gets its first one here.
        profile.email_preferences = { ...profile.email_preferences, [emailPreferenceKey]: value }
      }
    },
    { ...stateUpdateOptions, eventName: 'email-subscription-toggled', isUndoable: false },
  )
  // Sent after the local change. If the request rejects, the error reaches the caller and the
  // toast is not shown. The key is encoded because it becomes a path segment: 'a/b' has to stay
  // one segment, as 'a%2Fb'.
  await requestWithAuth(
    `${getServerBaseUrl()}/ombrel/api/email_preferences_toggle/${encodeURIComponent(emailPreferenceKey)}/${value}`,
    { credentials: 'include', method: 'POST', mode: 'cors' },
  )
  // The preference says what is not to be sent.
  toastSuccess(`${prettyNameForToast} turned ${onOrOff(!value)}`)
}

export async function toggleDisableWhisperkind({
  showToast,
  ...options
}: CallerOptions & { showToast?: boolean }): Promise<void> {
  // An unset setting counts as off, so the first toggle switches the assistant on, whatever the
  // function's name suggests.
  const value = !globalState.getState().persistent.settings.isWhisperkindEnabled
  // The user event of this update is handed to the toast, so that its button can take back this
  // very change.
  const { userEvent } = await updateState(
    ({ persistent }) => {
      persistent.settings.isWhisperkindEnabled = value
    },
    { ...options, eventName: 'whisperkind-enabled-toggled' },
  )
  if (showToast) {
    toastSuccess(`Whisperkind (AI) ${enabledOrDisabled(value)}`, userEvent)
  }
}

export async function toggleShouldOpenOmbrelLinksInDesktopApp({
  shouldShowToast,
  ...options
}: CallerOptions & { shouldShowToast?: boolean }): Promise<void> {
  // Resolves to the new value, which the toast needs; reading the state beforehand is not
  // necessary here.
  const value = await toggleClientSwitch('shouldOpenOmbrelLinksInDesktopApp', {
    ...options,
    eventName: 'open-ombrel-links-on-desktop-toggled',
    isUndoable: false,
  })
  if (shouldShowToast) {
    toastSuccess(`Open Ombrel links in desktop app turned ${onOrOff(value)}`)
  }
}

type KindleSettings = NonNullable<NonNullable<GlobalState['persistent']['integrations']>['kindle']>

/**
 * Changes the state it is given, so call it only inside an `updateState` callback. `??=` fills in
 * what is missing and leaves existing Kindle settings alone, so setting the frequency doesn't lose
 * the delivery switch.
 */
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
  toastSuccess(`Automatic Delivery ${enabledOrDisabled(value)}`)
}

export async function setKindleExportFrequency({
  exportFrequency,
  userInteraction,
  shouldShowToast = true,
}: {
  exportFrequency: string
  userInteraction: UserInteraction
  /**
   * The toast is shown unless the caller passes false; leaving the option out is enough to get it.
   */
  shouldShowToast?: boolean
}): Promise<void> {
  await updateState(
    (state) => {
      getOrCreateKindleSettings(state).exportFrequency = exportFrequency
    },
    { eventName: 'kindle-export-frequency-updated', userInteraction },
  )
  if (shouldShowToast) {
    toastSuccess(`Frequency set to '${exportFrequency}'`)
  }
}

type HiddenPanels = Pick<
  ClientState,
  'hideLeftPanelOnEnteringReadingView' | 'hideRightPanelOnEnteringReadingView'
>

/**
 * Takes both flags, so no caller can forget one, and writes them in a single update. `void`
 * discards the object that `Object.assign` returns, so the updater returns nothing. The change
 * can't be undone, whatever the options say.
 */
async function setHiddenPanels(panels: HiddenPanels, options: StateUpdateOptions): Promise<void> {
  await updateState(({ client }) => void Object.assign(client, panels), {
    ...options,
    isUndoable: false,
  })
}

/**
 * The left flag decides for both. With left off and right on, the new value is true and both end
 * on, so panels that differed are brought into line.
 */
export async function toggleHidePanelsOnEnteringReadingView(options: CallerOptions): Promise<void> {
  const value = !globalState.getState().client.hideLeftPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: value, hideRightPanelOnEnteringReadingView: value },
    { ...options, eventName: 'reading-view-panels-toggled-hidden-by-default' },
  )
  toastSuccess(`Hide panels on entering reading view ${onOrOff(value)}`)
}

/**
 * Flips the right flag and always clears the left one, so this leaves at most the right panel
 * hidden: starting with both on, both end off.
 */
export async function toggleHideRightPanelOnEnteringReadingView(
  options: CallerOptions,
): Promise<void> {
  const value = !globalState.getState().client.hideRightPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: false, hideRightPanelOnEnteringReadingView: value },
    { ...options, eventName: 'reading-view-right-panel-toggled-hidden-by-default' },
  )
  toastSuccess(`Hide right panel on entering reading view ${onOrOff(value)}`)
}

/**
 * Mirror of the function above: the right flag is cleared. With left off and right on, the outcome
 * is left on and right off.
 */
export async function toggleHideLeftPanelOnEnteringReadingView(
  options: CallerOptions,
): Promise<void> {
  const value = !globalState.getState().client.hideLeftPanelOnEnteringReadingView
  await setHiddenPanels(
    { hideLeftPanelOnEnteringReadingView: value, hideRightPanelOnEnteringReadingView: false },
    { ...options, eventName: 'reading-view-left-panel-toggled-hidden-by-default' },
  )
  toastSuccess(`Hide left panel on entering reading view ${onOrOff(value)}`)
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

export async function toggleHapticFeedback(): Promise<void> {
  await toggleClientSwitch('mobileHapticsEnabled', {
    eventName: 'mobile-toggle-haptics',
    userInteraction: 'unknown',
  })
}

export async function toggleDarkModeTheme(): Promise<void> {
  // Only the default theme leads to dark. Any other, 'system' included, leads to the default, so
  // from 'system' two presses are needed to reach dark.
  const isLight = globalState.getState().client.theme === DisplayTheme.Default
  await setClientValue('theme', isLight ? DisplayTheme.Dark : DisplayTheme.Default, {
    eventName: 'dark-mode-theme-updated',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

/** The next font after the desktop's. */
export async function cycleTypeface(): Promise<void> {
  const fonts: Font[] = [...WEB_FONTS_SERIF, ...WEB_FONTS_SANS_SERIF]
  // `indexOf` gives -1 for a font in neither list, and -1 + 1 picks the first font. For the last
  // font, `index + 1` lies past the end and reads undefined, so the fallback below wraps round to
  // the first.
  const index = fonts.indexOf(globalState.getState().client.ombrelSettings.desktop.font)
  await setFont(fonts[index + 1] ?? fonts[0]!, { userInteraction: 'unknown' })
}

/**
 * Written to `persistent`, where the settings shared by all devices live, and not to `client`.
 */
export async function updateExportClipboardTemplate(template: string): Promise<void> {
  await updateState(
    ({ persistent }) => {
      persistent.settings.exportClipboardTemplate = template
    },
    {
      eventName: 'export-clipboard-template-updated',
      userInteraction: 'click',
      shouldCreateUserEvent: true,
      isUndoable: false,
    },
  )
}

const SHOWN_OF_KEY = 4

/** Stores only enough of the key for its owner to recognise it. */
export async function saveRedactedOpenAIApiKey(key: string): Promise<void> {
  // An empty key changes nothing, so submitting an empty field keeps the stored mask. Clearing it
  // takes `removeRedactedOpenAIApiKey`.
  if (key) {
    // A key of four characters or fewer would be shown in full, so nothing of it is kept. With
    // five characters, the last four are shown and one is hidden.
    const shown = key.length > SHOWN_OF_KEY ? key.slice(-SHOWN_OF_KEY) : ''
    // Pads to the length of the key, so the mask is as long as what was typed: 11 characters give
    // 7 dots and 4 shown.
    await setKeyMask(shown.padStart(key.length, '•'))
  }
}

export const removeRedactedOpenAIApiKey = (): Promise<void> => setKeyMask(undefined)

/**
 * The mask is made before this call, so the full key never enters the update or the event made
 * from it.
 */
async function setKeyMask(mask: string | undefined): Promise<void> {
  await updateState(
    ({ persistent: { settings } }) => {
      settings.openai ??= {}
      if (mask) {
        settings.openai.apiKey = mask
      } else {
        // Deletes the property instead of storing undefined; the `openai` object around it stays,
        // along with anything else in it.
        delete settings.openai.apiKey
      }
    },
    { eventName: 'update-openai-api-key-settings', userInteraction: 'unknown' },
  )
}
