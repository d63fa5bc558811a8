import { parseUrl } from '../../src/foundations/text/parseUrl'
import { renameElement } from '../saving/renameElement'
import { decode } from '../saving/shortenInnerLinks'
import { parseFragment } from './contentDom'

/** Sites whose frames show one video. */
export const PLAYERS =
  /^(https?:)?\/\/((www\.|geo\.)?dailymotion\.com|(www\.)?youtube(-nocookie)?\.com\/embed|player\.vimeo\.com|player\.twitch\.tv|(www\.)?archive\.org\/embed)\//i

/** Sites whose frames show a chart, a map or a document, or play a sound. Nearly all others are advertisements. */
const CHARTS =
  /^(https?:)?\/\/(?:www\.|e\.)?(datawrapper\.dwcdn\.net|flo\.uri\.sh|public\.flourish\.studio|infogram\.com|public\.tableau\.com|ourworldindata\.org\/(?:grapher|explorers)|(?:docs|drive|calendar)\.google\.com|(?:maps\.)?google(?:\.[a-z]{2,3}){1,2}\/maps|openstreetmap\.org\/export|issuu\.com|scribd\.com(?=\/embeds)|(?:embed\.)?documentcloud\.org|(?:cdn|uploads)\.knightlab\.com|storymaps\.arcgis\.com|(?:open\.spotify|embed\.podcasts\.apple)\.com|(?:w\.soundcloud|widget\.deezer|bandcamp)\.com)[/?]/i

