import type { Document, DocumentTtsData, WordBoundary } from '#/foundations/documents/documentTypes'
import { lateBound } from '#/foundations/lateBound'

/** What the store asks of the listening room, which provides it at start-up. */

export const getCurrentTTSLanguageForDoc = lateBound<(document?: Document | null) => string>(
  'getCurrentTTSLanguageForDoc',
)

export const getVoiceForDocument =
  lateBound<(document?: Document | null) => string>('getVoiceForDocument')

/** By chunk id. */
export const getTTSWordBoundariesForVoice = lateBound<
  (
    ttsData: DocumentTtsData | undefined,
    voice: string | undefined,
  ) => Record<string, WordBoundary[]> | undefined
>('getTTSWordBoundariesForVoice')
