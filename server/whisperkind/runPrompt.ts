import { renderTemplate } from '../export/renderTemplate'
import type { LanguageModel } from './languageModel'
import type { PromptValues } from './promptValues'
import { passagesOf, sentencesOf } from './textFilters'

export interface PromptText {
  template: string
  system: string
}

/** Heads the templates that are their own answer, so that no model is asked. */
export const NO_MODEL_MARKER = '{# nowisp #}'

/** Renders the template and, in one step or several, has the model answer it. */
export async function runPrompt(
  model: LanguageModel | undefined,
  { template, system }: PromptText,
  values: PromptValues & { tags?: string[] },
): Promise<{ rendered: string; answer: string }> {
  const ask = (prompt: string) => model?.({ system, prompt: prompt.trim() })
  const text = await renderTemplate(withControlCharacters(template), values, {
    respond: async (prompt) => (await ask(prompt)) ?? '',
  })
  const rendered = text.trim()
  if (template.includes(NO_MODEL_MARKER)) {
    return { rendered, answer: '' }
  }
  return { rendered, answer: (await ask(rendered)) ?? quote(values) }
}

/** Apps write what a person typed as a JSON string, which has one escape more than templates. */
const withControlCharacters = (template: string): string =>
  template.replace(/\\(?:u(00[01][\da-f]|d[89a-f][\da-f]{2})|.)/gs, (whole, code?: string) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : whole,
  )

function quote({ selection, document }: PromptValues): string {
  const about = selection
    ? `“${selection}”`
    : (sentencesOf(passagesOf(document.html)[0] ?? '')[0] ?? document.title)
  return `${about} (Your Ombrel server has no language model; it quotes the text instead.)`
}
