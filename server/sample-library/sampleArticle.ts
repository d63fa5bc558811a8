import type { PictureName } from '../pictures/paintPicture'

/** A text of the sample library, before it becomes a document. */
export interface SampleArticle {
  title: string
  author: string
  /** Its name in `sites`. */
  site: SiteName
  /** The last part of its address. */
  slug: string
  /** "2024-03-11" */
  published: string
  picture: PictureName
  summary: string
  language?: string
  /** In the markup of `renderMarkup`. */
  text: string
}

export const sites = {
  slowAtlas: { name: 'The Slow Atlas', host: 'slowatlas.example', icon: 'contours-moss-8' },
  harbour: { name: 'The Harbour Review', host: 'harbourreview.example', icon: 'sea-dusk-4' },
  kitchen: { name: 'Kitchen Physics', host: 'kitchenphysics.example', icon: 'shapes-ember-5' },
  plainText: { name: 'Plain Text', host: 'plaintext.example', icon: 'shapes-ink-3' },
  smallHours: { name: 'Small Hours', host: 'smallhours.example', icon: 'planet-night-2' },
  gleisdreieck: { name: 'Gleisdreieck', host: 'gleisdreieck.example', icon: 'city-dusk-7' },
  esquina: { name: 'Revista Esquina', host: 'esquina.example', icon: 'shapes-clay-9' },
  maqha: { name: 'دفتر المقهى', host: 'maqha.example', icon: 'shapes-dusk-4' },
} as const satisfies Record<string, { name: string; host: string; icon: PictureName }>

export type SiteName = keyof typeof sites
