import type { Category, DocumentLocation } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'
import { palettes } from '../pictures/palettes'
import { scenes } from '../pictures/scenes'
import { writeLongText } from './longText'
import { renderMarkup } from './markup'
import { SampleShelf } from './sampleShelf'

const categories: Category[] = ['article', 'article', 'article', 'rss', 'article', 'email', 'tweet']
const locations: DocumentLocation[] = ['new', 'later', 'archive', 'archive', 'archive']
const tags = ['history', 'nature', 'software', 'cooking', 'travel', 'work', 'quotes']
const pictures = Object.keys(scenes).flatMap((scene) =>
  Object.keys(palettes).map((palette) => `${scene}-${palette}-1`),
)

/** As many documents as wanted, the same ones each time: to see how a large library behaves. */
export function generateLibrary(draft: LibraryDraft, address: string, count: number): void {
  const shelf = new SampleShelf(draft, address)
  // A few texts serve for all: they differ in their first line.
  const texts = Array.from({ length: 50 }, (_, seed) => renderMarkup(writeLongText(1, 150, seed)))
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
        summary: 'One of many letters.',
        word_count: 160,
        image_url: shelf.picture(pictures[index % pictures.length]!),
      },
      `<p>This is letter number ${number}.</p>\n${texts[index % texts.length]}`,
      {
        location: category === 'rss' ? 'feed' : locations[index % locations.length]!,
        savedDaysAgo: index / 20,
        tags: index % 3 === 0 ? [tags[index % tags.length]!] : [],
        isOpened: index % 4 === 0,
      },
    )
  }
}
