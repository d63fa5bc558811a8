/*
 * Builds a document and a transcript for a video address, without any speech being read. The page
 * is fetched and read for its title, author, summary and picture; where these are lacking, the
 * shortened address or an empty string takes their place. The transcript's lines are fixed and do
 * not depend on the page.
 */
import type { Document } from '../library/documentTypes'
import { renderTranscript } from '../sample-library/markup'
import { decodeText } from './decodeText'
import { fetchFromWeb } from './fetchFromWeb'
import { readArticle } from './readArticle'
import { shorten } from './shorten'

const LINES = [
  'This is a stand-in transcript, written by your own Ombrel server.',
  'It has no service that turns speech into text.',
  'The lines follow the video all the same.',
  'That way you can see how a transcript works.',
]
/**
 * The four lines start at 0, 5, 10 and 15 seconds, which makes a listening time of 20.
 */
const SECONDS_PER_LINE = 5

/** Captions come from an outside service; without one there is a plain text to follow. */
export async function standInForVideo(
  url: string,
): Promise<{ document: Partial<Document>; html: string }> {
  // Without a connection the video still has its address for a title.
  const page = await fetchFromWeb(url).catch(() => undefined)
  // Only a failed fetch is caught above; an error thrown while reading the page still rejects.
  const found = page && (await readArticle(decodeText(page.bytes, page.charset), page.url))
  const language = new URL(url).searchParams.get('qv_yt_language') ?? 'en'
  return {
    document: {
      title: found?.title ?? shorten(url, 350),
      author: found?.author ?? '',
      site_name: 'YouTube',
      summary: found?.summary ?? '',
      image_url: found?.imageUrl ?? '',
      language,
      listening_time_seconds: LINES.length * SECONDS_PER_LINE,
      source_specific_data: {
        video: {
          caption_language_code: language,
          caption_languages: { en: 'English', de: 'German', es: 'Spanish' },
        },
      },
    },
    html: renderTranscript(LINES.map((line, index) => [index * SECONDS_PER_LINE, line])),
  }
}
