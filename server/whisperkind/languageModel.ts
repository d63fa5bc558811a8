import { log } from '../log'

export interface LanguageModelSettings {
  /** Of a chat-completions endpoint, with or without the final "/chat/completions". */
  url: string
  model: string
  key?: string
  timeoutMs?: number
}

/** Gives an answer that isn't empty, or fails with a `LanguageModelError`. */
export type LanguageModel = (question: { system: string; prompt: string }) => Promise<string>

/** Its message is ours and meant for the person who asked. */
export class LanguageModelError extends Error {
  constructor(
    message: string,
    /** Whether it would fail with the same question again. */
    readonly reason: 'question' | 'unclear' | 'away',
  ) {
    super(message)
  }
}

/** The model is away, loading or busy, whatever it is asked. */
const AWAY = [429, 502, 503, 504]

const DEFAULT_TIMEOUT_MS = 90_000

export function readLanguageModelSettings({
  ASSISTANT_URL: url,
  ASSISTANT_MODEL: model,
  ASSISTANT_KEY: key,
}: NodeJS.ProcessEnv): LanguageModelSettings | undefined {
  if (Boolean(url) !== Boolean(model)) {
    log.warn('The reading assistant needs both ASSISTANT_URL and ASSISTANT_MODEL')
  }
  return url && model ? { url, model, key } : undefined
}

/** What the endpoint or the HTTP client says of a failure is never passed on: both may quote the key. */
export function connectLanguageModel({
  url,
  model,
  key,
  timeoutMs = DEFAULT_TIMEOUT_MS,
}: LanguageModelSettings): LanguageModel {
  const endpoint = new URL(url)
  endpoint.pathname = endpoint.pathname.replace(/(\/chat\/completions)?\/?$/, '/chat/completions')

  return async ({ system, prompt }) => {
    const messages = [
      ...(system ? [{ role: 'system', content: system }] : []),
      { role: 'user', content: prompt },
    ]
    const signal = AbortSignal.timeout(timeoutMs)
    let response: Response
    let body: string
    try {
      response = await fetch(endpoint, {
        method: 'POST',
        headers: {
          'content-type': 'application/json',
          ...(key && { authorization: `Bearer ${key}` }),
        },
        body: JSON.stringify({ model, messages }),
        redirect: 'error',
        signal,
      })
      body = await response.text()
    } catch {
      throw signal.aborted
        ? failure('took too long to answer', 'unclear')
        : failure('could not be reached', 'away')
    }
    if (!response.ok) {
      const { status } = response
      const reason = AWAY.includes(status) ? 'away' : status >= 500 ? 'unclear' : 'question'
      throw failure(`failed with status ${status}`, reason)
    }
    const answer = readAnswer(body)
    if (!answer) {
      throw failure('gave no answer')
    }
    return answer
  }
}

function readAnswer(body: string): string | undefined {
  try {
    const content: string = JSON.parse(body).choices[0].message.content
    // Some local models think aloud first.
    return content.replace(/^\s*<think>.*?<\/think>/s, '').trim()
  } catch {
    return undefined
  }
}

function failure(
  what: string,
  reason: LanguageModelError['reason'] = 'question',
): LanguageModelError {
  const message = `The language model ${what}.`
  log.warn(message)
  return new LanguageModelError(message, reason)
}
