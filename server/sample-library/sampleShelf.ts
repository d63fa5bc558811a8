/*
 * Fills a library draft with documents, their contents, highlights and notes. Ids are hashes of a
 * name, so the same input gives the same ids each time, while dates count back from the moment the
 * shelf is made. A document has to be added before its passages can be marked, because `highlight`
 * looks for them in the stored content. Adding a highlight also changes the parent document and
 * stores it again.
 */
import { createHash } from 'node:crypto'
import { parseFragment } from '../content/contentDom'
import { locateText } from '../content/locateText'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Category, Document, DocumentLocation } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'
import { makeTags, newDocument } from '../library/newDocument'
import { countWords } from '../saving/countWords'
import { renderMarkup } from './markup'
import { type SampleArticle, sites } from './sampleArticle'

const DAY = 86_400_000

/** How far a document of the sample library has come in its owner's hands. */
export interface Placement {
  location: DocumentLocation
  /**
   * May be a fraction: 0.5 is twelve hours.
   */
  savedDaysAgo: number
  tags?: string[]
  /** 0 to 1. */
  read?: number
  /**
   * Left out, it follows from `read`: a document with any value there, even 0, counts as opened.
   */
  isOpened?: boolean
}

/** Puts documents into a library, with everything that belongs to them. */
export class SampleShelf {
  /**
   * Taken once, so that the distances between the documents' dates are exact.
   */
  private readonly now = Date.now()

  constructor(
    private readonly draft: LibraryDraft,
    /** Of the server, for pictures and links. */
    private readonly address: string,
  ) {}

  addArticle(
    article: SampleArticle,
    placement: Placement,
    extra: Partial<Document> = {},
  ): Document {
    // `extra` is spread after the article's own fields and so replaces them. Another `url` there
    // also changes the id, which `add` derives from it.
    const site = sites[article.site]
    return this.add(
      'article',
      {
        title: article.title,
        author: article.author,
        url: `https://${site.host}/${article.slug}`,
        site_name: site.name,
        summary: article.summary,
        image_url: this.picture(article.picture),
        favicon_url: this.picture(site.icon),
        published_date: Date.parse(article.published),
        language: article.language ?? 'en',
        ...extra,
      },
      renderMarkup(article.text),
      placement,
    )
  }

  /** @param html Links and pictures that begin with "/" become the server's own. None: no text. */
  add(
    category: Category,
    fields: Partial<Document>,
    html: string | undefined,
    { location, savedDaysAgo, tags = [], read, isOpened = read !== undefined }: Placement,
  ): Document {
    const savedAt = this.now - Math.round(savedDaysAgo * DAY)
    // The address, or else the title, yields both the document's id and its content's. Two
    // documents with the same name would therefore get the same ids.
    const name = fields.url ?? fields.title ?? ''
    // Without HTML, the document still points to a content id, but no content is stored under it.
    // Otherwise the content has to be stored now, because `positions` reads it back below.
    const contentId = html === undefined ? contentIdOf(name) : this.addContent(name, html)
    // `fields` comes last and wins over everything worked out here, such as the dates or the tags.
    // An opened document was first opened an hour after it was saved and last opened half a day
    // after.
    const document = newDocument({
      id: idOf(name),
      category,
      triage_status: location,
      saved_at: savedAt,
      language: 'en',
      word_count: fields.word_count ?? countWords(textOf(html ?? '')),
      parsed_doc_id: Number(contentId),
      tags: makeTags(tags, { created: savedAt }),
      ...(isOpened && { firstOpenedAt: savedAt + 3_600_000, lastOpenedAt: savedAt + DAY / 2 }),
      ...(read !== undefined && this.positions(contentId, read)),
      ...fields,
    })
    this.draft.putDocument(document)
    return document
  }

