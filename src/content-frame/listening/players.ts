import { portalGate } from '#/content-frame/gate'
import { getOpenDocument } from '#/content-frame/opening/openDocument'
import { getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import type { PlayedFile } from '#/foundations/documents/documentTypes'

/** What plays in a text, as an episode of a podcast does, goes on where it was left. */
export function watchPlayers(lastPlayed: PlayedFile | undefined, signal: AbortSignal): void {
  const content = getSkeletonElementOrThrow('documentTextContent')
  let played = lastPlayed
  const listen = (name: string, listener: (player: HTMLMediaElement) => void) =>
    content.addEventListener(name, ({ target }) => listener(target as HTMLMediaElement), {
      // These events don't bubble.
      capture: true,
      signal,
    })
  listen('loadedmetadata', (player) => {
    if (player.src === played?.url && player.currentTime === 0) {
      player.currentTime = played.seconds
    }
  })
  listen('timeupdate', ({ src, currentTime, ended, played: heard }) => {
    const docId = getOpenDocument()?.docId
    // Books hold their sounds in the address. Who only opens the text has heard nothing yet.
    if (docId && src.startsWith('http') && heard.length > 0) {
      played = { url: src, seconds: ended ? 0 : currentTime }
      portalGate.emit('file-played', { docId, file: played })
    }
  })
}