/** So sites call the frames that they offer to others: routes, notes of music, slides. Talks and buttons are the page's. */
const OFFERED =
  /^(https?:)?\/\/(?![^/]*(disqus|facebook|twitter|recaptcha|ads?\b))([^?#]*\/(embed\w*|widget)(?![^/?#.])|[^#]*[?&]embed\b)/i

/** Where podcasts, music and radio give a frame to others without calling it so. */
const SOUNDS =
  /^(https?:)?\/\/(player\.(simplecast|megaphone|captivate|rss|blubrry)\.(com|fm)|share\.transistor\.fm\/e|playlist\.megaphone\.fm|embed\.acast\.com|www\.podbean\.com\/(player-v2|media\/player)|www\.buzzsprout\.com|widget\.spreaker\.com|[\w-]+\.castos\.com\/player|www\.ivoox\.com\/player_|embed\.(music\.apple|tidal)\.com|embed\.radiofrance\.fr|www\.bbc\.co\.uk\/programmes\/\w+\/player)/i

/** Where a frame has its address; plug-ins for speed, or for consent, keep it elsewhere for a while. */
const SOURCES = ['src', 'data-lazy-src', 'data-src', 'data-cookieblock-src', 'data-src-cmplz']
const WHOLE_ADDRESS = /^(https?:)?\/\//

/** A notice or a letter, also in another site's viewer. */
const DOCUMENT = /([^/=]+\.(pdf|docx?|pptx?|xlsx?))(?=$|[?#&])/i

/** The page of a video. */
const WATCHED = /\/\/(m\.|www\.)?(youtube\.com\/watch\?v=|youtu\.be\/)([\w-]+).*/
/** Some pages only name the site and the video. */
const SITES = Object.entries({
  youtube: 'https://www.youtube.com/embed/',
  vimeo: 'https://player.vimeo.com/video/',
  dailymotion: 'https://www.dailymotion.com/embed/video/',
})
/** What an element of an AMP page shows by itself; others hold the words of their post, and a link to it. */
const BARE = ':not(:has(a, amp-img, p))'
/** Code, posts, charts and films that only a script puts into the text: what names them, and where they are shown. */
const WIDGETS: [selector: string, name: string, id: RegExp, site: string][] = [
  [
    'script',
    'src',
    /\/\/((?:gist\.github\.com|gitlab\.com|asciinema\.org|jsfiddle\.net)\/[\w/.-]+?)(?:\.js\b|\/embed\/)/,
    '',
  ],
  ['script', 'data-telegram-post', /^([\w/]+)$/, 't.me/'],
  ['.infogram-embed', 'data-id', /^([\w/-]+)$/, 'infogram.com/'],
  ['.flourish-embed', 'data-src', /^([\w/-]+)/, 'public.flourish.studio/'],
  ['[data-embed-type="activity"]', 'data-embed-id', /(\d+)/, 'www.strava.com/activities/'],
  [`amp-twitter${BARE}`, 'data-tweetid', /^(\d+)$/, 'x.com/i/status/'],
  [`amp-instagram${BARE}`, 'data-shortcode', /^([\w-]+)$/, 'www.instagram.com/p/'],
  [`amp-facebook${BARE}`, 'data-href', /^https:\/\/(www\.facebook\.com\/[^\s"\\]+)$/, ''],
  [`amp-gist${BARE}`, 'data-gistid', /^(\w+)$/, 'gist.github.com/'],
  [
    `amp-soundcloud${BARE}`,
    'data-trackid',
    /^(\d+)$/,
    'w.soundcloud.com/player/?url=https%3A//api.soundcloud.com/tracks/',
  ],
  [
    ':is(mp-common-mpaudio, mpvoice)',
    'voice_encode_fileid',
    /^([\w=-]+)$/,
    'res.wx.qq.com/voice/getvoice?mediaid=',
  ],
  // Until somebody touches it, it shows the film's picture.
  [
    '.react-player__preview',
    'style',
    /\/\/(?:i\d?\.ytimg|img\.youtube)\.com\/vi(?:_webp)?\/([\w-]+)\//,
    'www.youtube.com/embed/',
  ],
]
/** The same for those without scripts. */
const PLAIN_COPY = 'noscript:has(> pre, > a[href$=".pdf"])'
/** Of a blog's player for several sounds or films, which has no address itself. */
const PLAIN_LIST = '.wp-playlist > noscript:has(a)'
/** Two sites for programmers show each link, and each diagram, in a frame of their own. */
const CARDS = `iframe[data-content]:is([src^="https://embed.zenn.studio/"],
  [src^="https://qiita.com/embed-contents/"])`
const AMP_PLAYERS = ':is(amp-audio, amp-video):is([src], :has(source[src]))'
const FRAMES = 'iframe, amp-iframe, object[data]'
/** They tell of a video, or are one. */
const UNSEEN = 'embed, input, link, meta, param, script, source'

/**
 * Apps show a player as an "embed", and no frames. They play a sound only as a video. A chart becomes an "embed", too,
 * which `linkCharts` makes ready for them.
 */
export function embedPlayers(content: ParentNode): void {
  embedWidgets(content)
  // From within, as the boxes around a player may name it, too.
  for (const frame of [...content.querySelectorAll(`:not(${UNSEEN})`)].reverse()) {
    const title = frame.getAttribute('title')?.trim()
    const address = frame.matches(FRAMES)
      ? [...frame.attributes]
          .filter(({ name }) => /src|^data/.test(name))
          .map(({ value }) => value)
          .find((it) => PLAYERS.test(it) || DOCUMENT.test(it) || CHARTS.test(it))
      : findLateVideo(frame)
    const graphic = address ?? findGraphic(frame)
    if (address && frame.matches('object') && frame.querySelector('a')) {
      // For browsers that show no such files.
      frame.replaceWith(...frame.childNodes)
    } else if (graphic) {
      const player = replaceWithPlayer(frame, graphic.replace(/^\/\//, 'https://'), title)
      player.toggleAttribute(GRAPHIC, !address)
    }
  }
  for (const player of content.querySelectorAll(AMP_PLAYERS)) {
    player.replaceChildren(...player.querySelectorAll('source'))
    renameElement(player, player.localName.replace('amp-', ''))
  }
  for (const film of content.querySelectorAll('video')) {
    // One that runs by itself on its page stands still here.
    film.setAttribute('controls', '')
  }
  for (const sound of content.querySelectorAll('audio')) {
    if (sound.matches('[src]') || sound.querySelector('source[src]')) {
      const player = renameElement(sound, 'video')
      player.setAttribute('controls', '')
      player.setAttribute('data-qv-sound', 'true')
      // The rest is for browsers that play nothing.
      player.replaceChildren(...player.querySelectorAll('source'))
    }
  }
}

const GRAPHIC = 'data-qv-graphic'

function embedWidgets(content: ParentNode): void {
  for (const list of content.querySelectorAll(PLAIN_LIST)) {
    list.parentElement!.replaceWith(...list.childNodes)
  }
  for (const copy of content.querySelectorAll(PLAIN_COPY)) {
    if (copy.nextElementSibling?.matches('script[src]')) {
      copy.nextElementSibling.remove()
    }
    copy.replaceWith(...copy.childNodes)
  }
  for (const card of content.querySelectorAll(CARDS)) {
    const source = decode(card.getAttribute('data-content')!)
    if (parseUrl(source)?.protocol.startsWith('http')) {
      replaceWithPlayer(card, source, source).setAttribute(GRAPHIC, '')
    } else {
      const code = card.ownerDocument.createElement('pre')
      code.textContent = source
      card.replaceWith(code)
    }
  }
  for (const [selector, name, id, site] of WIDGETS) {
    for (const widget of content.querySelectorAll(`${selector}[${name}]`)) {
      const value = widget.getAttribute(name)!
      const [, found] = id.exec(value) ?? []
      const address = `https://${site}${found}`
      // Below it may stand a link, or a picture for those without scripts.
      if (
        found &&
        !widget.querySelector('noscript') &&
        !content.querySelector(`a[href="${address}"]:not(noscript *)`)
      ) {
        const [, file] = /[?&]file=([^&]+)/.exec(value) ?? []
        const title = widget.getAttribute('data-title') ?? widget.getAttribute('name') ?? file
        const player = replaceWithPlayer(widget, address, title)
        player.toggleAttribute(GRAPHIC, !PLAYERS.test(address))
      }
    }
  }
}

function replaceWithPlayer(frame: Element, address: string, title?: string): Element {
  const player = frame.ownerDocument.createElement('embed')
  player.setAttribute('src', address)
  if (title) {
    player.setAttribute('title', title)
  }
  frame.replaceWith(player)
  return player
}

/** Newsrooms draw some themselves, on sites of any name, and have them alone in a figure. */
function findGraphic(frame: Element): string | undefined {
  const figure = frame.matches('iframe') ? frame.closest('figure') : null
  const words = [...(figure?.querySelectorAll('figcaption') ?? [])].reduce(
    (rest, it) => rest.replace(it.textContent!, ''),
    figure?.textContent ?? '',
  )
  const source = frame.matches('iframe') ? readSource(frame) : ''
  // Its link stands beside it.
  const isCard = frame.matches('.wp-embedded-content')
  const isGraphic =
    !isCard &&
    ((figure && !words.trim()) ||
      OFFERED.test(source) ||
      SOUNDS.test(source) ||
      frame.matches('[allowfullscreen]'))
  const address = isGraphic ? source : (frame.getAttribute('data-pym-src') ?? '')
  return WHOLE_ADDRESS.test(address) && parseUrl(address, 'https://site') ? address : undefined
}

const readSource = (frame: Element): string =>
  SOURCES.map((name) => frame.getAttribute(name) ?? '').find((it) => WHOLE_ADDRESS.test(it)) ?? ''

/** Scripts put it in, and find its address in an attribute of any name, alone or among other data. */
function findLateVideo(box: Element): string | undefined {
  const [, start] = SITES.find(([site]) => box.localName.includes(site)) ?? []
  const id = box.getAttribute('data-videoid') ?? box.getAttribute('videoid')
  const address =
    start && id
      ? start + id
      : [...box.attributes]
          .filter(({ name }) => name !== 'href')
          .flatMap(({ value }) => value.replaceAll('\\/', '/').split(/["'<>\s]/))
          .map((it) => it.replace(WATCHED, '//www.youtube.com/embed/$3'))
          .find((it) => PLAYERS.test(it))
  return address && !holdsWords(box) ? address : undefined
}

/** Beside a button that plays it. A film may also run behind the words of a page. */
const holdsWords = (box: Element): boolean =>
  box.querySelector('embed, h1, h2, h3, h4, h5, h6, p') !== null ||
  [...box.querySelectorAll('a, button, [role="button"]')]
    .reduce((rest, it) => rest.replace(it.textContent!, ''), box.textContent!)
    .trim() !== ''

/** Apps show none, only a link. In a page it would count as one of the site's, so its text is found first. */
export function linkCharts(content: ParentNode): void {
  for (const chart of content.querySelectorAll('embed')) {
    const address = chart.getAttribute('src') ?? ''
    const [, name] = DOCUMENT.exec(address.replaceAll('%2F', '/')) ?? []
    const site =
      CHARTS.exec(address)?.[2] ??
      (chart.hasAttribute(GRAPHIC) ? new URL(address).hostname : undefined)
    const place = site?.endsWith('/maps') && findPlace(address)
    const words = name ?? (site && (place || chart.getAttribute('title') || site))
    if (words) {
      // Such a map opens only in a frame.
      const href = place
        ? `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(place)}`
        : address
      chart.replaceWith(...writeLink(chart, { href, words }))
    }
  }
}

/** Some sites play nothing for a page that doesn't say where it is. */
export function linkBelowPlayers(text: ParentNode): void {
  for (const player of text.querySelectorAll('embed')) {
    if (PLAYERS.test(player.getAttribute('src') ?? '')) {
      player.after(...writeLink(player, describePlayer(player)))
    }
  }
}

/** For a page that shows no players. */
export function linkPlayers(html: string): string {
  if (!html.includes('<embed')) {
    return html
  }
  const content = parseFragment(html)
  for (const player of content.querySelectorAll('embed[src]')) {
    const link = describePlayer(player)
    const next = player.nextElementSibling
    const linkBelow = next?.matches('a') ? next : next?.querySelector('a')
    if (linkBelow?.getAttribute('href') === link.href) {
      player.remove()
    } else {
      player.replaceWith(...writeLink(player, link))
    }
  }
  return content.innerHTML
}

function describePlayer(player: Element): Link {
  const href = player
    .getAttribute('src')!
    .replace(/youtube(?:-nocookie)?\.com\/embed\/([\w-]+)\??/, 'youtube.com/watch?v=$1&')
    .replace(/&$/, '')
  const site = parseUrl(href, 'https://site')?.hostname
  const title = player.getAttribute('title')?.replace(/^(\w+ )?video player$/i, '')
  return { href, words: title || site || href }
}

interface Link {
  href: string
  words: string
}

/** For the place of the frame, or beside it: in a line of its own unless the frame is in one. */
function writeLink(frame: Element, { href, words }: Link): (Element | string)[] {
  const link = frame.ownerDocument.createElement('a')
  link.setAttribute('href', href)
  link.textContent = words
  if (frame.closest('p')) {
    return [' ', link, ' ']
  }
  const line = frame.ownerDocument.createElement('p')
  line.append(link)
  return [line]
}

function findPlace(map: string): string | undefined {
  const { searchParams } = new URL(map, 'https://www.google.com')
  return searchParams.get('q') ?? searchParams.get('pb')?.match(/!2s([^!]+)!5e/)?.[1]
}
