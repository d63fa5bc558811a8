/*
 * Edits the prompts kept in the persistent settings and answers which models can be used and how
 * they are labelled. Changed built-in prompts live in overriddenPrompts2, by scope and then by
 * type, while a person's own prompts live in createdPrompts, one list per scope with position as
 * the identity. The exported writers go through updateSettings, whose callback changes the
 * settings in place within one state update. An older overriddenPrompts map is converted by
 * migratePromptsFormatV1, and the stored version stops it from converting again.
 */
import { cloneDeep } from 'lodash-es'
import type { Prompt } from '#/foundations/promptTypes'
import {
  DefaultModel,
  PromptModel,
  PromptResponseAction,
  PromptReturnType,
  PromptScopeType,
  PromptsVersion,
  PromptType,
} from '#/foundations/promptTypes'
import type { PersistentSettings } from '#/foundations/stateTypes'
import {
  migrateOverriddenPromptsFormat,
  migratePromptsFormat,
} from '#/store/settings/promptFormats'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/**
 * The Record type makes the compiler demand a label for each PromptModel.
 */
const LABELS: Record<PromptModel, string> = {
  GPT_35_TURBO: 'GPT-3.5 Turbo',
  GPT_4: 'GPT-4',
  GPT_4_TURBO: 'GPT-4 Turbo',
  GPT_4o: 'GPT-4o',
  GPT_4o_MINI: 'GPT-4o mini',
  GPT_4_1: 'GPT-4.1',
  GPT_4_1_MINI: 'GPT-4.1 mini',
  GPT_4_1_NANO: 'GPT-4.1 nano',
  O1: 'o1',
  O1_MINI: 'o1-mini',
  O3: 'o3',
  O3_MINI: 'o3-mini',
  O4_MINI: 'o4-mini',
}

/**
 * An unknown model gets the GPT-4o mini label. Object.hasOwn matters because a name such as
 * 'constructor' would otherwise find an inherited member.
 */
export const getModelLabel = (model: string): string =>
  LABELS[Object.hasOwn(LABELS, model) ? (model as PromptModel) : PromptModel.GPT_4o_MINI]

/** A hook. Any model but the default one takes a key of the person's own. */
export const canUseOpenAIModel = (model: PromptModel): boolean =>
  globalState(({ persistent }) => Boolean(persistent.settings.openai?.apiKey)) ||
  model === DefaultModel

/** A person's own prompts and their changes of the built-in ones, for the whole account. */

async function updateSettings(
  eventName: string,
  updater: (settings: PersistentSettings) => void,
): Promise<void> {
  await updateState(({ persistent }) => updater(persistent.settings), {
    eventName,
    userInteraction: 'click',
  })
}

/**
 * A scope holds one override per prompt type, so a second one replaces the first as a whole. The
 * missing levels are created on the way.
 */
function setOverride(
  settings: PersistentSettings,
  scopeType: PromptScopeType,
  prompt: Prompt,
): void {
  settings.overriddenPrompts2 ??= {}
  settings.overriddenPrompts2[scopeType] ??= {}
  settings.overriddenPrompts2[scopeType][prompt.type] = prompt
}

function replaceCreatedPrompt(
  settings: PersistentSettings,
  scopeType: PromptScopeType,
  prompt: Prompt,
): void {
  const prompts = settings.createdPrompts?.[scopeType] ?? []
  // When the scope has no list or the prompt was deleted meanwhile, the index is -1 and the change
  // is dropped.
  const index = prompts.findIndex(({ position }) => position === prompt.position)
  if (index !== -1) {
    prompts[index] = prompt
  }
}

export async function updatePrompt(scopeType: PromptScopeType, prompt: Prompt): Promise<void> {
  await updateSettings('update-prompt', (settings) => {
    setOverride(settings, scopeType, prompt)
    // With the version at V2, migratePromptsFormatV1 returns early and cannot replace the override
    // just stored.
    settings.overriddenPromptsVersion = PromptsVersion.V2
  })
}

export async function updateCreatedPrompt(
  scopeType: PromptScopeType,
  prompt: Prompt,
): Promise<void> {
  await updateSettings('update-created-prompt', (settings) =>
    replaceCreatedPrompt(settings, scopeType, prompt),
  )
}

export async function createPrompt(scopeType: PromptScopeType): Promise<Prompt> {
  // New prompts start out alike, so the random position is what later updates, toggles and
  // deletions find this one by.
  const prompt: Prompt = {
    model: DefaultModel,
    system: 'Your are a helpful reading assistant',
    template:
      'I just came across the word or phrase "{{ selection }}" as used in the following sentence: "{{ selection.sentence }}"',
    title: 'New custom prompt',
    type: PromptType.Generic,
    position: Math.floor(Math.random() * Number.MAX_SAFE_INTEGER),
    returnType: PromptReturnType.Text,
    responseAction: PromptResponseAction.AppendToNote,
    isEnabled: true,
  }
  await updateSettings('create-prompt', (settings) => {
    settings.createdPrompts ??= {}
    settings.createdPrompts[scopeType] ??= []
    settings.createdPrompts[scopeType].push(prompt)
  })
  return prompt
}

