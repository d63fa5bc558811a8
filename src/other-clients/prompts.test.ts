// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import type { Prompt, PromptOverrides, PromptSet } from '#/foundations/promptTypes'
import type { PersistentSettings } from '#/foundations/stateTypes'
import {
  canUseOpenAIModel,
  createPrompt,
  deletePrompt,
  getModelLabel,
  migratePromptsFormatV1,
  resetPrompt,
  resetPrompts,
  toggleIsCreatedPromptEnabled,
  toggleIsPromptEnabled,
  updateCreatedPrompt,
  updatePrompt,
} from '#/other-clients/prompts'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const getSettings = () => globalState.getState().persistent.settings
/**
 * Merges the values into the settings; void drops what Object.assign returns, so the updater
 * itself returns nothing.
 */
const setSettings = (values: Partial<PersistentSettings>) =>
  updateState((state) => void Object.assign(state.persistent.settings, values), {
    eventName: 'test',
  })

/**
 * Has no isEnabled field, which toggleIsPromptEnabled reads as switched on, so the first toggle
 * stores false.
 */
const summarize = {
  type: 'SUMMARIZE_DOCUMENT',
  title: 'Summarize',
  model: 'GPT_4_1_MINI',
  system: 'You read',
  template: '{{ document }}',
} as Prompt

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('a prompt of my own is made, changed by its position and deleted', async () => {
  // Both prompts share scope, type and title, so only their random positions tell them apart.
  const [first, second] = [await createPrompt('WORD'), await createPrompt('WORD')]
  await updateCreatedPrompt('WORD', { ...second, title: 'Mine' })
  // createPrompt never gives a negative position, so this one matches nothing and the update must
  // be dropped without adding a prompt.
  await updateCreatedPrompt('WORD', { ...second, position: -1, title: 'Unknown' })
  await deletePrompt('WORD', first)
  // Nothing was created in this scope; the call must not leave an empty PASSAGE list behind, which
  // the next check would catch.
  await deletePrompt('PASSAGE', first)
  expect(getSettings().createdPrompts).toEqual({ WORD: [{ ...second, title: 'Mine' }] })
  await toggleIsCreatedPromptEnabled('WORD', second)
  // The first prompt is already deleted, and toggling it must not bring it back.
  await toggleIsCreatedPromptEnabled('WORD', first)
  expect(getSettings().createdPrompts).toEqual({ WORD: [{ ...second, isEnabled: false }] })
})

// The last column is the expected openai settings. In the AUTOMATIC scope the switch is copied to
// a flag there, whereas the same kind of prompt in DOCUMENT_SPECIAL leaves openai undefined.
test.each([
  ['AUTOMATIC', { ...summarize, isEnabled: false }, true, { isAutoSummarizeEnabled: true }],
  ['AUTOMATIC', { ...summarize, type: 'TAG_DOCUMENT' }, false, { isAutoTaggingEnabled: false }],
  ['DOCUMENT_SPECIAL', summarize, false, undefined],
] as const)('switching a prompt of the scope %s', async (scope, prompt, isEnabled, openai) => {
  await toggleIsPromptEnabled(scope, prompt as Prompt)
  expect(getSettings().overriddenPrompts2?.[scope]?.[prompt.type]).toEqual({ ...prompt, isEnabled })
  expect(getSettings().openai).toEqual(openai)
})

test('resetting a prompt leaves the others', async () => {
  await toggleIsPromptEnabled('WORD', summarize)
  await toggleIsPromptEnabled('WORD', { ...summarize, type: 'DEFINE' })
  await resetPrompt('WORD', 'DEFINE')
  // No override exists in this scope, so the call must neither throw nor touch the WORD scope.
  await resetPrompt('PASSAGE', 'DEFINE')
  expect(Object.keys(getSettings().overriddenPrompts2?.WORD ?? {})).toEqual(['SUMMARIZE_DOCUMENT'])

  await updatePrompt('WORD', { ...summarize, title: 'Shorter' })
  expect(getSettings().overriddenPrompts2?.WORD?.SUMMARIZE_DOCUMENT?.title).toBe('Shorter')
  await resetPrompts()
  expect(getSettings()).not.toHaveProperty('overriddenPrompts2')
})

test('old overrides move onto the default prompts of both new scopes', async () => {
  // The title is expected to vanish in the move: the result below carries the title of the default
  // prompt.
  const override = { model: 'O3', template: 'Shorter', title: 'Dropped' }
  const overriddenPrompts = { DOCUMENT: { SUMMARIZE_DOCUMENT: override } } as PromptOverrides
  await setSettings({ overriddenPrompts })

  // An unreadable prompt set throws before anything is written, so the old overrides are still
  // there for a later attempt.
  await expect(migratePromptsFormatV1('?')).rejects.toThrow(
    'Prompts are malformed or provided in an unsupported format.',
  )
  expect(getSettings().overriddenPrompts).toEqual(overriddenPrompts)

  await migratePromptsFormatV1([summarize])
  const moved = {
    SUMMARIZE_DOCUMENT: expect.objectContaining({
      model: 'O3',
      template: 'Shorter',
      title: 'Summarize',
      isDefaultPrompt: false,
    }),
  }
  // The single DOCUMENT scope ends up in two scopes, each with the same merged prompt.
  expect(getSettings().overriddenPrompts2).toEqual({ AUTOMATIC: moved, DOCUMENT_SPECIAL: moved })
  expect(getSettings()).not.toHaveProperty('overriddenPrompts')

  // The version is V2 by now, so the second call returns before any update. Comparing with toBe
  // proves that the settings object was not even replaced.
  const migrated = getSettings()
  await migratePromptsFormatV1({ version: '2', data: [] } satisfies PromptSet)
  expect(getSettings()).toBe(migrated)
})

test('other models than the default one take a key', () => {
  const models = ['GPT_4_1_MINI', 'O3'] as const
  // canUseOpenAIModel calls a hook, so it has to run inside a render. The list of models is fixed,
  // which keeps the number of hook calls equal between renders.
  const { result, rerender } = renderHook(() => models.map(canUseOpenAIModel))
  expect(result.current).toEqual([true, false])
  const { persistent } = globalState.getState()
  const settings = { ...persistent.settings, openai: { apiKey: '•••1234' } }
  // With a key present, O3 becomes usable too; the default model was usable before.
  act(() => globalState.setState({ persistent: { ...persistent, settings } }))
  rerender()
  expect(result.current).toEqual([true, true])
  // Every plain object inherits 'constructor', so this shows that the label lookup accepts own
  // keys only and otherwise falls back.
  expect(['O3', 'constructor'].map(getModelLabel)).toEqual(['o3', 'GPT-4o mini'])
})
