import { getServerBaseUrl } from '#/foundations/network/serverBaseUrl'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { TextToSpeechVoiceToApiVersion } from '#/listening/voices/catalogue'
import type { AudioTrack } from '#/platform/audioPlayer/types'

/** One chunk of a document, read by one voice. */
export interface TtsTrack extends AudioTrack {
  docId: string
  chunkId: string
}

export async function getAuthHeaders(): Promise<Record<string, string>> {
  return { MOBILESESSION: (await sessionIdStore.get()) ?? '' }
}

/** The only form in which a track may be logged or reported: no session id, no title. */
export const describeTrack = ({ url, docId, chunkId }: TtsTrack) => ({ url, docId, chunkId })

export function getSpeechUrl(
  docId: string,
  ending: '.mp3' | '_element_to_timestamp',
  query: { voice: string } & Record<string, string | number>,
): string {
  const stream = `tts_stream_${TextToSpeechVoiceToApiVersion[query.voice]}${ending}`
  const values = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  return `${getServerBaseUrl()}/ombrel/api/documents/${encodeURIComponent(docId)}/${stream}?${values.join('&')}`
}
