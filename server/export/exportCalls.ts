import { type Context, Hono } from 'hono'
import { takeBrowserSession } from '../accounts/browserSession'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { sendMail } from '../mail/sendMail'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { describeHighlight, highlightsOf, tagNamesOf } from './annotationsOf'
import { renderTemplate, TemplateError } from './renderTemplate'

const BLANK_DOCUMENT: Document = { id: '', category: 'article', saved_at: 0 }

export function exportCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.on(
    'GET',
    [
      '/ombrel/api/export_full_data/',
      '/ombrel/api/export_everything/',
      '/ombrel/api/export_uploaded_files/',
    ],
    signedIn,
    (c) => {
      sendMail(server, c.var.account.id, {
        subject: 'Your export is ready',
        text: 'Everything that your library holds, as one file:',
        link: `${server.address}/export.json`,
      })
      return c.text('The download link is on its way to you.')
    },
  )

  /** The address in the mail; it opens for the account's owner only. */
  calls.get('/export.json', (c) => {
    if (!takeBrowserSession(server, c)) {
      return c.redirect('/accounts/login?next=/export.json')
    }
    const { library } = c.var
    c.header('content-disposition', 'attachment; filename="ombrel-export.json"')
    return c.json({
      state: library.state,
      documents: library.liveDocuments(),
      contents: [...library.contents.values()].map(({ value }) => value),
    })
  })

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
    return await answer()
  } catch (error) {
    if (error instanceof TemplateError) {
      return c.json({ valid: false, error: error.message }, 400)
    }
    throw error
  }
}

function exportValues(library: Library, document: Document): Record<string, unknown> {
  const overridden = { ...document, ...document.overrides }
  return {
    title: overridden.title ?? '',
    author: overridden.author ?? '',
    category: overridden.category,
    url: overridden.url ?? '',
    document_note: document.notes ?? '',
    tags: tagNamesOf(document),
    highlights: highlightsOf(library, document).map((it) => describeHighlight(library, it)),
  }
}
