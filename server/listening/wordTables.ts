import type { Content } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { chunkIdsOf, readChunkText } from './chunkText'
import { type SpokenWord, speak } from './speech'
import { englishVoices, otherVoices, versionOf } from './voices'

/** Tables for every voice of a long text would be many times larger than the text. */
const WORDS_FOR_ALL_VOICES = 1500

type WordTables = Record<string, Record<string, Record<string, SpokenWord[]>>>

/** When each word is spoken: by voice, by the version of the voice, by chunk. */
export async function makeWordTables(
  server: ServerContext,
  library: Library,
  content: Content,
): Promise<WordTables> {
  const { settings, isChunkingEnabled } = library.state
  const byChunk: Record<string, SpokenWord[]> = {}
  for (const chunkId of chunkIdsOf(content, isChunkingEnabled)) {
    const text = await readChunkText(server, library, content, chunkId)
    if (text !== undefined) {
      byChunk[chunkId] = speak(text)
    }
  }

  const wordCount = Object.values(byChunk).reduce((sum, words) => sum + words.length, 0)
  const document = library
    .liveDocuments()
    .find(({ parsed_doc_id }) => String(parsed_doc_id) === content.id)
  const language = (document?.language ?? 'en').split('-')[0]!
  const voices = new Set([
    // The voice that every text is read in until its owner has chosen one.
    'af_sky',
    ...Object.values(settings?.tts_v2?.chosenVoiceForLanguage ?? {}),
    ...(otherVoices[language] ?? []),
    ...(wordCount <= WORDS_FOR_ALL_VOICES ? Object.keys(englishVoices) : ['am_michael']),
  ])
  return Object.fromEntries(
    [...voices].map((voice) => [
      voice,
      { [`word_boundaries_${versionOf(voice)}_chunked`]: byChunk },
    ]),
  )
}
