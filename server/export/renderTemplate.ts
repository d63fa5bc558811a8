import { Thread } from '../threads/Thread'
import type { TemplateValues } from './fillTemplate'
import type { fillInTime } from './templateThread'

/** Says what is wrong with a template; the person who wrote it may read it. */
export class TemplateError extends Error {}

interface RenderOptions {
  /** Answers `response()`: it is given the text so far, which is then no part of the result. */
  respond?: (text: string) => Promise<string>
  patienceMs?: number
}

const MOST_RESPONSES = 3
const PATIENCE_MS = 15_000

/** Counting its steps doesn't bound a template: a single one can take hours, or all memory. */
const thread = new Thread<typeof fillInTime>('server/export/templateThread.ts', { megabytes: 640 })

/** Fills in a template of the Jinja language. */
export async function renderTemplate(
  template: string,
  values: TemplateValues,
  { respond, patienceMs = PATIENCE_MS }: RenderOptions = {},
): Promise<string> {
  const responses: string[] = []
  // The interpreter can't wait for a response, so it begins anew with each.
  for (;;) {
    const filled = await thread.call({ template, values, responses, patienceMs }).catch((cause) => {
      throw new TemplateError('The template takes too much time or memory.', { cause })
    })
    if ('text' in filled) {
      return filled.text
    }
    if ('mistake' in filled) {
      throw new TemplateError(filled.mistake)
    }
    if (!respond || responses.length === MOST_RESPONSES) {
      throw new TemplateError('"response()" has no place here.')
    }
    responses.push(await respond(filled.question))
  }
}
