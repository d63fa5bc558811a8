import { ulid } from 'ulid'
import { renderMarkup } from './markup'
import type { SampleShelf } from './sampleShelf'
import { helpDocuments } from './texts/helpDocuments'

/** Every library has them; apps find them by their addresses. */
export function addHelpDocuments(shelf: SampleShelf, address: string): void {
  helpDocuments.forEach(({ id, title, summary, picture, text }, index) => {
    shelf.add(
      'article',
      {
        // Its public address is made of it.
        id: ulid().toLowerCase(),
        title,
        author: 'The Ombrel Team',
        url: `${address}/p/${id}/`,
        site_name: 'Ombrel',
        summary,
        image_url: shelf.picture(picture),
        published_date: Date.parse('2025-01-07'),
      },
      renderMarkup(text),
      { location: 'new', savedDaysAgo: 8 + index },
    )
  })
}
