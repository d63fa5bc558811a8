/*
 * Runs the server against a small local site, to prove when the page of a feed's post joins or
 * replaces its teaser, and when the post must stay as it is. A test puts HTML into the shared
 * pages, calls subscribe to import a feed whose only post links there, then moves or opens the
 * post and looks at its text. Both wait for the server's jobs, since a push is answered before the
 * page is read. Pages and refusals outlive a test, while asked and the pauses are set anew before
 * each.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import type { Content } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'

/**
 * The server gets this very array, so pauses must be changed in place; a new array would not reach
 * it.
 */
const retryPauses: number[] = []
const host = provideTestServer({ retryPauses })

const pages: Record<string, string> = {}
let asked: string[] = []
/** How often the site is to refuse a page. */
const refusals: Record<string, number> = {}
/**
 * Each request is noted, also a refused one. Refusals are used up first, then "/count/" addresses
 * redirect, and only then a page is looked up. A path set to an empty string gets a 404, too.
 */
const { address, close } = await serveSite(({ url = '' }, response) => {
  asked.push(url)
  if (refusals[url]) {
    refusals[url] -= 1
    response.writeHead(503).end()
    return
  }
  if (url.startsWith('/count/')) {
    response.writeHead(302, { location: address + url.replace(/^\/count|\?.*/g, '') }).end()
    return
  }
  const type = url.endsWith('.xml') ? 'application/rss+xml' : 'text/html'
  response.writeHead(pages[url] ? 200 : 404, { 'content-type': type }).end(pages[url])
})
afterAll(close)
beforeEach(() => {
  asked = []
  // Two pauses allow three tries: a page refused twice still arrives within one move, one refused
  // three times doesn't.
  retryPauses.splice(0, 9, 50, 50)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

const LEAD = 'Ten boats left the harbour before the storm.'
/**
 * Eight paragraphs of 17 words, 136 together, which alone pass the 100 words that an article must
 * have beyond a longer teaser.
 */
const BODY = [...'abcdefgh'].map(
  (it) =>
    `<p>Report ${it}: the tide rose in the night, and all who live by the water were awake.</p>`,
)
const writePage = (title: string, ...paragraphs: string[]) =>
  `<title>${title}</title><article><h1>${title}</h1>${paragraphs.join('')}</article>`

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toUTCString()

/** Gives what opens or moves the only post of a new feed, and its text after that. */
async function subscribe(name: string, description: string, link = `${address}/${name}`) {
  const client = new TestClient(host.server)
  // The channel claims German while the pages are English, which lets a test see that the language
  // comes from the article.
  pages[`/${name}.xml`] =
    `<rss version="2.0"><channel><title>News</title><language>de</language><item><title>Storm over the harbour</title><link>${link}</link><guid>${name}</guid><pubDate>${daysAgo(2)}</pubDate><description><![CDATA[${description}]]></description></item></channel></rss>`
  const value = { created: 1, url: `${address}/${name}.xml`, name: '' }
  await client.push([{ op: 'add', path: `/rssFeeds/${name}`, value }])
  await client.runJob('rss-import', { only: name })
  // A second post at the same address has "#post-" in its own, so skipping those keeps this on the
  // first one.
  const find = async () =>
    Object.values((await new TestClient(host.server).pull()).documents).find(
      ({ url, source_specific_data }) =>
        source_specific_data?.rss_feed === name && !url?.includes('#post-'),
    )!
  const { id } = await find()
  const read = async () => {
    await host.server.controls.finishJobs()
    const { parsed_doc_id } = await find()
    const { data } = await new TestClient(host.server).get<{ data: Content[] }>(
      `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
    )
    return data[0]!.html
  }
  return {
    client,
    id,
    find,
    read,
    async open() {
      await client.push([{ op: 'add', path: '/currentlyReadingId', value: id }])
      return read()
    },
    async move(value: string) {
      await client.push([{ op: 'replace', path: `/documents/${id}/triage_status`, value }])
      return read()
    },
  }
}

test('a post of which a feed sends only a teaser gets its article once somebody moves it to the library', async () => {
  pages['/saved'] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY)
  const { client, id, open, move, find } = await subscribe(
    'saved',
    `<p>${LEAD.slice(0, -5)} […]</p><p>The post <a href="${address}/saved?from=rss">Storm over the harbour</a> appeared first on <a href="/">News</a>.</p>`,
  )
  // Whoever came to the end of a teaser under 100 words has read nothing of the article, so this
  // position must become null.
  await client.push([
    { op: 'add', path: `/documents/${id}/readingPosition`, value: { scrollDepth: 1 } },
  ])
  expect(await open()).not.toContain('Report')
  expect(await move('archive')).not.toContain('Report')
  await move('feed')
  expect(asked).not.toContain('/saved')

  const path = `/documents/${id}/triage_status`
  const answer = await client.push([{ op: 'replace', path, value: 'later' }])
  expect(await answer.json()).toMatchObject({ isReadingPosts: true })
  // The status is "later" already; this repeats it to wait for the jobs and get the text.
  const whole = await move('later')
  // Two parts mean that the lead stands once: the article holds the teaser's words, so they aren't
  // put above it again.
  expect(whole.split('Ten boats')).toHaveLength(2)
  expect(whole).toContain('Report h')
  expect(whole).not.toContain('appeared')
  expect(await find()).toMatchObject({
    title: 'Storm over the harbour',
    language: 'en',
    readingPosition: null,
    source_specific_data: { reparsed_at: expect.any(Number) },
  })
  // With its 144 words the post no longer counts as a teaser, so nothing is fetched again.
  expect(await move('new')).toBe(whole)
  expect(asked.filter((it) => it === '/saved')).toHaveLength(1)
})

test('a short piece of news gets its article, too, also when its paper has rewritten it since', async () => {
  // The second paragraph adds 18 words. After a teaser of at most 30 words 15 are enough, after a
  // longer one it takes 100.
  pages['/short'] = writePage(
    'Storm over the harbour',
    '<p>The pier stays shut.</p><p>Whoever has a boat there finds it behind the mill, and may fetch it from Monday at nine.</p>',
  )
  const short = await subscribe('short', 'The pier stays shut.')
  expect(await short.move('later')).toContain('from Monday')

  const { move, find } = await subscribe('rewritten', 'First reports are due at seven.')
  // Changed only after the import, so the library has the old title. The page has neither "storm"
  // nor "harbour", and only the feed, read again with the same guid and a new title, ties it to
  // the post.
  pages['/rewritten'] = writePage('All boats are safe', ...BODY)
  pages['/rewritten.xml'] = pages['/rewritten.xml']!.replace(
    'Storm over the harbour',
    'All boats are safe',
  )
  expect(await move('later')).toMatch(/First reports.*Report h/s)
  expect((await find()).title).toBe('All boats are safe')
})

const picture = (name: string) => `<img src="https://a.example/${name}">`

// The article lacks the words, the picture or the linked file. In "photo" it has a picture of its
// own, but after more than 300 letters, so that isn't taken for another cut of the teaser's.
test.each([
  ['words', 'Ann found this.', '', 'Ann found this.'],
  ['photo', `${picture('boat.jpg')}${LEAD}`, picture('ann.jpg'), 'boat.jpg'],
  ['papers', `${LEAD} <a href="https://a.example/minutes.pdf">Minutes</a>`, '', 'minutes.pdf'],
])('what only the feed sends stays above the article: %s', async (name, teaser, end, kept) => {
  pages[`/${name}`] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY, end)
  const { move } = await subscribe(name, teaser)
  expect(await move('later')).toMatch(new RegExp(`${kept}.*Report h`, 's'))
})

test('an article is known by its beginning, too, and by an address that counts where readers come from', async () => {
  pages['/other'] = writePage('Ten boats at sea', `<p>${LEAD}</p>`, ...BODY)
  const { client, id, move } = await subscribe('other', LEAD)
  // A fragment such as "#ref=rss" is let through, whereas one like "#answer" names a place in a
  // page and would keep the page from being read.
  const url = `${address}/other#ref=rss`
  await client.push([{ op: 'replace', path: `/documents/${id}/url`, value: url }])
  expect(await move('later')).toContain('Report h')
})

test('the picture of a teaser stands once, also in another size', async () => {
  // Without folder, ending and size both files have the same name, so the teaser's copy is
  // removed.
  const photo = picture('boat-1024x600.jpg')
  pages['/size'] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY, photo)
  const shown = `<a href="${address}/size">${picture('boat-300x200.jpg')}</a>`
  const { move } = await subscribe('size', `${shown}${LEAD}`)
  const text = await move('later')
  expect([text.match(/boat-/g), text.match(/Ten boats/g)]).toEqual([['boat-'], ['Ten boats']])
})

// The cases stop at different rules. "whole" has 144 words and "note" only repeats its title, so
// neither counts as a teaser. "short" offers 4 more words where 15 are needed. "signin" has 280
// words, but none of the headline's. "remarks" and "offer" have the headline and would pass the
// limit of 15, so words that aren't the story's must be told from it: the offer's last paragraph
// alone has 16.
test.each([
  [
    'whole',
    `<p>${LEAD}</p>${BODY.join('')}`,
    writePage('Storm over the harbour', ...BODY, ...BODY),
  ],
  ['short', LEAD, writePage('Storm over the harbour', `<p>${LEAD}</p><p>Older: Fog at sea</p>`)],
  [
    'signin',
    LEAD,
    writePage('Welcome', `<p>${'Please sign in to go on reading. '.repeat(40)}</p>`),
  ],
  [
    'note',
    'Storm over the harbour',
    writePage('Ann Lee', '<p>Storm over the harbour</p>', ...BODY),
  ],
  ['gone', LEAD, ''],
  [
    'remarks',
    LEAD,
    writePage(
      'Storm over the harbour',
      `<p>${LEAD}</p>`,
      `<div id="comments"><h2>8 thoughts on “Storm over the harbour”</h2>${BODY.join('')}</div>`,
      '<div id="respond"><h3>Leave a Reply</h3><p>Your email address will not be published. Required fields are marked * Comment</p></div>',
    ),
  ],
  [
    'offer',
    LEAD,
    writePage(
      'Storm over the harbour',
      `<p>${LEAD}</p>`,
      '<h3>Read on for 1 € a month</h3><p>You get all our stories, puzzles and the printed paper on Saturday. Cancel whenever you like.</p>',
    ),
  ],
])(
  'a post stays as it is where the page has no more of it: %s',
  async (name, description, page) => {
    pages[`/${name}`] = page
    const { read, move } = await subscribe(name, description)
    const text = await read()
    expect(await move('new')).toBe(text)
  },
)

// In the first case the library doesn't know the next post yet: the feed, read again, shows an
// unseen guid, so it isn't taken for a new version of this one. In the second the page's title
// fits, and what stops it is the imported "#post-" neighbour together with a teaser that the page
// lacks.
test.each([
  ['before its feed is asked again', false, 'All boats are safe'],
  ['later, with the same title', true, 'Storm over the harbour'],
])(
  'a post of the day stays as it is where the next one has its address: %s',
  async (_, isAsked, title) => {
    const name = isAsked ? 'daily' : 'today'
    const { client, read, move, find } = await subscribe(name, 'First reports are due at seven.')
    const text = await read()
    pages[`/${name}`] = writePage(title, ...BODY)
    pages[`/${name}.xml`] = pages[`/${name}.xml`]!.replace('Storm over the harbour', title).replace(
      /<\/guid><pubDate>[^<]*/,
      `-2</guid><pubDate>${daysAgo(1)}`,
    )
    if (isAsked) {
      await client.runJob('rss-import', { only: name })
    }
    expect(await move('later')).toBe(text)
    expect((await find()).title).toBe('Storm over the harbour')
  },
)

test('a highlight on a teaser stays on its words', async () => {
  pages['/marked'] = writePage('Storm over the harbour', ...BODY)
  const { client, id, move, find } = await subscribe('marked', `<p>First. ${LEAD}</p>`)
  const passage = { content: 'Ten boats', location: '0/0:7,0/0:16', offset: 7 }
  const value = { id: 'mark', category: 'highlight', saved_at: 1, parent: id, ...passage }
  await client.push([{ op: 'add', path: '/documents/mark', value }])
  expect(await move('later')).toContain('Report h')
  expect((await find()).id).toBe(id)
  const { location } = (await client.pull()).documents['mark']!
  // A marked teaser is kept whole in a box of its own above the article, so the path gets one step
  // more and the offsets stay.
  expect(location).toBe('0/0/0:7,0/0/0:16')
})

test('a page that its site refuses for now is read later, at the latest when the post is opened, unless that is back in the feed', async () => {
  for (const name of ['busy', 'back', 'down']) {
    pages[`/${name}`] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY)
  }
  Object.assign(refusals, { '/busy': 2, '/back': 1, '/down': 3 })
  const [busy, back, down] = [
    await subscribe('busy', LEAD),
    await subscribe('back', LEAD),
    await subscribe('down', LEAD),
  ]
  expect(await busy.move('later')).toContain('Report h')
  expect(await down.move('later')).not.toContain('Report')
  expect(await down.open()).toContain('Report h')

  // Not awaited, because move waits for the retry as well, and the post must go back to the feed
  // during that pause.
  const moved = back.move('later')
  await vi.waitFor(() => expect(asked).toContain('/back'))
  await back.move('feed')
  expect(await moved).not.toContain('Report')
})

test('a post whose page waits for its next try gets its article after a restart, and keeps what was done to it', async () => {
  // Keeps the second try from coming before the restart. The status is pushed directly below, as
  // move would wait out this pause.
  retryPauses[0] = 600_000
  refusals['/restart'] = 1
  pages['/restart'] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY)
  const { client, id, read, find } = await subscribe('restart', LEAD)
  await client.push([{ op: 'replace', path: `/documents/${id}/triage_status`, value: 'later' }])
  await vi.waitFor(() => expect(asked).toContain('/restart'))
  await client.push([
    { op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' },
    { op: 'add', path: `/documents/${id}/notes`, value: 'For Ann' },
  ])
  expect((await client.pull()).meta).toMatchObject({ is_reading_posts: true })
  await host.restart()
  expect(await read()).toContain('Report h')
  const { meta } = await new TestClient(host.server).pull()
  expect(meta).toMatchObject({ is_reading_posts: false })
  expect(await find()).toMatchObject({ triage_status: 'archive', notes: 'For Ann' })
})

test('whoever has read half of a long text that the feed cuts off stays there', async () => {
  const half = BODY.slice(0, 7).join('')
  pages['/half'] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY, ...BODY)
  // The "[…]" at its end makes this a teaser in spite of its 123 words.
  const { client, id, move, find } = await subscribe('half', `${half}<p>Report h: the tide […]</p>`)
  const value = { scrollDepth: 0.5, serializedPosition: '0/3:10' }
  await client.push([{ op: 'add', path: `/documents/${id}/readingPosition`, value }])
  expect(await move('later')).toContain('Report h')
  const { scrollDepth, serializedPosition } = (await find()).readingPosition!
  // 123 of 280 words are about 0.44, and half of that is 0.22, near enough to 0.25.
  expect(scrollDepth).toBeCloseTo(0.25, 1)
  // The article has the lead above the reports, so each of them moves down by one paragraph.
  expect(serializedPosition).toBe('0/4:10')
})

