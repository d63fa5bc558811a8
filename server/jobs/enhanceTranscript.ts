/*
 * Joins the timed lines of a video's transcript into paragraphs and stores them in a script
 * element at the end of the same HTML, so the original lines stay. The document is then marked as
 * done. An error thrown here reaches the job runner, which sets the job to failure.
 */
import { parseFragment } from '../content/contentDom'
import type { Library } from '../library/library'
import { escapeHtml } from '../pages/escapeHtml'
import { touchContent } from '../saving/parseDocument'

const LINES_PER_PARAGRAPH = 4

/** Puts a transcript that reads like a text beside the one that follows the video line by line. */
export function enhanceTranscript(library: Library, documentId: string): void {
  const contentId = String(library.anyDocument(documentId)?.parsed_doc_id)
  const content = library.contents.get(contentId)?.value
  if (!content) {
    throw new Error('The video has no transcript.')
  }
  const lines = [...parseFragment(content.html).querySelectorAll('span[data-qv-start]')]
  const paragraphs: string[] = []
  // The last paragraph takes what remains: ten lines give paragraphs of 4, 4 and 2.
  for (let index = 0; index < lines.length; index += LINES_PER_PARAGRAPH) {
    const spans = lines
      .slice(index, index + LINES_PER_PARAGRAPH)
      .map(
        (line) =>
          `<span data-qv-start="${escapeHtml(line.getAttribute('data-qv-start') ?? '')}">${escapeHtml(line.textContent ?? '')}</span>`,
      )
    paragraphs.push(`<p>${spans.join(' ')}</p>`)
  }
  library.change((draft) => {
    // Takes out the result of an earlier run, which would otherwise stay beside the new one.
    const plain = content.html.replace(
      /<script class="qv-enhanced-youtube-transcript">.*?<\/script>/s,
      '',
    )
    draft.putContent({
      ...content,
      html: `${plain}<script class="qv-enhanced-youtube-transcript">${paragraphs.join('')}</script>`,
    })
    const document = draft.document(documentId)!
    touchContent(document)
    document.source_specific_data!.video = {
      ...document.source_specific_data!.video,
      enhanced_youtube_transcript_status: 'done',
    }
  })
}
