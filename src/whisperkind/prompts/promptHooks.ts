/*
 * Works out the prompts that a person gets: the default set, their changes to it and the prompts
 * they made. The settings and the default set go through `useTransformedPrompts`, and the lookups
 * by scope or type read what comes out. A change in the settings, or a set that arrives from the
 * server, therefore reaches callers by a new render. The exports are hooks and must be called as
 * such, in the same order on each render.
 */
import { cloneDeep } from 'lodash-es'
import { useMemo } from 'react'
import {
  type CreatedPrompts,
  type Prompt,
  type PromptOverrides,
  type PromptScope,
  type PromptScopeType,
  type PromptSet,
  PromptsVersion,
  type PromptType,
} from '#/foundations/promptTypes'
import {
  migrateOverriddenPromptsFormat,
  migratePromptsFormat,
} from '#/store/settings/promptFormats'
import { globalState } from '#/store/state/globalState'
import { useDefaultPrompts } from '#/whisperkind/prompts/useDefaultPrompts'

/** A set of its own, with the person's changes laid over its prompts and their own prompts after them. */
export function useTransformedPrompts(
  promptSet: PromptSet | Prompt[],
  overrides?: PromptOverrides,
  createdPrompts?: CreatedPrompts,
): PromptSet {
  // What stands under the newer key is in the newer format, also where no version was written.
  const isCurrentFormat = globalState(
    ({ persistent: { settings } }) =>
      settings.overriddenPromptsVersion === PromptsVersion.V2 ||
      settings.overriddenPrompts2 === overrides,
  )
  return useMemo(() => {
    const set = migratePromptsFormat(promptSet)
    // The migration changes its argument in place, so it gets a copy and the settings in the store
    // stay as they are.
    const changes = cloneDeep(overrides ?? {})
    if (!isCurrentFormat) {
      migrateOverriddenPromptsFormat(changes)
    }
    for (const scope of set.data) {
      scope.prompts = [
        ...scope.prompts.map((prompt) => {
          // A change wins field by field: { title: 'A', template: 'B' } under { template: 'Mine' }
          // keeps the title 'A'. Own prompts are added after this step, so no change is laid over
          // them.
          const change = changes[scope.type]?.[prompt.type]
          return change ? { ...prompt, ...change, isDefaultPrompt: false } : prompt
        }),
        ...(createdPrompts?.[scope.type] ?? []),
      ]
    }
    return set
  }, [promptSet, overrides, createdPrompts, isCurrentFormat])
}

function useOverrideOrRealScopes(): PromptScope[] {
  // The newer key wins as a whole, even when it holds an empty object; the two are not merged.
  const overrides = globalState(
    ({ persistent: { settings } }) => settings.overriddenPrompts2 ?? settings.overriddenPrompts,
  )
  const createdPrompts = globalState(({ persistent }) => persistent.settings.createdPrompts)
  return useTransformedPrompts(useDefaultPrompts(), overrides, createdPrompts).data
}

export function useOverrideOrRealPromptScope(scopeType: PromptScopeType): PromptScope | undefined {
  return useOverrideOrRealScopes().find(({ type }) => type === scopeType)
}

export function useOverrideOrRealPrompt(
  scopeType: PromptScopeType,
  promptType: PromptType,
): Prompt {
  const prompt = useOverrideOrRealPromptScope(scopeType)?.prompts.find(
    ({ type }) => type === promptType,
  )
  // A prompt that was switched off is still found, as `isEnabled` plays no part here; only a
  // missing scope or type throws.
  if (!prompt) {
    throw new Error(
      `Undefined prompt: Make sure to request an existing scope and type: scope=${scopeType}, type=${promptType}`,
    )
  }
  return prompt
}

export function useFlatOverrideOrRealPromptScopes(...scopeTypes: PromptScopeType[]): Prompt[] {
  const scopes = useOverrideOrRealScopes()
  // The order is that of the arguments, not that of the set, and a scope that is missing adds
  // nothing.
  return scopeTypes.flatMap((wanted) => scopes.find(({ type }) => type === wanted)?.prompts ?? [])
}
