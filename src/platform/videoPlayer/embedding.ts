/** For any origin: the player may be reached through a redirect, and must start at the app's word. */
export const FRAME_PERMISSIONS = 'autoplay *; fullscreen *; encrypted-media *'

export const getEmbedAddress = (playerOrigin: string, videoId: string, ownOrigin: string): string =>
  `${playerOrigin}/embed/${encodeURIComponent(videoId)}?enablejsapi=1&playsinline=1&origin=${encodeURIComponent(ownOrigin)}`
