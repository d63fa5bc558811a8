import { renameElement } from '../saving/renameElement'

/** Sites whose frames show one video. */
export const PLAYERS =
  /^(https?:)?\/\/((www\.|geo\.)?dailymotion\.com|(www\.)?youtube(-nocookie)?\.com\/embed|player\.vimeo\.com|player\.twitch\.tv|(www\.)?archive\.org\/embed)\//i

/** AMP pages name only the video. */
const AMP_PLAYERS: Record<string, string> = {
  'amp-youtube': 'https://www.youtube.com/embed/',
  'amp-vimeo': 'https://player.vimeo.com/video/',
  'amp-dailymotion': 'https://www.dailymotion.com/embed/video/',
}

/** Apps show a player as an "embed", and no frames. They play a sound only as a video. Tells whether there was any. */
export function embedPlayers(content: ParentNode): boolean {
  let hasPlayer = false
  for (const frame of content.querySelectorAll('iframe, amp-iframe, [data-videoid]')) {
    const address = [
      frame.getAttribute('src'),
      frame.getAttribute('data-src'),
      `${AMP_PLAYERS[frame.localName]}${frame.getAttribute('data-videoid')}`,
    ].find((it) => it && PLAYERS.test(it))
    if (address) {
      const player = frame.ownerDocument.createElement('embed')
      player.setAttribute('src', address.replace(/^\/\//, 'https://'))
      frame.replaceWith(player)
      hasPlayer = true
    }
  }
  for (const sound of content.querySelectorAll('audio')) {
    if (sound.matches('[src]') || sound.querySelector('source[src]')) {
      const player = renameElement(sound, 'video')
      player.setAttribute('controls', '')
      player.setAttribute('data-qv-sound', 'true')
      // The rest is for browsers that play nothing.
      player.replaceChildren(...player.querySelectorAll('source'))
      hasPlayer = true
    }
  }
  return hasPlayer
}
