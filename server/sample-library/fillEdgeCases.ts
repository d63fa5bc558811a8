/*
 * Fills one account with documents that each try a single difficulty: failed or shared content,
 * active markup, odd tags, extreme lengths and missing fields. A local helper shelves an ordinary
 * article, and the cases override its fields or change its stored content afterwards. Everything
 * happens in one change, which ends with settings that differ from the usual ones.
 */
import { REPARSE_MARKER_URL } from '../jobs/reparse'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { renderMarkup } from './markup'
import { SampleShelf } from './sampleShelf'

const shortText = renderMarkup(`
This document is here to try one thing; its title says which.

> The rest of it is an ordinary text, with a quote and a second paragraph.

Nothing else is special about it.
`)

/** Documents that pages, lists and stores may stumble over. No account of a person looks like this. */
export function fillEdgeCases(server: ServerContext, library: Library): void {
  library.change((draft) => {
    const shelf = new SampleShelf(draft, server.address)
    // The fields are spread last, so a case can replace any default, even with null. The age grows
    // with the draft: with 20 documents in it, the next one is 3 days old.
    const add = (title: string, html = shortText, fields = {}) =>
      shelf.add(
        'article',
        {
          title,
          author: 'Edge Case',
          url: `https://edge.example/${encodeURIComponent(title).slice(0, 900)}`,
          site_name: 'Edge Cases',
          image_url: shelf.picture('shapes-plum-4'),
          ...fields,
        },
        html,
        { location: 'later', savedDaysAgo: 1 + draft.documents.size / 10 },
      )
    // The shelf stores content first; this puts an empty one with the wanted status under the same
    // id.
    const setStatus = (title: string, status: 'fail' | 'task_not_started') => {
      const document = add(title)
      draft.putContent({ id: String(document.parsed_doc_id), status, html: '' })
    }

    setStatus('Its content could not be read', 'fail')
    setStatus('Its content is never ready', 'task_not_started')

    // Relies on the shelf having stored the content under the document's number as a string. The
    // copy keeps the text and only gains the mark.
    const behindPaywall = add('Only its first paragraph came through')
    const paywalled = draft.contents.get(String(behindPaywall.parsed_doc_id))!
    draft.putContent({ ...paywalled, truncated_paywall_article: true })

    add(
      'It asks to be parsed again',
      `${shortText}<p><a href="${REPARSE_MARKER_URL}">Parse this document again</a></p>`,
    )

    const first = add('Two documents, one content: the first')
    add('Two documents, one content: the second', shortText, { parsed_doc_id: first.parsed_doc_id })

    // Each element tries another way to run code. Most of them would change the page's title,
    // which makes it visible if one gets through.
    add(
      'It tries to run scripts',
      `<p>Nothing on this page may run.</p>
<svg viewBox="0 0 40 40" onload="document.title='hacked'"><path d="M4 4 H36 V36 H4 Z" onclick="alert(1)"/></svg>
<img src="/pictures/none.png" onerror="document.title='hacked'">
<p><a href="javascript:document.title='hacked'">A link that is a script</a></p>
<script>document.title = 'hacked'</script>
<iframe src="javascript:parent.document.title='hacked'"></iframe>`,
    )
    shelf.add(
      'epub',
      {
        title: 'A book with an embedded page',
        author: 'Edge Case',
        url: 'https://edge.example/book.epub',
        source_specific_data: { epub: { is_chunked: false, toc: [] } },
      },
      `<h2>One</h2><embed src="data:text/html,<script>parent.document.title='hacked'</script>"><p>Text after it.</p>`,
      { location: 'shortlist', savedDaysAgo: 2 },
    )
    add('<b>Title</b> with "quotes" & <script>alert(1)</script>', shortText, {
      author: 'O"Neill <admin@edge.example>',
      site_name: '<i>Edge</i>',
    })

    const tagged = add('Tags with strange names')
    const created = tagged.saved_at
    // `constructor` is also a property that plain objects inherit, so a lookup that does not check
    // for own keys finds a function. Keys are lower case, while names keep their capitals.
    tagged.tags = Object.fromEntries(
      ['this/that', 'a~b', 'ein "Zitat"', '日本語', 'constructor'].map((name) => [
        name.toLowerCase(),
        { name, created, type: 'manual' as const },
      ]),
    )

    // The address has 21 characters before the repeated letter, so it comes to exactly 1000.
    add('W'.repeat(350), shortText, {
      author: 'A'.repeat(250),
      site_name: 'S'.repeat(350),
      summary: 'Long summary. '.repeat(142).trim(),
      url: `https://edge.example/${'u'.repeat(979)}`,
    })
    // Before 1970, so the time is a negative number.
    add('Published in 1926', shortText, { published_date: Date.parse('1926-05-02') })
    // The text has to be an empty string: undefined would bring back the default text.
    add('Without picture, author, site or text', '', {
      author: null,
      site_name: null,
      image_url: null,
      published_date: null,
      word_count: 0,
    })

    draft.putMember('settings', {
      defaultPage: 'library',
      documentLocations: ['feed', 'later', 'shortlist', 'archive'],
      isWhisperkindEnabled: true,
    })
    draft.putMember('filteredViews', {
      shortlist: { id: 'shortlist', name: 'Shortlist', query: 'in:shortlist', order: null },
    })
    draft.putMember('rssFoldersAndItems', [])
    draft.putMember('isChunkingEnabled', true)
    draft.putMember('onboardedAt', Date.now())
  })
}
