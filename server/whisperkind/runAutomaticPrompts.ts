import { minBy } from 'lodash-es'
import { tagNamesOf } from '../export/annotationsOf'
import { TemplateError } from '../export/renderTemplate'
import type { Document } from '../library/documentTypes'
import { type Library, LibraryClosedError } from '../library/library'
import { makeTags } from '../library/newDocument'
import { log } from '../log'
import type { ServerContext } from '../serverContext'
import { automaticPrompt } from './automaticPrompt'
import { type LanguageModel, LanguageModelError } from './languageModel'
import { pickTags } from './pickTags'
import { getPromptValues } from './promptValues'
import { runPrompt } from './runPrompt'

/** One that is written later would hide that of the owner. */
const lacksSummary = ({ generated_summary, overrides }: Document): boolean =>
  !generated_summary && !overrides?.['summary']

/** As apps cut it. */
const LONGEST_SUMMARY = 1000

const LONGEST_PAUSE = 60_000
/** Where the page need not be what fails. */
const MOST_TRIES = 3

/** Those of which pages are asked about, or wait for the model to come back. */
const atWork = new WeakSet<Library>()

/**
 * With a language model, a saved page gets a summary unless its owner has switched that off, and tags
 * if they have switched that on. The save doesn't wait for either.
 */
export function runAutomaticPrompts(
  server: ServerContext,
  library: Library,
  documentId: string,
): void {
  if (server.languageModel && isSwitchedOn(library)) {
    library.change((draft) => {
      draft.awaitingPrompts.set(documentId, true)
    })
    answerWaiting(server, library)
  }
}

/** The page says something else by now. A summary that nothing would take the place of stays. */
export function summariseAnew(server: ServerContext, library: Library, documentId: string): void {
  const { openai } = library.state.settings ?? {}
  if (server.languageModel && isSwitchedOn(library) && openai?.isAutoSummarizeEnabled !== false) {
    library.change((draft) => {
      draft.document(documentId)!.generated_summary = ''
    })
    runAutomaticPrompts(server, library, documentId)
  }
}

const isSwitchedOn = ({ state }: Library) => Boolean(state.settings?.isWhisperkindEnabled)

/** One after the other: a model that is asked about a whole imported list at once answers none in time. */
export function answerWaiting(server: ServerContext, library: Library): void {
  const { languageModel } = server
  if (!languageModel || atWork.has(library)) {
    return
  }
  atWork.add(library)
  const failures = new Map<string, number>()
  const countFailures = (id: string) => failures.get(id) ?? 0
  let pauses = 0

  const work = async () => {
    // A page that may be to blame for a failure lets the others go first.
    const takeNext = () => minBy([...library.awaitingPrompts.keys()], countFailures)
    for (let id = takeNext(); id && !library.isClosed; id = takeNext()) {
      const outcome = isSwitchedOn(library)
        ? await findOutcome(() => askAbout(server, languageModel, library, id!))
        : 'away'
      if (outcome === 'unclear') {
        failures.set(id, countFailures(id) + 1)
      }
      if (outcome === 'away' || (outcome === 'unclear' && countFailures(id) < MOST_TRIES)) {
        const pause = server.retryPauses[pauses++] ?? LONGEST_PAUSE
        setTimeout(() => void server.jobs.inBackground(work), pause).unref()
        return
      }
      pauses = 0
      if (outcome !== 'done') {
        log.warn('A saved page stays without an automatic summary or tags')
      }
      library.change((draft) => {
        draft.awaitingPrompts.set(id!, false)
      })
    }
    atWork.delete(library)
  }
  void server.jobs.inBackground(work)
}

async function findOutcome(
  ask: () => Promise<void>,
): Promise<'done' | LanguageModelError['reason']> {
  try {
    await ask()
    return 'done'
  } catch (error) {
    if (error instanceof LibraryClosedError) {
      throw error
    }
    if (error instanceof LanguageModelError) {
      return error.reason
    }
    if (!(error instanceof TemplateError)) {
      log.error('Automatic prompts failed', error)
    }
    return 'question'
  }
}

async function askAbout(
  server: ServerContext,
  languageModel: LanguageModel,
  library: Library,
  documentId: string,
): Promise<void> {
  const change = (edit: (stored: Document) => void) =>
    library.change((draft) => {
      const stored = draft.document(documentId)
      if (stored) {
        edit(stored)
      }
    })
  // Its turn may come hours later.
  const { openai } = library.state.settings
  const document = library.document(documentId)
  if (!document) {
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
