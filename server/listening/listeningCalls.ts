/*
 * Answers players with the sound of a document or chapter, and tells apps at which second a
 * paragraph starts. Both calls go through `planOf`, which finds the text, notes what is heard and
 * plans it, so their times agree.
 */
import type { Context } from 'hono'
import { Hono } from 'hono'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { answerWithSound, speakAhead } from './answerWithSound'
import { readChunkText, WHOLE_DOCUMENT } from './chunkText'
import type { SpeechPlan } from './planSpeech'
import { getSpeechPlan } from './speechPlans'
import { DEFAULT_VOICE } from './voices'
import { noteHeard } from './wordTables'

/** Apps tell apart what went wrong by these texts. */
const NOT_FOUND = 'The requested URL was not found on this server.'

/** Players fail on an empty stream, so a chapter of pictures is a second of silence. */
const WORDLESS = [{ frames: 28 }]

export function listeningCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/documents/:id/:stream{tts_stream_v[23]\\.mp3}', signedIn, async (c) => {
    const plan = await planOf(server, c)
    return plan
      ? await answerWithSound(c, plan.lines.length > 0 ? plan.lines : WORDLESS, voiceOf(c))
      : c.text(NOT_FOUND, 404)
  })

  calls.get('/ombrel/api/documents/:id/tts_stream_v3_element_to_timestamp', signedIn, async (c) => {
    const plan = await planOf(server, c)
    if (!plan) {
      return c.text(NOT_FOUND, 404)
    }
    // A missing or unknown `elementIndex` finds no start and gives 0, the beginning.
    const start = plan.paragraphStarts[Number(c.req.query('elementIndex'))] ?? 0
    // A voice that fails is told by the stream.
    speakAhead(plan.lines, voiceOf(c), start).catch(() => {})
    // Doesn't wait for the lines being spoken ahead.
    return c.json({ start_timestamp: start })
  })

  return calls
}

const voiceOf = (c: Context) => c.req.query('voice') ?? DEFAULT_VOICE

async function planOf(
  server: ServerContext,
  c: Context<RequestEnv>,
): Promise<SpeechPlan | undefined> {
  const { library } = c.var
  const document = library.document(c.req.param('id') ?? '')
  const content = library.contents.get(String(document?.parsed_doc_id))?.value
  const chunkId = c.req.query('chunkId') ?? WHOLE_DOCUMENT
  const text = content && (await readChunkText(server, library, content, chunkId))
  // Only `undefined` means that there is no such chunk. An empty text is still planned, has no
  // lines and becomes 28 frames of silence, 1.008 seconds.
  if (!content || text === undefined) {
    return undefined
  }
  // Noted only once the chunk is found, so a refused request leaves no trace.
  noteHeard(content, chunkId, voiceOf(c))
  return await getSpeechPlan(text)
}
