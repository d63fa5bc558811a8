import { uniqBy } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import type { AttachedFile } from './describeFeed'

const SOUNDS = 'video[data-qv-sound]'
const FILMS = 'embed, video:not([data-qv-sound])'

const fileName = (url: string): string => url.replace(/[?#].*/, '').replace(/^.*\//, '')

/** Sounds, films and documents that come beside a text without them. One may come in several formats. */
export function listMissingFiles(html: string, files: AttachedFile[]): AttachedFile[] {
  if (files.length === 0) {
    return []
  }
  const content = parseFragment(html)
  const isShown = ({ url, kind }: AttachedFile) =>
    kind === 'document'
      ? html.includes(url.replace(/^https?:|[?#].*/g, ''))
      : content.querySelector(kind === 'audio' ? SOUNDS : FILMS) !== null
  return uniqBy(
    files.filter((file) => file.url && !isShown(file)),
    ({ url, kind }) => `${kind} ${fileName(url).replace(/\.\w+$/, '')}`,
  )
}

/** Apps play a sound only as a video. */
export function writeFile({ url, kind }: AttachedFile): string {
  const address = escapeHtml(url)
  return kind === 'document'
    ? `<p><a href="${address}">${escapeHtml(fileName(url) || url)}</a></p>`
    : `<video${kind === 'audio' ? ' data-qv-sound="true"' : ''} controls src="${address}"></video>`
}
