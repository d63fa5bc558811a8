/*
 * Answers the calls by which something leaves one library for another reader: a view to be copied,
 * a document for a device, and the public page and PDF of a shared document. The first two need a
 * session, which supplies `c.var.library` and `c.var.account`. The public two look the document up
 * through `findShared` at each request, so they stop answering once the sharing ends. Both also
 * ask `readSharedPdf`, so the page links to a PDF only when that address would deliver it.
 */
import { Hono } from 'hono'
import { html, raw } from 'hono/html'
import { ulid } from 'ulid'
import { linkPlayers } from '../content/embedPlayers'
import { describeHighlight, highlightsOf } from '../export/annotationsOf'
import { placeInText } from '../export/placeInText'
import type { Document } from '../library/documentTypes'
import { isOnTheWeb } from '../library/isOnTheWeb'
import type { Library } from '../library/library'
import { sendMail } from '../mail/sendMail'
import { page } from '../pages/page'
import { showPassage } from '../pages/showPassage'
import { rawFileName } from '../pdfs/rawFile'
import { requireSession } from '../requireSession'
import { kindOfFile } from '../saving/kindOfFile'
import type { RequestEnv, ServerContext } from '../serverContext'
import { findBundle } from './bundles'
import { markPassages } from './markPassages'
import { findShared } from './sharedDocuments'

export function sharingCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/add_bundle/:id', signedIn, (c) => {
    const bundle = findBundle(server, c.req.param('id'))
    if (!bundle) {
      return c.json({ error: 'This bundle is no longer shared.' }, 404)
    }
    // The copy gets a new id, so it can't overwrite a view of the reader's own that has the id of
    // the shared one. Adding the same view twice makes two copies.
    const id = ulid().toLowerCase()
    c.var.library.change((draft) => {
      const views = draft.member('filteredViews') ?? {}
      // The fields after the spread replace those of the shared view, so order and sorting start
      // afresh for the reader.
      views[id] = {
        ...bundle,
        id,
        created: Date.now(),
        order: null,
        sortRules: [{ id: ulid().toLowerCase(), key: 'saved_at', order: 'desc' }],
      }
      // Needed for an account without views, where `views` is a new object that the draft does not
      // know yet.
      draft.putMember('filteredViews', views)
    })
    c.header('x-ombrel-filter-view-id', id)
    // Header values can't hold every character, so the name travels percent-encoded: "Über"
    // becomes "%C3%9Cber".
    c.header('x-ombrel-bundle-public-name', encodeURIComponent(bundle.name))
    return c.json({})
  })

  calls.post('/ombrel/api/send_to_kindle/:id', signedIn, async (c) => {
    const document = c.var.library.document(c.req.param('id'))
    if (!document) {
      return c.json({ error: 'There is no such document.' }, 404)
    }
    const { sentToKindle } = c.var.account
    // A missing or broken body counts as not forced, and only a literal `true` sends a document
    // again.
    const body = await c.req.json<{ force?: unknown }>().catch(() => undefined)
    if (sentToKindle.includes(document.id) && body?.force !== true) {
      return c.json({ status: 'already_sent' })
    }
    sendMail(server, c.var.account.id, {
      subject: `To your Kindle: ${document.title}`,
      text: 'This mail would have carried the document to your device.',
    })
    // The set keeps a forced repeat from listing the id twice.
    server.accounts.change(c.var.account.id, (account) => ({
      sentToKindle: [...new Set([...account.sentToKindle, document.id])],
    }))
    return c.json({ status: 'success' })
  })

  /** Open to everybody who has the address, for as long as the owner shares the document. */
  calls.get('/ombrel/shared/:id', async (c) => {
    const shared = findShared(server, c.req.param('id'))
    if (!shared) {
      return c.notFound()
    }
    const { library, document } = shared
    const content = library.contents.get(String(document.parsed_doc_id))?.value
    // HTML of nothing but white space becomes an empty string, and the page then says that there
    // is no text to show.
    const text = content?.html?.trim()
    const highlights = await placeInText(server, library, highlightsOf(library, document), content)
    // The overrides are spread last, so an author whom the owner corrected replaces the original
    // one.
    const {
      title = '',
      author,
      url = '',
      published_date,
    }: Document = {
      ...document,
      ...document.overrides,
    }
    // The day in UTC, like "1887-02-03", which lets a server that saves this page find the date
    // again.
    const date = published_date ? new Date(published_date).toISOString().slice(0, 10) : undefined
    // The template escapes the values put into it, except for the text, which goes in raw since it
    // is HTML already. Players become links before the passages are marked, so the marks are set
    // in the text as it will be shown.
    return c.html(
      page(
        title,
        html`<h1>${title}</h1><p class="soft">${author}</p>
${isOnTheWeb(url) ? html`<p class="soft"><a href="${url}">${new URL(url).hostname}</a></p>` : ''}
${(await readSharedPdf(server, shared)) ? html`<p><a href="/ombrel/shared/${document.id}/file">Open the PDF</a></p>` : ''}
${
  text
    ? html`<div dir="auto">${raw(markPassages(linkPlayers(text), highlights))}</div>`
    : html`<p>The text of this document can’t be shown here.</p>`
}
${highlights.length > 0 ? html`<h2>Highlights and notes</h2>` : ''}
${highlights.map((highlight) => {
  const { note } = describeHighlight(library, highlight)
  return html`${showPassage(highlight)}${note && html`<p class="lines">${note}</p>`}`
})}`,
        { isWide: true, language: document.language, facts: { author, date } },
      ),
    )
  })

  calls.get('/ombrel/shared/:id/file', async (c) => {
    const shared = findShared(server, c.req.param('id'))
    // Checks the sharing anew, as somebody may have kept this address from the page.
    const bytes = shared && (await readSharedPdf(server, shared))
    return bytes
      ? c.body(new Uint8Array(bytes), 200, { 'content-type': 'application/pdf' })
      : c.notFound()
  })

  return calls
}

/** The text read from it lacks its pictures, and a scan may have none. */
async function readSharedPdf(
  server: ServerContext,
  { library, document }: { library: Library; document: Document },
): Promise<Buffer | undefined> {
  // The file is read from the owner's account, as the visitor may have none.
  const name = rawFileName(String(document.parsed_doc_id))
  const bytes = document.category === 'pdf' && (await server.files.read(library.accountId, name))
  // The category alone does not decide: the bytes must be a PDF too, because they are sent under
  // that type.
  return bytes && kindOfFile(bytes) === 'pdf' ? bytes : undefined
}
