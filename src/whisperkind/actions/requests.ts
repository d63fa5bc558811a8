import { appEventEmitter } from '#/foundations/appEventEmitter'
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import type { PromptModel } from '#/foundations/promptTypes'
import type { SubMenu } from '#/foundations/screenEnums'
import { setCmdPaletteOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { VisiblePanel } from '#/store/window/visiblePanel'

/** What all actions of the assistant have in common. */

const logger = makeLogger('whisperkind')

export interface CompletionRequest {
  template: {
    prompt: string
    systemPrompt?: string
    model?: PromptModel
    documentId?: string
    selection?: string
    highlightId?: string
    expandedSelection?: string
    focusIndicator?: string
  }
}

export interface CompletionResponse {
  /** The model's answer. */
  gpt3: string
  /** The template as the server rendered it. */
  prompt: string
  warnings?: string[]
}

export function requireDocument<Doc>(doc: Doc | null | undefined): asserts doc is Doc {
  if (!doc) {
    throw new Error('No document')
  }
}

export const closeSheets = (): Promise<void> =>
  setCmdPaletteOpen(false, { userInteraction: 'unknown' })

/**
 * Shows the notebook to who has stayed in the document. An answer can come late: another list, document or sheet
 * is left as it is by then, with what is being typed there.
 */
export function showNotebook(id: string, ownSheet?: SubMenu): void {
  if (globalState.getState().focusedDocumentId === id && !isOtherSheetOpen(ownSheet)) {
    appEventEmitter.emit('document-sidebar:setVisiblePanel', VisiblePanel.Notebook)
  }
}

export const isOtherSheetOpen = (ownSheet?: SubMenu): boolean =>
  globalState.getState().cmdPalette.openSubmenus.some((sheet) => sheet !== ownSheet)

export const post = (path: string, body: object): Promise<Response> =>
  requestWithAuth(`${getServerBaseUrl()}${path}`, {
    method: 'POST',
    credentials: 'include',
    mode: 'cors',
    body: JSON.stringify(body),
  })

/** An answer without words is a failure: it must not take the place of anything. */
export async function requestAnswer(
  path: string,
  request: CompletionRequest,
): Promise<CompletionResponse> {
  const completion: CompletionResponse = await (await post(path, request)).json()
  if (!completion.gpt3?.trim()) {
    throw new Error('The answer is empty')
  }
  return completion
}

export const errorIncludesResponse = (error: unknown): error is { response: Response } =>
  typeof error === 'object' && error !== null && Object.hasOwn(error, 'response')

/** In the server's words where it has any, else in those given. */
export async function reportFailure(error: unknown, message: string): Promise<void> {
  logger.warn(message, { error: createError(error).name })
  let content = globalState.getState().isOnline ? message : 'Whisperkind does not work offline'
  if (errorIncludesResponse(error)) {
    // A proxy's error page is no JSON.
    const body = await error.response.json().catch(() => undefined)
    content = typeof body?.error === 'string' && body.error ? body.error : message
  }
  createToast({ content, category: 'error' })
}

export const counted = (count: number, noun: string): string =>
  `${count} ${noun}${count === 1 ? '' : 's'}`
