/*
 * Tells the two stored formats of prompts apart and turns the first into the second. A bare list
 * becomes two scopes holding the same prompts, and overrides of the old document scope are split
 * along the same lines.
 */
import { cloneDeep, pick } from 'lodash-es'
import {
  type Prompt,
  type PromptOverrides,
  PromptScope1,
  PromptScopeType,
  type PromptSet,
  PromptsVersion,
} from '#/foundations/promptTypes'

/** Stored prompts come in two formats; the first is a bare list. */

export function isPromptsFormat1(value: unknown): value is Prompt[] {
  // Looks at the outer array only; the entries are not checked.
  return Array.isArray(value)
}

export function isPromptsFormat2(value: unknown): value is PromptSet {
  return (
    typeof value === 'object' &&
    value !== null &&
    Object.hasOwn(value, 'version') &&
    (value as PromptSet).version === PromptsVersion.V2
  )
}

/** Gives a set of its own in the second format. */
export function migratePromptsFormat(value: unknown): PromptSet {
  if (isPromptsFormat2(value)) {
    // The deep copy lets the caller change the result without touching the stored value.
    return cloneDeep(value)
  }
  if (!isPromptsFormat1(value)) {
    throw new Error('Prompts are malformed or provided in an unsupported format.')
  }
  // Called once per scope, so two old prompts become two customizable and two fixed ones, as
  // separate objects. Fields outside the list are dropped.
  const makePrompts = (isCustomizable: boolean): Prompt[] =>
    value.map((prompt) => ({
      ...pick(prompt, ['type', 'title', 'description', 'model', 'system', 'template']),
      isCustomizable,
      isEnabled: true,
    }))
  return {
    version: PromptsVersion.V2,
    data: [
      {
        type: PromptScopeType.Automatic,
        title: 'Automatic prompts',
        description: 'Applies to newly saved documents automatically',
        prompts: makePrompts(true),
      },
      {
        type: PromptScopeType.DocumentSpecial,
        title: 'Special document level prompts',
        description: 'Applies special metadata to the document',
        prompts: makePrompts(false),
      },
    ],
  }
}

/** Changes the overrides in place: what was one scope is two, each with a copy of its own. */
export function migrateOverriddenPromptsFormat(overrides: PromptOverrides): PromptOverrides {
  const documentOverrides = overrides[PromptScope1.Document]
  if (documentOverrides) {
    // A function, not a shared object, so that a later change to one scope's override leaves the
    // other alone.
    const makeCopy = () =>
      Object.fromEntries(
        Object.entries(documentOverrides).map(([type, prompt]) => [
          type,
          pick(prompt, ['model', 'template']),
        ]),
      )
    overrides[PromptScopeType.Automatic] = makeCopy()
    overrides[PromptScopeType.DocumentSpecial] = makeCopy()
    // With the old key gone, a second run finds nothing to split and leaves the new overrides as
    // they are.
    delete overrides[PromptScope1.Document]
  }
  return overrides
}
