import { portalGate } from '#/content-frame/gate'
import { getOpenDocument } from '#/content-frame/opening/openDocument'
import { getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import type { PlayedFile } from '#/foundations/documents/documentTypes'

let lastPlayed: PlayedFile | undefined

const getContent = () => getSkeletonElementOrThrow('documentTextContent')

function goOn(player: HTMLMediaElement): void {
  if (lastPlayed?.url === player.currentSrc) {
    player.currentTime = lastPlayed.seconds
  }
}

/** What plays in a text, as an episode of a podcast does, goes on where it was left, here or on another device. */
export function setPlayedFile(file: PlayedFile): void {
  lastPlayed = file
  const players = getContent().querySelectorAll<HTMLMediaElement>('audio, video')
  // Whoever listens here already is not to be led away.
  ;[...players].filter((it) => it.paused).forEach(goOn)
}

export function watchPlayers(signal: AbortSignal): void {
  const listen = (name: string, listener: (player: HTMLMediaElement) => void) =>
    getContent().addEventListener(name, ({ target }) => listener(target as HTMLMediaElement), {
      // These events don't bubble.
      capture: true,
      signal,
    })
  lastPlayed = undefined
  // Also of a player that was started before, or loads anew after a gap in the connection.
  listen('loadedmetadata', goOn)
  listen('timeupdate', ({ currentSrc, currentTime, ended, played }) => {
    const docId = getOpenDocument()?.docId
    // Books hold their sounds in the address. Who only opens the text has heard nothing yet.
    if (docId && currentSrc.startsWith('http') && played.length > 0) {
      lastPlayed = { url: currentSrc, seconds: ended ? 0 : currentTime }
      portalGate.emit('file-played', { docId, file: lastPlayed })
    }
  })
}
