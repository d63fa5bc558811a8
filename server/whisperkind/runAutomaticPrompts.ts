import { tagNamesOf } from '../export/annotationsOf'
import { TemplateError } from '../export/renderTemplate'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { makeTags } from '../library/newDocument'
import { log } from '../log'
import type { ServerContext } from '../serverContext'
import { automaticPrompt } from './automaticPrompt'
import { LanguageModelError } from './languageModel'
import { pickTags } from './pickTags'
import { getPromptValues } from './promptValues'
import { runPrompt } from './runPrompt'

/** One that is written later would hide that of the owner. */
const lacksSummary = ({ generated_summary, overrides }: Document): boolean =>
  !generated_summary && !overrides?.['summary']

/** One after the other: a model that is asked about a whole imported list at once answers none in time. */
const queues = new WeakMap<Library, Promise<unknown>>()

/** As apps cut it. */
const LONGEST_SUMMARY = 1000

/**
 * With a language model, a saved page gets a summary unless its owner has switched that off, and tags
 * if they have switched that on. The save doesn't wait for either.
 */
export function runAutomaticPrompts(
  server: ServerContext,
  library: Library,
  documentId: string,
): void {
  const { languageModel } = server
  if (!languageModel) {
    return
  }
  const change = (edit: (stored: Document) => void) =>
    library.change((draft) => {
      const stored = draft.document(documentId)
      if (stored) {
        edit(stored)
      }
    })

  const run = async () => {
    // Its turn may come hours later.
    const { isWhisperkindEnabled, openai } = library.state.settings ?? {}
    const document = library.document(documentId)
    if (!isWhisperkindEnabled || !document || document.deleted_at) {
      return
    }
    const values = await getPromptValues(server, library, document)
    if (!values.document.content) {
      return
    }
    if (openai?.isAutoSummarizeEnabled !== false && lacksSummary(document)) {
      const prompt = automaticPrompt(library, 'SUMMARIZE_DOCUMENT')
      const { answer } = await runPrompt(languageModel, prompt, values)
      change((stored) => {
        if (lacksSummary(stored)) {
          stored.generated_summary =
            answer.length > LONGEST_SUMMARY ? `${answer.slice(0, LONGEST_SUMMARY)}…` : answer
        }
      })
    }
    if (openai?.isAutoTaggingEnabled) {
      const known = [...new Set(library.liveDocuments().flatMap(tagNamesOf))]
      const names = await pickTags(server, library, document, known)
      change((stored) => {
        stored.tags = { ...makeTags(names, { type: 'generated' }), ...stored.tags }
      })
    }
  }
  const note = (isWaiting: boolean) =>
    library.change((draft) => {
      draft.awaitingPrompts.set(documentId, isWaiting)
    })
  note(true)
  server.jobs.inBackground(() => {
    const done = (queues.get(library) ?? Promise.resolve())
      .then(run)
      .catch((error) => {
        if (!(error instanceof LanguageModelError || error instanceof TemplateError)) {
          throw error
        }
        log.warn('A saved page stays without an automatic summary or tags')
      })
      .then(() => note(false))
    queues.set(
      library,
      done.catch(() => {}),
    )
    return done
  })
}