export async function toggleIsPromptEnabled(
  scopeType: PromptScopeType,
  prompt: Prompt,
): Promise<void> {
  // Only an explicit false counts as off: a prompt without the field is taken as on and gets
  // switched off.
  const isEnabled = prompt.isEnabled === false
  await updateSettings('toggle-is-prompt-enabled', (settings) => {
    // Automatic summaries and tagging also have a flag under openai. Setting it in the same update
    // as the override keeps the two in step.
    if (scopeType === PromptScopeType.Automatic) {
      if (prompt.type === PromptType.SummarizeDocument) {
        // Spreading keeps the other openai values, such as the key, and also works when openai is
        // undefined.
        settings.openai = { ...settings.openai, isAutoSummarizeEnabled: isEnabled }
      }
      if (prompt.type === PromptType.TagDocument) {
        settings.openai = { ...settings.openai, isAutoTaggingEnabled: isEnabled }
      }
    }
    setOverride(settings, scopeType, { ...prompt, isEnabled })
  })
}

export async function toggleIsCreatedPromptEnabled(
  scopeType: PromptScopeType,
  prompt: Prompt,
): Promise<void> {
  // createPrompt sets isEnabled to true, so plain negation switches a new prompt off on the first
  // call.
  await updateSettings('toggle-is-created-prompt-enabled', (settings) =>
    replaceCreatedPrompt(settings, scopeType, { ...prompt, isEnabled: !prompt.isEnabled }),
  )
}

export async function deletePrompt(scopeType: PromptScopeType, prompt: Prompt): Promise<void> {
  await updateSettings('delete-prompt', ({ createdPrompts }) => {
    if (createdPrompts?.[scopeType]) {
      createdPrompts[scopeType] = createdPrompts[scopeType].filter(
        ({ position }) => position !== prompt.position,
      )
    }
  })
}

/** Back to the built-in prompt. */
export async function resetPrompt(
  scopeType: PromptScopeType,
  promptType: PromptType,
): Promise<void> {
  await updateSettings('reset-prompt', (settings) => {
    // The override is removed from both formats; one left in the old map could return through the
    // migration. A scope without overrides is passed over by the optional chaining.
    settings.overriddenPrompts ??= {}
    settings.overriddenPrompts2 ??= {}
    delete settings.overriddenPrompts[scopeType]?.[promptType]
    delete settings.overriddenPrompts2[scopeType]?.[promptType]
  })
}

/**
 * Drops the overrides of both formats and leaves createdPrompts alone.
 */
export async function resetPrompts(): Promise<void> {
  await updateSettings('reset-prompts', (settings) => {
    delete settings.overriddenPrompts
    delete settings.overriddenPrompts2
  })
}

/** Moves overrides of the first format onto the prompts that they change. */
export async function migratePromptsFormatV1(promptSet: unknown): Promise<void> {
  const { overriddenPrompts, overriddenPromptsVersion } = globalState.getState().persistent.settings
  if (overriddenPromptsVersion === PromptsVersion.V2) {
    return
  }
  // The loop below writes into these objects, so it works on a deep copy and the stored state
  // stays unchanged until updateSettings runs.
  const overrides =
    overriddenPrompts && migrateOverriddenPromptsFormat(cloneDeep(overriddenPrompts))
  // The prompt set is read only when there are overrides to move. If it cannot be read, the error
  // leaves before any write.
  const scopes = overrides ? migratePromptsFormat(promptSet).data : []
  for (const [scopeType, scopeOverrides] of Object.entries(overrides ?? {})) {
    const prompts = scopes.find(({ type }) => type === scopeType)?.prompts ?? []
    for (const [promptType, override] of Object.entries(scopeOverrides ?? {})) {
      const prompt = prompts.find(({ type }) => type === promptType)
      if (prompt) {
        // Later spreads win: a default with model GPT_4_1_MINI and an override with O3 give O3,
        // while fields absent from the override come from the default. An override without a
        // matching prompt stays as converted.
        scopeOverrides[promptType] = { ...prompt, ...override, isDefaultPrompt: false }
      }
    }
  }
  await updateSettings('migrate-prompts-format', (settings) => {
    // Without old overrides, those already in the new format are kept. The old map goes and the
    // version is set in this same update, so a half-finished migration is not stored.
    settings.overriddenPrompts2 = overrides ?? settings.overriddenPrompts2 ?? {}
    delete settings.overriddenPrompts
    settings.overriddenPromptsVersion = PromptsVersion.V2
  })
}