/**
 * Without links this leaves "submitted by", and with "to" three words, the most that still count
 * as no words of its own.
 */
const FOUND_BY = 'submitted by <a href="/u/ann">/u/ann</a>'
const LINKS = '<span><a href="/story">[link]</a></span> <span><a href="/talk">[comments]</a></span>'

test.each([
  ['of a board', `${FOUND_BY} <br/> ${LINKS}`, 'talk'],
  ['of several boards', `${FOUND_BY} to <a href="/r/sea">r/sea</a> <br/> ${LINKS}`, 'talk'],
  ['of a list of links', '<a href="/talk">Comments</a>', 'story'],
])(
  'a post that only links a story beside the talk about it gets the story, whatever its title: %s',
  async (_, teaser, name) => {
    pages['/talk'] = writePage('Talk', ...BODY.map((it) => it.replace('Report', 'Answer')))
    // Of "storm" and "harbour" only the first is here, a share of 0.5. Other posts need 0.8 in the
    // text, but a found story only 0.3.
    pages['/story'] = writePage('Awake', '<p>Ann slept through the storm.</p>', ...BODY)
    const { move, find } = await subscribe(name, teaser)
    expect(await move('later')).toMatch(/href.*Report h/s)
    expect(await find()).toMatchObject({
      title: 'Storm over the harbour',
      url: `${address}/${name}`,
    })
  },
)

