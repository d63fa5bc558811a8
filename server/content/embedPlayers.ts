import { renameElement } from '../saving/renameElement'

/** Sites whose frames show one video. */
export const PLAYERS =
  /^(https?:)?\/\/((www\.|geo\.)?dailymotion\.com|(www\.)?youtube(-nocookie)?\.com\/embed|player\.vimeo\.com|player\.twitch\.tv|(www\.)?archive\.org\/embed)\//i

/** Sites whose frames show a chart or a map. Nearly all frames with a title are advertisements, buttons or counters. */
const CHARTS =
  /^(https?:)?\/\/(datawrapper\.dwcdn\.net|flo\.uri\.sh|public\.flourish\.studio|(e\.)?infogram\.com|public\.tableau\.com|ourworldindata\.org\/(grapher|explorers)|docs\.google\.com\/spreadsheets|www\.google\.com\/maps|www\.openstreetmap\.org\/export)\//i

/** A notice or a letter, also in another site's viewer. */
const DOCUMENT = /([^/=]+\.pdf)(?=$|[?#&])/i

/** AMP pages name only the video. */
const AMP_PLAYERS: Record<string, string> = {
  'amp-youtube': 'https://www.youtube.com/embed/',
  'amp-vimeo': 'https://player.vimeo.com/video/',
  'amp-dailymotion': 'https://www.dailymotion.com/embed/video/',
}

/**
 * Apps show a player as an "embed", and no frames. They play a sound only as a video. Tells whether there was any, or
 * a chart, which `linkCharts` makes ready for them.
 */
export function embedPlayers(content: ParentNode): boolean {
  let hasPlayer = false
  const frames = 'iframe, amp-iframe, object[data], [data-videoid]'
  for (const frame of content.querySelectorAll(frames)) {
    const title = frame.getAttribute('title')?.trim()
    const address = [
      frame.getAttribute('src'),
      frame.getAttribute('data-src'),
      frame.getAttribute('data'),
      `${AMP_PLAYERS[frame.localName]}${frame.getAttribute('data-videoid')}`,
    ].find((it) => it && (PLAYERS.test(it) || DOCUMENT.test(it) || (title && CHARTS.test(it))))
    if (address && frame.matches('object') && frame.querySelector('a')) {
      // For browsers that show no such files.
      frame.replaceWith(...frame.childNodes)
    } else if (address) {
      const player = frame.ownerDocument.createElement('embed')
      player.setAttribute('src', address.replace(/^\/\//, 'https://'))
      if (title) {
        player.setAttribute('title', title)
      }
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

/** Apps show none, only a link. In a page it would count as one of the site's, so its text is found first. */
export function linkCharts(content: ParentNode): void {
  for (const chart of content.querySelectorAll('embed')) {
    const address = chart.getAttribute('src') ?? ''
    const [, name] = DOCUMENT.exec(address.replaceAll('%2F', '/')) ?? []
    const words = name ?? (CHARTS.test(address) && chart.getAttribute('title'))
    if (words) {
      const link = chart.ownerDocument.createElement('a')
      link.setAttribute('href', address)
      link.textContent = words
      if (chart.closest('p')) {
        chart.replaceWith(' ', link, ' ')
      } else {
        const line = chart.ownerDocument.createElement('p')
        line.append(link)
        chart.replaceWith(line)
      }
    }
  }
}
