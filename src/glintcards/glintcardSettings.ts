/*
 * Writes the design choices into the client part of the store. Each setter goes through one helper
 * that changes the settings object in place and labels the change as a click that can't be undone.
 */
import type {
  GlintcardAspectRatio,
  GlintcardFont,
  GlintcardSettings,
  GlintcardThemeName,
  GlintcardVariantId,
} from '#/store/settings/glintcardEnums'
import { updateState } from '#/store/state/updateState'

/** What a person picked last stays on the device. */

const update = (eventName: string, change: (settings: GlintcardSettings) => unknown) =>
  updateState(({ client }) => void change(client.glintcard), {
    eventName,
    isUndoable: false,
    userInteraction: 'click',
  })

/**
 * For values that are replaced whole; keys that are not in the changes keep their value.
 */
const set = (eventName: string, changes: Partial<GlintcardSettings>) =>
  update(eventName, (settings) => Object.assign(settings, changes))

export const updateCurrentGlintcardTheme = (currentThemeName: GlintcardThemeName) =>
  set('glintcard-theme-updated', { currentThemeName })

/**
 * Changes one entry inside the map. Passing a new map to set would drop the choices made for the
 * other themes.
 */
export const updateCurrentGlintcardVariant = (theme: GlintcardThemeName, id: GlintcardVariantId) =>
  update('glintcard-theme-variant-updated', ({ variantForTheme }) => {
    variantForTheme[theme] = id
  })

export const updateCurrentGlintcardAspectRatio = (aspectRatio: GlintcardAspectRatio) =>
  set('glintcard-aspect-ratio-updated', { aspectRatio })

export const setGlintcardDarkMode = (isDarkMode: boolean) =>
  set('glintcard-dark-mode-updated', { isDarkMode })

export const setCurrentGlintcardFont = (currentFont: GlintcardFont) =>
  set('glintcard-font-updated', { currentFont })
