/*
 * Holds the readable name of each model and tells whether the person may use it, which depends on
 * the key in the settings.
 */
import { DefaultModel, PromptModel } from '#/foundations/promptTypes'
import { globalState } from '#/store/state/globalState'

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
 * The check for an own property keeps inherited names such as "toString" out; a string that is no
 * model gets the label of GPT_4o_MINI.
 */
export const getModelLabel = (model: string): string =>
  LABELS[Object.hasOwn(LABELS, model) ? (model as PromptModel) : PromptModel.GPT_4o_MINI]

/** A hook. Any model but the default one takes a key of the person's own. */
export const canUseOpenAIModel = (model: PromptModel): boolean =>
  globalState(({ persistent }) => Boolean(persistent.settings.openai?.apiKey)) ||
  model === DefaultModel
