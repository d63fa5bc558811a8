/*
 * Answers the assistant's calls for a session: the prompt set, the completion of a prompt about a
 * document, and tags for a document. A completion gathers values from the document and the
 * selection, and runPrompt renders the template with them and gets the answer. Both document calls
 * refuse an unknown document with status 400 before that work starts. The rest runs inside
 * answerOrExplain, which turns expected failures into a message.
 */
import { type Context, Hono } from 'hono'
import { TemplateError } from '../export/renderTemplate'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { LanguageModelError } from './languageModel'
import { pickTags } from './pickTags'
import { promptSet } from './promptSet'
import { getPromptValues } from './promptValues'
import { NO_MODEL_MARKER, runPrompt } from './runPrompt'

/** The model that answers is the one of the server's settings, whichever an app names. */
export function assistantCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/default_prompts/2', signedIn, (c) => c.json(promptSet))

  // Hono tells a path with a closing slash from one without, so both are listed.
  calls.on('POST', ['/ombrel/api/completion', '/ombrel/api/completion/'], signedIn, async (c) => {
    // A body that isn't JSON becomes undefined and ends in the 400 below instead of an exception.
    const body = await c.req.json<{ template?: Record<string, unknown> }>().catch(() => undefined)
    const field = (name: string) => {
      const value = body?.template?.[name]
      return typeof value === 'string' ? value : ''
    }
    const { library } = c.var
    const document = library.document(field('documentId'))
    const template = field('prompt')
    if (!document || !template) {
      return c.json({ error: 'There is no such document to ask about.' }, 400)
    }
    return answerOrExplain(c, async () => {
      const values = await getPromptValues(server, library, document, {
        highlightId: field('highlightId'),
        selection: field('selection'),
        surroundings: field('focusIndicator'),
        isForPage: template.includes(NO_MODEL_MARKER),
      })
      const prompt = { template, system: field('systemPrompt') }
      const { rendered, answer } = await runPrompt(server.languageModel, prompt, values)
      // A template with the marker still succeeds for a document without content; the warning then
      // tells why there are no passages.
      const hasNoPassages = template.includes(NO_MODEL_MARKER) && !values.document.content
      return {
        gpt3: answer,
        prompt: rendered,
        warnings: hasNoPassages ? ['This document has no text to highlight.'] : [],
      }
    })
  })

  calls.post('/ombrel/api/create_auto_tags_for_document', signedIn, async (c) => {
    const body = await c.req
      .json<{ document_id?: unknown; tags?: unknown }>()
      .catch(() => undefined)
    const document = c.var.library.document(String(body?.document_id))
    if (!document) {
      return c.json({ error: 'There is no such document to tag.' }, 400)
    }
    // Anything but a list counts as no known tags, and the entries of a list are turned into
    // strings.
    const known = Array.isArray(body?.tags) ? body.tags.map(String) : []
    return answerOrExplain(c, async () => ({
      tags: await pickTags(server, c.var.library, document, known),
    }))
  })

  return calls
}

async function answerOrExplain(c: Context, answer: () => Promise<object>): Promise<Response> {
  try {
    // The await has to stand inside the try, as a promise that is merely returned would reject
    // outside it. A bad template gives 400, a failing model behind this server 502, and other
    // errors are passed on.
    return c.json(await answer())
  } catch (error) {
    if (error instanceof TemplateError || error instanceof LanguageModelError) {
      return c.json({ error: error.message }, error instanceof TemplateError ? 400 : 502)
    }
    throw error
  }
}
