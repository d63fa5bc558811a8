import type { Category, DocumentLocation } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'
import { palettes } from '../pictures/palettes'
import { scenes } from '../pictures/scenes'
import { writeLongText } from './longText'
import { renderMarkup } from './markup'
import { SampleShelf } from './sampleShelf'

const categories: Category[] = ['article', 'article', 'article', 'rss', 'article', 'email', 'tweet']
const locations: DocumentLocation[] = ['new', 'later', 'archive']
const tags = ['history', 'nature', 'software', 'cooking', 'travel', 'work', 'quotes']
const pictures = Object.keys(scenes).flatMap((scene) =>
  Object.keys(palettes).map((palette) => `${scene}-${palette}-1`),
)

const DOCUMENTS_PER_TEXT = 10
const WORDS_PER_TEXT = 600

/**
 * As many documents as wanted, the same ones each time: to see how a large library behaves. Every
 * tenth has its text.
 */
export function generateLibrary(draft: LibraryDraft, address: string, count: number): void {
  const shelf = new SampleShelf(draft, address)
  // A few texts serve for all: they differ in their first line.
  const texts = Array.from({ length: 49 }, (_, seed) => writeLongText(1, WORDS_PER_TEXT, seed))
  const pages = texts.map((text) => renderMarkup(text))
  // With these a document is about 1.7 kB on a device.
  const summaries = texts.map((text) => text.split('\n\n').slice(1).join(' ').slice(0, 360))
  for (let index = 0; index < count; index += 1) {
    const category = categories[index % categories.length]!
    const number = index + 1
    shelf.add(
      category,
      {
        title: `Letter ${number} from the river`,
        author: `Correspondent ${index % 97}`,
        url: `https://generated.example/letters/${number}`,
        site_name: 'Generated Letters',
        summary: summaries[index % summaries.length]!,
        word_count: WORDS_PER_TEXT,
        image_url: shelf.picture(pictures[index % pictures.length]!),
      },
      index % DOCUMENTS_PER_TEXT === 0
        ? `<p>This is letter number ${number}.</p>\n${pages[index % pages.length]}`
        : undefined,
      {
        location: category === 'rss' ? 'feed' : locations[index % locations.length]!,
        savedDaysAgo: index / 20,
        tags: index % 5 === 0 ? [tags[index % tags.length]!] : [],
        isOpened: index % 4 === 0,
      },
    )
  }
}
