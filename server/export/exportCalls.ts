import { Readable } from 'node:stream'
import { type Context, Hono } from 'hono'
import { takeBrowserSession } from '../accounts/browserSession'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { sendMail } from '../mail/sendMail'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { describeHighlight, highlightsOf, tagNamesOf } from './annotationsOf'
import { filesOf } from './filesOf'
import { renderTemplate, TemplateError } from './renderTemplate'
import { type NamedFile, zipFiles } from './zipFiles'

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
  ]) {
    calls.get(path, signedIn, (c) => {
      const mail = { subject: 'Your export is ready', text, link: server.address + link }
      sendMail(server, c.var.account.id, mail)
      return c.text('The download link is on its way to you.')
    })
    /** The address in the mail; it opens for the account's owner only. */
    calls.get(link, (c) => {
      if (!takeBrowserSession(server, c)) {
        return c.redirect(`/accounts/login?next=${link}`)
      }
      const { library } = c.var
      c.header('content-disposition', `attachment; filename="ombrel-${link.slice(1)}"`)
      if (link === '/export.json') {
        return c.json(recordsOf(library))
      }
      const files = filesOf(server, library)
      const zip = zipFiles(link === '/export.zip' ? withRecords(library, files) : files)
      c.header('content-type', 'application/zip')
      return c.body(Readable.toWeb(Readable.from(zip)) as ReadableStream<Uint8Array>)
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

const recordsOf = (library: Library) => ({
  state: library.state,
  documents: library.liveDocuments(),
  contents: [...library.contents.values()].map(({ value }) => value),
})

async function* withRecords(library: Library, files: AsyncIterable<NamedFile>) {
  yield { name: 'ombrel-export.json', bytes: Buffer.from(JSON.stringify(recordsOf(library))) }
  yield* files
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
