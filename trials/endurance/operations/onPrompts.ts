/*
 * Prepares random changes to the assistant's prompts: those that people create, and the titles
 * laid over the built-in ones. Preparing reads the persistent settings as this client holds them
 * and words the claims from that; the change itself waits until act is called. Where no prompt
 * fits the draw, the preparer returns undefined in place of an operation.
 */
import { type Prompt, PromptScopeType, PromptType } from '#/foundations/promptTypes'
import {
  createPrompt,
  deletePrompt,
  resetPrompts,
  updateCreatedPrompt,
  updatePrompt,
} from '#/other-clients/prompts'
import { globalState } from '#/store/state/globalState'
import { choiceClaim, getPromptKey, promptClaim } from '../claims'
import type { Random } from '../random'
import { describeChoice } from './choice'
import type { Prepare } from './operation'

const SCOPES = [PromptScopeType.Document, PromptScopeType.Passage]
const TYPES = [PromptType.Define, PromptType.Simplify]

const getSettings = () => globalState.getState().persistent.settings

/** One whose maker had time to name it. */
function pickPrompt(random: Random, scope: PromptScopeType): Prompt | undefined {
  // A scope without created prompts gives an empty list, so callers must expect undefined here.
  const prompts = getSettings().createdPrompts?.[scope] ?? []
  return random.pick(prompts.filter(({ title }) => getPromptKey(title) !== 'new'))
}

/** The assistant's prompts: people's own, and their changes of the built-in ones. */
export const onPrompts: Record<string, Prepare> = {
  'make prompt': async (random, name) => ({
    adds: [promptClaim(name)],
    // Creating and naming are two writes, so until the second is through the prompt stands under
    // the title it was created with. The claim holds from the second write on.
    act: async () => {
      const scope = random.pick(SCOPES)
      const prompt = await createPrompt(scope)
      await updateCreatedPrompt(scope, { ...prompt, title: name })
    },
  }),

  'change prompt': async (random, name) => {
    const scope = random.pick(SCOPES)
    const prompt = pickPrompt(random, scope)
    if (!prompt) {
      return undefined
    }
    const key = getPromptKey(prompt.title)
    // The key leads the new title, so key "p1" and name "p7" give "p1 p7".
    const title = `${key} ${name}`
    return {
      ...describeChoice('prompt-title', key, prompt.title, title),
      act: () => updateCreatedPrompt(scope, { ...prompt, title }),
    }
  },

  'delete prompt': async (random) => {
    const scope = random.pick(SCOPES)
    const prompt = pickPrompt(random, scope)
    return (
      prompt && {
        removes: [promptClaim(getPromptKey(prompt.title))],
        act: () => deletePrompt(scope, prompt),
      }
    )
  },

  'change built-in prompt': async (random, name) => {
    const [scope, type] = [random.pick(SCOPES), random.pick(TYPES)]
    // Undefined as long as nobody has changed this built-in prompt.
    const before = getSettings().overriddenPrompts2?.[scope]?.[type]?.title
    return {
      ...describeChoice('built-in-prompt', `${scope}-${type}`, before, name),
      act: () => updatePrompt(scope, { type, title: name } as Prompt),
    }
  },

  'reset prompts': async () => {
    // Flattens the overrides from scope to type into one claim for each title that this client
    // knows of. Without overrides the list is empty, and the reset still runs.
    const changed = Object.entries(getSettings().overriddenPrompts2 ?? {}).flatMap(
      ([scope, prompts]) =>
        Object.entries(prompts).map(([type, { title }]) =>
          choiceClaim('built-in-prompt', `${scope}-${type}`, title),
        ),
    )
    // The bare first word covers the titles of every scope and type, also overrides from other
    // devices that this client has not seen.
    return { removes: changed, mayRemove: ['built-in-prompt'], act: resetPrompts }
  },
}
