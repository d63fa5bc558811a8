import { Hono } from 'hono'
import { paragraphsOf, parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { promptSet } from './promptSet'

/** Heads the templates whose answer is passages of the text, so that no model is asked. */
const PASSAGES_MARKER = '{# nowisp #}'
const PASSAGES = 3
const SHORTEST_PASSAGE = 40

/** The server knows no language model. It answers from the text itself and says so. */
export function assistantCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/default_prompts/2', signedIn, (c) => c.json(promptSet))

  calls.on('POST', ['/ombrel/api/completion', '/ombrel/api/completion/'], signedIn, async (c) => {
    const body = await c.req.json<{ template?: Record<string, unknown> }>().catch(() => undefined)
    const { documentId, prompt, selection } = body?.template ?? {}
    const document = c.var.library.document(String(documentId))
    if (!document || typeof prompt !== 'string') {
      return c.json({ error: 'There is no such document to ask about.' }, 400)
    }
    const sentences = passagesOf(c.var.library, document)
    if (prompt.includes(PASSAGES_MARKER)) {
      return c.json({
        gpt3: '',
        prompt: JSON.stringify(sentences),
        warnings: sentences.length === 0 ? ['This document has no text to highlight.'] : [],
      })
    }
    const about = typeof selection === 'string' && selection ? `“${selection}”` : sentences[0]
    return c.json({
      gpt3: `${about ?? document.title ?? ''} (Your Ombrel server has no language model; it quotes the text instead.)`,
      prompt,
    })
  })

  calls.post('/ombrel/api/create_auto_tags_for_document', signedIn, async (c) => {
    const body = await c.req
      .json<{ document_id?: unknown; tags?: unknown }>()
      .catch(() => undefined)
    const document = c.var.library.document(String(body?.document_id))
    if (!document) {
      return c.json({ error: 'There is no such document to tag.' }, 400)
    }
    const text = `${document.title} ${textOf(c.var.library, document)}`.toLowerCase()
    const known = Array.isArray(body?.tags) ? body.tags.map(String) : []
    const isNamed = (tag: string) => text.includes(tag.toLowerCase())
    return c.json({
      tags: known.filter((tag) => !document.tags?.[tag.toLowerCase()] && isNamed(tag)).slice(0, 3),
    })
  })

  return calls
}

function textOf(library: Library, document: Document): string {
  const html = library.contents.get(String(document.parsed_doc_id))?.value.html ?? ''
  return parseFragment(sanitiseContent(html)).textContent ?? ''
}

/** First sentences of paragraphs, word for word, spread over the text. */
function passagesOf(library: Library, document: Document): string[] {
  const html = library.contents.get(String(document.parsed_doc_id))?.value.html ?? ''
  const sentences = paragraphsOf(parseFragment(sanitiseContent(html)))
    .filter(({ localName }) => localName === 'p')
    .map((paragraph) => (paragraph.textContent ?? '').match(/\S.*?[.!?](?=\s|$)/s)?.[0] ?? '')
    .filter((sentence) => sentence.length >= SHORTEST_PASSAGE)
  const step = Math.max(1, Math.floor(sentences.length / PASSAGES))
  return sentences.filter((_, index) => index % step === 0).slice(0, PASSAGES)
}