  addContent(name: string, html: string): string {
    const id = contentIdOf(name)
    // Only values that begin with "/" get the server's address in front; a full address or a "#"
    // link stays as it is.
    this.draft.putContent({
      id,
      status: 'success',
      html: html.replace(/\b(src|href)="\//g, `$1="${this.address}/`),
    })
    return id
  }

  /** Marks a passage that stands in the document, word for word. */
  highlight(
    parent: Document,
    passage: string,
    details: { note?: string; tags?: string[]; html?: string; markdown?: string } = {},
  ): void {
    const content = this.draft.contents.get(String(parent.parsed_doc_id))
    // The search runs over the stored HTML, after its links were changed. Throwing on a miss, for
    // want of the content or of the passage, makes a misquoted text show up at once.
    const place = content && locateText(content.html, passage)
    if (!place) {
      throw new Error(`"${parent.title}" does not hold the passage "${passage}"`)
    }
    this.addHighlight(parent, passage, place, details)
  }

  /** Marks whole paragraphs, given as they were written. */
  highlightBlocks(parent: Document, markdown: string): void {
    const html = renderMarkup(markdown)
    // The passage is the rendered text without its tags, keeping the line break that
    // `renderMarkup` puts between blocks. The HTML and the markup go along and replace the plain
    // versions in `addHighlight`.
    this.highlight(parent, html.replace(/<[^>]+>/g, ''), { html, markdown })
  }

  addHighlight(
    parent: Document,
    passage: string,
    place: { location: string; offset: number },
    {
      note,
      tags = [],
      ...extra
    }: { note?: string; tags?: string[] } & Partial<Omit<Document, 'tags'>>,
  ): void {
    // Two hours after the parent, plus a second for each step of the offset: offset 90 adds a
    // minute and a half. A greater offset thus gives a later date.
    const savedAt = parent.saved_at + 7_200_000 + place.offset * 1000
    // Made from the parent and the location, so marking the same place twice gives the same id.
    const id = idOf(`${parent.id} ${place.location}`)
    const noteId = idOf(`${id} note`)
    // The passed document itself is changed, so a second highlight on the same object keeps the
    // first among the children.
    parent.children = [...(parent.children ?? []), id]
    this.draft.putDocument(parent)
    this.draft.putDocument({
      id,
      category: 'highlight',
      parent: parent.id,
      content: passage,
      html: `<p>${passage}</p>`,
      markdown: passage,
      ...place,
      saved_at: savedAt,
      saved_at_history: [savedAt],
      source: 'ombrel-web-app',
      source_specific_data: {},
      tags: makeTags(tags, { created: savedAt }),
      children: note ? [noteId] : [],
      ...extra,
    })
    // An empty note counts as none, both here and in the `children` above, so no id there lacks
    // its document.
    if (note) {
      this.draft.putDocument({
        id: noteId,
        category: 'note',
        parent: id,
        content: note,
        saved_at: savedAt + 20_000,
        saved_at_history: [savedAt + 20_000],
        source: 'ombrel-web-app',
      })
    }
  }

  picture(name: string): string {
    return this.link(`/pictures/${name}.png`)
  }

  link(path: string): string {
    return this.address + path
  }

  /** At the top-level element that so much of the text lies before. */
  private positions(contentId: string, read: number): Partial<Document> {
    // Line breaks between blocks are nodes too and count in the index, though only an element can
    // be chosen.
    const nodes = [...parseFragment(this.draft.contents.get(contentId)!.html).childNodes]
    const total = nodes.reduce((sum, node) => sum + (node.textContent?.length ?? 0), 0)
    let before = 0
    // Adds up text lengths until the share is reached. For 100, a line break, 300, a line break
    // and 600 with `read` 0.35, the goal is 350.7 of 1002; the sums 100, 101 and 401 give index 2.
    // If nothing fits, the -1 becomes 0 below.
    const index = nodes.findIndex((node) => {
      before += node.textContent?.length ?? 0
      return before >= total * read && node.nodeType === node.ELEMENT_NODE
    })
    const position = {
      scrollDepth: read,
      serializedPosition: `${Math.max(index, 0)}:0`,
      mobileSerializedPositionElementVerticalOffset: 100,
    }
    // What was read to its end opens at its beginning again.
    return {
      readingPosition: position,
      ...(read < 1 && { currentScrollPosition: { ...position } }),
    }
  }
}

function textOf(html: string): string {
  return parseFragment(sanitiseContent(html)).textContent ?? ''
}

/** Decimal digits, as for all contents, and the same in every sample library. */
export function contentIdOf(name: string): string {
  // The first four bytes of the hash give a number from 1,000,000,000 to 5,294,967,295: always ten
  // digits, and small enough for `Number` to hold exactly.
  return String(1_000_000_000 + createHash('sha256').update(name).digest().readUInt32BE())
}

/** Looks like the apps' own ids, and is the same in every sample library. */
export function idOf(name: string): string {
  const digits = '0123456789abcdefghjkmnpqrstvwxyz'
  const hash = createHash('sha256').update(name).digest()
  // "01" and 24 characters make 26. The alphabet has 32 signs and 256 is a multiple of 32, so the
  // remainder favours none of them.
  return `01${[...hash.subarray(0, 24)].map((byte) => digits[byte % 32]).join('')}`
}
