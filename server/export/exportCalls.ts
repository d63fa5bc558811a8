/*
 * Serves exports over HTTP, in two ways. A whole library is ordered by one call, which mails a
 * link, and fetched later at that link as a stream; the order id in the query ties the two
 * together. A single document is instead rendered at once with a template from the request body,
 * and the validation call renders the same way but throws the text away. Both template calls share
 * their values and their handling of template mistakes.
 */
import { Readable } from 'node:stream'
import { type Context, Hono } from 'hono'
import { html } from 'hono/html'
import { takeBrowserSession } from '../accounts/browserSession'
import type { Document } from '../library/documentTypes'
import { isOnTheWeb } from '../library/isOnTheWeb'
import type { Library } from '../library/library'
import { sendMail } from '../mail/sendMail'
import { page } from '../pages/page'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { describeHighlight, highlightsOf, tagNamesOf } from './annotationsOf'
import type { ExportPath } from './makeExport'
import { orderExport, readExport } from './orderedExports'
import { renderTemplate, TemplateError } from './renderTemplate'

/**
 * Has no children, so a template that is only being checked sees an empty list of highlights, and
 * the body of a loop over them isn't run.
 */
const BLANK_DOCUMENT: Document = { id: '', category: 'article', saved_at: 0 }

export function exportCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  for (const { path, text, link } of [
    {
      path: '/ombrel/api/export_full_data/',
      text: 'Everything that your library holds, with the files that you uploaded:',
      link: '/export.zip',
    },
    {
      path: '/ombrel/api/export_everything/',
      text: 'Everything that your library holds, but for the files that you uploaded:',
      link: '/export.json',
    },
    {
      path: '/ombrel/api/export_uploaded_files/',
      text: 'The files that you uploaded:',
      link: '/export-files.zip',
    },
  ] satisfies { path: string; text: string; link: ExportPath }[]) {
    calls.get(path, signedIn, async (c) => {
      // Awaited before the mail is sent, as the link needs the id of the order.
      const order = await orderExport(server, c.var.library, link)
      sendMail(server, c.var.account.id, {
        subject: 'Your export is ready',
        text: `${text} The link is good for a week.`,
        link: `${server.address}${link}?order=${order}`,
        isKept: true,
      })
      return c.text('The download link is on its way to you.')
    })
    /** The address in the mail. */
    calls.get(link, (c) => {
      // A missing order is treated like an unknown one.
      const order = c.req.query('order') ?? ''
      const isSignedIn = takeBrowserSession(server, c)
      // Not behind the session check of the other calls: the order is looked up even for a visitor
      // who isn't signed in, with no account id. That keeps a link usable after its account was
      // deleted.
      const bytes = readExport(server, isSignedIn ? c.var.account.id : undefined, order)
      if (!bytes && !isSignedIn) {
        // Encoded, so that the "?" and "=" of the link stay within "next".
        const next = encodeURIComponent(`${link}?order=${order}`)
        return c.redirect(`/accounts/login?next=${next}`)
      }
      if (!bytes) {
        const text = html`<h1>This link has ended</h1><p>The app can order a new export.</p>`
        return c.html(page('This link has ended', text), 410)
      }
      c.header('content-disposition', `attachment; filename="ombrel-${link.slice(1)}"`)
      // "/export.zip" gives "application/zip", and "/export.json" gives "application/json".
      c.header('content-type', `application/${link.split('.')[1]}`)
      return c.body(Readable.toWeb(bytes) as ReadableStream<Uint8Array>)
    })
  }

  /** The body is the template itself. */
  calls.post('/ombrel/api/export_document/:id', signedIn, async (c) => {
    const document = c.var.library.document(c.req.param('id'))
    if (!document) {
      return c.json({ error: 'There is no such document.' }, 404)
    }
    const template = await c.req.text()
    return answerToTemplate(c, async () =>
      c.text(await renderTemplate(template, exportValues(c.var.library, document))),
    )
  })

  calls.post('/ombrel/api/export_template_validation/', signedIn, async (c) => {
    const template = await c.req.text()
    return answerToTemplate(c, async () => {
      await renderTemplate(template, exportValues(c.var.library, BLANK_DOCUMENT))
      return c.json({ valid: true })
    })
  })

  return calls
}

async function answerToTemplate(c: Context, answer: () => Promise<Response>): Promise<Response> {
  try {
    // Without "await" here, a rejected answer would leave the function before the catch could see
    // it.
    return await answer()
  } catch (error) {
    if (error instanceof TemplateError) {
      return c.json({ valid: false, error: error.message }, 400)
    }
    // Only mistakes in a template are answered with 400; other errors go on to the caller.
    throw error
  }
}

function exportValues(library: Library, document: Document): Record<string, unknown> {
  // What a person changed wins over what was saved. The note and the tags are read from the
  // document itself.
  const overridden = { ...document, ...document.overrides }
  return {
    title: overridden.title ?? '',
    author: overridden.author ?? '',
    category: overridden.category,
    url: isOnTheWeb(overridden.url ?? '') ? overridden.url : '',
    document_note: document.notes ?? '',
    tags: tagNamesOf(document),
    highlights: highlightsOf(library, document).map((it) => describeHighlight(library, it)),
  }
}