// The page has 200 words, but none of the title's. "photo" ends with a link to its own page, so it
// isn't a found story; "consent" is one, and still needs a share of 0.3.
test.each([
  ['photo', `<a href="/boat.jpg">${picture('boat.jpg')}</a><a href="/photo">Read more</a>`],
  ['consent', '<a href="/talk">Comments</a>'],
])(
  'a post without words stays so where its page wants something first: %s',
  async (name, teaser) => {
    pages[`/${name}`] = writePage('Welcome', `<p>${'Please agree, and sign in. '.repeat(40)}</p>`)
    const { move } = await subscribe(name, teaser)
    expect(await move('later')).not.toContain('sign in')
  },
)

test('a post with a link that only counts its readers gets the address of its page, and comes no second time', async () => {
  const name = 'storm-over-the-harbour'
  pages[`/${name}`] = writePage('Storm over the harbour', `<p>${LEAD}</p>`, ...BODY)
  const link = `${address.replace('127.0.0.1', 'localhost')}/count/${name}?from=rss`
  const { client, move, find } = await subscribe(name, LEAD, link)
  await move('later')
  expect(await find()).toMatchObject({
    category: 'rss',
    url: `${address}/${name}`,
    source_specific_data: { saved_link: link, rss_feed: name },
  })

  const value = { created: 1, url: `${address}/${name}.xml`, name: '' }
  // Seen posts are noted by feed id, so what was noted for the old feed can't tell the new one
  // that it knows this post.
  await client.push([
    { op: 'remove', path: `/rssFeeds/${name}` },
    { op: 'add', path: '/rssFeeds/again', value },
  ])
  await client.runJob('rss-import', { only: 'again' })
  const posts = Object.values((await client.pull()).documents).map((it) => it.source_specific_data)
  expect(posts).not.toContainEqual({ rss_feed: 'again' })
})
