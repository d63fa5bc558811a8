/*
 * Runs the setters one after another against the real store and then looks at the settings they
 * leave behind.
 */
import { expect, test } from 'vitest'
import {
  setCurrentGlintcardFont,
  setGlintcardDarkMode,
  updateCurrentGlintcardAspectRatio,
  updateCurrentGlintcardTheme,
  updateCurrentGlintcardVariant,
} from '#/glintcards/glintcardSettings'
import { GlintcardAspectRatio, GlintcardFont } from '#/store/settings/glintcardEnums'
import { globalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

test('each theme keeps its variant, and all share the rest', async () => {
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  // The theme is an argument, so this writes to Classic whatever theme is current; the later
  // choice for Scribble must leave it alone.
  await updateCurrentGlintcardVariant('Classic', 'blue')
  await updateCurrentGlintcardTheme('Scribble')
  await updateCurrentGlintcardVariant('Scribble', 'waves')
  await setCurrentGlintcardFont(GlintcardFont.SansSerif)
  await setGlintcardDarkMode(true)
  await updateCurrentGlintcardAspectRatio(GlintcardAspectRatio.Portrait)
  // A partial match, at every depth: variantForTheme may hold further themes.
  expect(globalState.getState().client.glintcard).toMatchObject({
    aspectRatio: GlintcardAspectRatio.Portrait,
    currentFont: GlintcardFont.SansSerif,
    currentThemeName: 'Scribble',
    isDarkMode: true,
    variantForTheme: { Classic: 'blue', Scribble: 'waves' },
  })
})
