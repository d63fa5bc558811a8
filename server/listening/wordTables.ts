import type { Content, Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { chunkIdsOf, readChunkText } from './chunkText'
import { getSpeechPlan } from './speechPlans'
import { versionOf, voiceFor } from './voices'

/**
 * The tables are many times larger than their text. Of a longer one only the chapters being heard
 * get theirs: apps ask again as they play. To learn where to begin, they ask for the paragraph's time
 * or the stream's first byte before.
 */
const WORDS_FOR_ALL_TABLES = 40_000
const CHUNKS_REMEMBERED = 6

const heard = new WeakMap<Content, { chunkIds: string[]; voice: string }>()

/** The voice is noted too: an app plays a new one before its choice has reached the server. */
export function noteHeard(content: Content, chunkId: string, voice: string): void {
  const others = heard.get(content)?.chunkIds.filter((id) => id !== chunkId) ?? []
  heard.set(content, { chunkIds: [...others, chunkId].slice(-CHUNKS_REMEMBERED), voice })
}

/** When each word is spoken, as JSON: by voice, by the version of the voice, by chunk. */
export async function writeWordTables(
  server: ServerContext,
  library: Library,
  content: Content,
  document: Document | undefined,
): Promise<string> {
  const { settings, isChunkingEnabled } = library.state
  const { chunkIds = [], voice: heardVoice } = heard.get(content) ?? {}
  const isLong = (document?.word_count ?? 0) > WORDS_FOR_ALL_TABLES
  const tables: [string, string][] = []
  for (const chunkId of chunkIdsOf(content, isChunkingEnabled)) {
    const text =
      isLong && !chunkIds.includes(chunkId)
        ? undefined
        : await readChunkText(server, library, content, chunkId)
    if (text !== undefined) {
      tables.push([chunkId, (await getSpeechPlan(text)).wordTable])
    }
  }

  const language = String(document?.overrides?.['language'] ?? document?.language ?? 'en')
  const chosenVoice = voiceFor(language, settings?.tts_v2)
  const byChunk = joinJson(tables)
  return joinJson(
    [...new Set([chosenVoice, heardVoice ?? chosenVoice])].map((voice) => [
      voice,
      joinJson([[`word_boundaries_${versionOf(voice)}_chunked`, byChunk]]),
    ]),
  )
}

/** An object of values that are JSON already. */
const joinJson = (entries: [string, string][]) =>
  `{${entries.map(([key, json]) => `${JSON.stringify(key)}:${json}`).join(',')}}`
