import type { Context } from 'hono'
import { Hono } from 'hono'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { readChunkText, WHOLE_DOCUMENT } from './chunkText'
import { makeSilentMp3, type SpokenWord, speak, speechLength } from './speech'

/** Apps tell apart what went wrong by these texts. */
const NOT_FOUND = 'The requested URL was not found on this server.'

export function listeningCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/documents/:id/:stream{tts_stream_v[23]\\.mp3}', signedIn, async (c) => {
    const words = await wordsOf(server, c)
    return words ? answerWithRange(c, makeSilentMp3(speechLength(words))) : c.text(NOT_FOUND, 404)
  })

  calls.get('/ombrel/api/documents/:id/tts_stream_v3_element_to_timestamp', signedIn, async (c) => {
    const words = await wordsOf(server, c)
    const paragraph = Number(c.req.query('elementIndex'))
    const first = words?.find(([, , , , paraIndex]) => paraIndex === paragraph)
    return words ? c.json({ start_timestamp: first?.[0] ?? 0 }) : c.text(NOT_FOUND, 404)
  })

  return calls
}

async function wordsOf(
  server: ServerContext,
  c: Context<RequestEnv>,
): Promise<SpokenWord[] | undefined> {
  const { library } = c.var
  const document = library.document(c.req.param('id') ?? '')
  const content = library.contents.get(String(document?.parsed_doc_id))?.value
  const text =
    content &&
    (await readChunkText(server, library, content, c.req.query('chunkId') ?? WHOLE_DOCUMENT))
  return text === undefined ? undefined : speak(text)
}

function answerWithRange(c: Context, audio: Buffer): Response {
  const headers = { 'content-type': 'audio/mpeg', 'accept-ranges': 'bytes' }
  const [, from, to] = c.req.header('range')?.match(/^bytes=(\d+)-(\d*)$/) ?? []
  if (from === undefined) {
    return c.body(new Uint8Array(audio), 200, {
      ...headers,
      'content-length': String(audio.length),
    })
  }
  const start = Number(from)
  const end = to ? Math.min(Number(to), audio.length - 1) : audio.length - 1
  if (start > end) {
    return c.body(null, 416, { ...headers, 'content-range': `bytes */${audio.length}` })
  }
  return c.body(new Uint8Array(audio.subarray(start, end + 1)), 206, {
    ...headers,
    'content-range': `bytes ${start}-${end}/${audio.length}`,
    'content-length': String(end - start + 1),
  })
}
