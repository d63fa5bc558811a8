/*
 * Supplies the default prompts: the built-in set at once, and the server's after a load has
 * succeeded. A loaded set is kept both in the state of the hook, which renders it, and in a module
 * variable, from which components that mount later start without a request. A load that fails or
 * is aborted leaves both unset, so the next mount tries again.
 */
import { useEffect, useState } from 'react'
import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import {
  PromptScopeType,
  type PromptSet,
  PromptsVersion,
  PromptType,
} from '#/foundations/promptTypes'
import { migratePromptsFormat } from '#/store/settings/promptFormats'
import builtInPrompts from '#/whisperkind/prompts/builtInPrompts.json'

const logger = makeLogger('whisperkind/hooks')

/** Screens ask for these by name, and would throw without them. */
const NEEDED_PROMPTS = [
  [PromptScopeType.Automatic, PromptType.SummarizeDocument],
  [PromptScopeType.DocumentSpecial, PromptType.HighlightDocument],
]

let serverPrompts: PromptSet | undefined

/** The server's prompts, asked for until they have come once; the built-in ones meanwhile. */
export function useDefaultPrompts(): PromptSet {
  const [prompts, setPrompts] = useState(serverPrompts)
  useEffect(() => {
    if (prompts) {
      return
    }
    const request = new AbortController()
    loadDefaultPrompts(request.signal).then(
      (loaded) => {
        serverPrompts = loaded
        // This runs the effect once more, which then returns early because the prompts are there.
        setPrompts(loaded)
      },
      (error) => {
        // An unmount rejects the request as well, and only the signal tells it from a real
        // failure.
        if (request.signal.aborted) {
          logger.debug('aborted fetching default prompts')
        } else {
          logger.error('failed fetching default prompts', { error })
        }
      },
    )
    return () => request.abort()
  }, [prompts])
  return prompts ?? (builtInPrompts as PromptSet)
}

async function loadDefaultPrompts(signal: AbortSignal): Promise<PromptSet> {
  const url = `${getServerBaseUrl()}/ombrel/api/default_prompts/${PromptsVersion.V2}`
  const response = await requestWithAuth(url, { credentials: 'include', signal })
  const set = migratePromptsFormat(await response.json())
  // A prompt that is null throws while it is taken apart, which rejects the load just as the error
  // below does.
  const isWellFormed = set.data.every(({ prompts }) =>
    prompts.every(
      ({ title, template }) => typeof title === 'string' && typeof template === 'string',
    ),
  )
  // A scope that is missing gives undefined here, which counts as a failed check.
  const isComplete = NEEDED_PROMPTS.every(([scopeType, promptType]) =>
    set.data
      .find(({ type }) => type === scopeType)
      ?.prompts.some(({ type }) => type === promptType),
  )
  if (!isWellFormed || !isComplete) {
    throw new Error('The set lacks prompts that the app needs')
  }
  return set
}
