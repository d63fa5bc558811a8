/*
 * Drives a whole test server through its calls, against a small site whose pages and redirects the
 * tests rewrite as they go. A test mostly publishes a feed, subscribes as a client, has the import
 * run by a job or a sync, and then pulls the documents to see what came. The helpers subscribe and
 * importFolders wrap these steps for single feeds and for lists. Pages and redirects stay from one
 * test to the next, so tests keep to paths of their own and filter the documents by feed or
 * address. After a sync or an upload, finishJobs has to come before the pull, as the feeds are
 * read in the background.
 */
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Content } from '../library/documentTypes'
import type { PatchOperation } from '../library/patchJson'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'

const host = provideTestServer()
/**
 * For the test of looks that nobody asks for. It waits by vi.waitFor, which gives up after a
 * second by default, so the pause between two looks has to be short.
 */
const watchingHost = provideTestServer({ feedPause: 30 })

/** A site elsewhere, whose pages a test can change. */
const pages: Record<string, { type: string; body: string; delay?: number }> = {}
/**
 * By path, as the pages are. They are asked first, so a path that has both leads elsewhere.
 */
const redirects: Record<string, [status: number, path: string]> = {}
/**
 * Awaited before the tests are defined, since the feeds below have the address written into them.
 */
const { address, close } = await serveSite((request, response) => {
  const [status, location] = redirects[request.url!] ?? []
  if (status) {
    response.writeHead(status, { location }).end()
    return
  }
  // Looked up when the request comes: if a test puts another page in its place during the delay,
  // the old one is still sent. An unknown path gives a 404 without a body.
  const page = pages[request.url!]
  response.writeHead(page ? 200 : 404, { 'content-type': page?.type ?? 'text/plain' })
  setTimeout(() => response.end(page?.body), page?.delay ?? 0)
})
afterAll(close)

/**
 * The number is also the day of January 2025, and Date.UTC lets it run on: 41 is 10 February.
 * Higher numbers are therefore newer. The text has 93 words, three of "Text of 7" and thirty times
 * three, on which the test of completed posts relies.
 */
const post = (number: number) =>
  `<item><title>Post &amp; ${number}</title><link>/posts/${number}</link><pubDate>${new Date(Date.UTC(2025, 0, number)).toUTCString()}</pubDate><description>&lt;p&gt;Text of ${number}${' and so on'.repeat(30)}&lt;/p&gt;</description></item>`
/**
 * Without numbers it gives a channel with no posts, into which other helpers put their own items.
 */
const rss = (...numbers: number[]) => ({
  type: 'application/rss+xml',
  body: `<rss version="2.0"><channel><title>News</title><link>${address}</link><description>All of it</description>${numbers.map(post).join('')}</channel></rss>`,
})

/**
 * The latest saved_at comes first, so that tests can check the order of posts and not just their
 * number.
 */
const titlesOf = async (client: TestClient) =>
  Object.values((await client.pull()).documents)
    .sort((a, b) => b.saved_at - a.saved_at)
    .map(({ title }) => title)

test('a subscription brings its newest posts, then only new ones, and never a deleted one', async () => {
  const client = new TestClient(host.server)
  // Seven, so that there are more than the five that a first look brings.
  pages['/feed.xml'] = rss(1, 2, 3, 4, 5, 6, 7)
  await client.push([
    {
      op: 'add',
      path: '/rssFeeds/feed1',
      value: { created: 1, url: `${address}/feed.xml`, name: '' },
    },
  ])
  await client.runJob('rss-import', { triggeredByClient: true, only: 'feed1' })
  // Posts 1 and 2 are left out as the oldest.
  expect(await titlesOf(client)).toEqual([7, 6, 5, 4, 3].map((number) => `Post & ${number}`))

  const { documents, rssFeeds } = await client.pull()
  expect(rssFeeds?.['feed1']).toMatchObject({ name: 'News', description: 'All of it' })
  const newest = Object.values(documents).find(({ title }) => title === 'Post & 7')!
  // The summary breaks off within the repeats: 9 characters of "Text of 7", 280 of 28 repeats, 7
  // of " and so" and the ellipsis make 297.
  expect(newest).toMatchObject({
    url: `${address}/posts/7`,
    category: 'rss',
    triage_status: 'feed',
    summary: `Text of 7${' and so on'.repeat(28)} and so…`,
    published_date: Date.UTC(2025, 0, 7),
    source_specific_data: { rss_feed: 'feed1' },
  })

  // Deleted by the reader while the feed still has it, so the next look meets it again.
  await client.push([{ op: 'remove', path: `/documents/${newest.id}` }])
  const refresh = async () => {
    await client.fetch('/ombrel/api/trigger_cloud_syncs/')
    await host.server.controls.finishJobs()
    return await titlesOf(client)
  }
  pages['/feed.xml'] = rss(1, 2, 3, 4, 5, 6, 7, 8)
  // Only 8 is new. The deleted 7 stays away, and so do 1 and 2: what the first look left out
  // counts as seen.
  expect(await refresh()).toEqual([8, 6, 5, 4, 3].map((number) => `Post & ${number}`))

  // More than came at first, while nobody looked.
  const missed = [9, 10, 11, 12, 13, 14]
  pages['/feed.xml'] = rss(8, ...missed)
  // The limit of five holds for the first look alone: all six come, which makes eleven.
  expect(await refresh()).toHaveLength(5 + missed.length)

  pages['/feed.xml'] = rss(8, ...missed)
  // Titles and dates stay while all links change, so the posts have to be recognised without their
  // links.
  pages['/feed.xml'].body = pages['/feed.xml'].body.replaceAll('/posts/', '/moved/')
  expect(await refresh()).toHaveLength(5 + missed.length)
})

test('posts of several feeds stand by their dates, whichever site answers last', async () => {
  const client = new TestClient(host.server)
  const publish = (slow: number[], quick: number[]) => {
    // Answers a tenth of a second after the quick one, so its posts are stored last.
    pages['/slow.xml'] = { ...rss(...slow), delay: 100 }
    pages['/quick.xml'] = rss(...quick)
  }
  const expectTitles = async (...numbers: number[]) => {
    await host.server.controls.finishJobs()
    // Just the top of the list, as the account may have older posts from elsewhere.
    const titles = (await titlesOf(client)).slice(0, numbers.length)
    expect(titles).toEqual(numbers.map((number) => `Post & ${number}`))
  }
  publish([41, 43], [42, 44])
  const outlines = ['slow', 'quick'].map((it) => `<outline xmlUrl="${address}/${it}.xml"/>`)
  const list = `<opml version="1.0"><body>${outlines.join('')}</body></opml>`
  await client.upload('feeds.opml', Buffer.from(list))
  // Sorted by date across both feeds. If posts stood in the order of their arrival, 43 and 41
  // would come before 44.
  await expectTitles(44, 43, 42, 41)

  publish([41, 43, 45, 47], [42, 44, 46, 48])
  await client.fetch('/ombrel/api/trigger_cloud_syncs/')
  // The same for a later look, where the new posts of both feeds go above all those before.
  await expectTitles(48, 47, 46, 45, 44, 43, 42, 41)
})

test("the morning's digest has the posts of the night, also from a site that another look is at", async () => {
  // An account of its own, as the digest is made from the whole library.
  const client = new TestClient(host.server, 'new@ombrel.example')
  const value = { created: 1, url: `${address}/nightly.xml`, name: '' }
  pages['/nightly.xml'] = rss(61)
  await client.push([
    { op: 'add', path: '/rssFeeds/nightly', value },
    { op: 'add', path: '/settings/digest', value: { enabled: true } },
  ])
  await client.runJob('rss-import', { only: 'nightly' })
  // Well below the three seconds for which the call waits for news before it builds the digest.
  pages['/nightly.xml'] = { ...rss(61, 62), delay: 200 }
  const lookForNews = () => client.fetch('/ombrel/api/trigger_cloud_syncs/')
  // The second call comes while the first is still reading the site. If it didn't wait for that
  // look too, it could build the digest with 61 alone.
  await Promise.all([lookForNews(), lookForNews()])
  const { documents, filteredViews } = await client.pull()
  // The digest is a view whose order is given by a list of document ids; the first of them has to
  // be the post of the night.
  const [first] = filteredViews!['todays-digest']!.sortRules![0]!.manualOverride!
  expect(documents[first!]?.title).toBe('Post & 62')
})

/**
 * Posts that differ just by title have different links but the same date. A day of 0 leaves out
 * the date, and an empty id the guid. The guid says that it is no permalink, so it can't stand in
 * for the link.
 */
const item = (title: string, { link = `/changing/${title}`, day = 6, id = '' } = {}) =>
  `<item><title>${title}</title><link>${link}</link>${id && `<guid isPermaLink="false">${id}</guid>`}${day && `<pubDate>${day} Jan 2025 09:00:00 GMT</pubDate>`}</item>`

/** Gives a function that looks at a feed of these posts and tells what the subscription has brought by then. */
async function subscribe(id: string, fields = {}) {
  const client = new TestClient(host.server)
  // Fields come last, so that a test can replace the address or the name.
  const value = { created: 1, url: `${address}/${id}.xml`, name: '', ...fields }
  await client.push([{ op: 'add', path: `/rssFeeds/${id}`, value }])
  return async (...items: string[]) => {
    const { type, body } = rss()
    // "$&" puts the matched end tag back after the items. The page is written anew at each look,
    // so posts that are not passed again are gone from the feed.
    pages[`/${id}.xml`] = { type, body: body.replace('</channel>', `${items.join('')}$&`) }
    await client.runJob('rss-import', { only: id })
    const { documents } = await client.pull()
    // Only posts of this subscription count. Titles are sorted and joined, so "aab" means two
    // posts called a and one called b, in whatever order they came.
    return Object.values(documents)
      .filter(({ source_specific_data }) => source_specific_data?.rss_feed === id)
      .map(({ title }) => title)
      .sort()
      .join('')
  }
}

test.each([
  [429, 51],
  [503, 55],
])(
  'a site that answers %i to all but two requests is asked for other feeds next time',
  async (refusal, number) => {
    let requests = 0
    const site = await serveSite(({ url }, response) => {
      // Counts before it compares: requests 1 and 2 get a true answer and all later ones the
      // refusal. The two missing feeds stand first in the list and can use up both.
      const status = ++requests > 2 ? refusal : url!.startsWith('/gone') ? 404 : 200
      // For /gone1 the number is NaN, which toUTCString writes as "Invalid Date" without throwing.
      response.writeHead(status).end(rss(Number(url!.slice(1))).body)
    })
    const client = new TestClient(host.server, 'edge@ombrel.example')
    const outlines = ['gone1', 'gone2', number, number + 1].map(
      (it) => `<outline xmlUrl="${site.address}/${it}"/>`,
    )
    const list = `<opml version="1.0"><body>${outlines.join('')}</body></opml>`
    await client.upload('feeds.opml', Buffer.from(list))
    await host.server.controls.finishJobs()
    // One request for each feed: neither a refusal nor a 404 is tried again within the same look.
    expect(requests).toBe(4)
    // The site is ready for two true answers again. They have to go to the feeds that were
    // refused; if the missing ones were asked first once more, no post would come.
    requests = 0
    await client.fetch('/ombrel/api/trigger_cloud_syncs/')
    await host.server.controls.finishJobs()
    const expected = [`Post & ${number}`, `Post & ${number + 1}`]
    // Other posts of the account may be there too, so the two are only looked for among them.
    expect(await titlesOf(client)).toEqual(expect.arrayContaining(expected))
    site.close()
  },
)

test('a feed that is slow to answer holds up no others of its site', async () => {
  let answerSlowOne = () => {}
  const site = await serveSite(({ url }, response) => {
    const answer = () => response.end(rss(Number(url!.slice(1))).body)
    if (url === '/53') {
      // Held back until the other request has come in. If the feeds of one site were asked
      // strictly one after the other, this one would wait for the next and the next for this one.
      answerSlowOne = answer
    } else {
      answer()
      answerSlowOne()
    }
  })
  const client = new TestClient(host.server, 'edge@ombrel.example')
  const outlines = [53, 54].map((it) => `<outline xmlUrl="${site.address}/${it}"/>`)
  const list = `<opml version="1.0"><body>${outlines.join('')}</body></opml>`
  await client.upload('feeds.opml', Buffer.from(list))
  await host.server.controls.finishJobs()
  expect(await titlesOf(client)).toEqual(expect.arrayContaining(['Post & 53', 'Post & 54']))
  site.close()
})

test('the row of a post has the picture of its text, else the small one that comes with it', async () => {
  const client = new TestClient(host.server)
  // Names its namespace itself, as the channel of rss() declares none.
  const small = '<media:thumbnail xmlns:media="http://search.yahoo.com/mrss/" url="/small.png"/>'
  // Sixteen pixels wide, as an emoji in the text would be: no picture to show for the post.
  const emoji = '<description>A &lt;img src="/flag.png" width="16"></description>'
  const photo = `${emoji}<enclosure url="/photo.png" type="image/png" length="1"/>`
  // Both posts get the small picture. The last replace finds just the first end tag, so the text
  // and the photo go to a alone.
  const items = [item('a', { link: '/row/a' }), item('b', { link: '/row/b' })]
    .join('')
    .replaceAll('</item>', `${small}$&`)
    .replace('</item>', `${photo}$&`)
  const { type, body } = rss()
  pages['/rows.xml'] = { type, body: body.replace('</channel>', `${items}$&`) }
  const value = { created: 1, url: `${address}/rows.xml`, name: '' }
  await client.push([{ op: 'add', path: '/rssFeeds/rows', value }])
  await client.runJob('rss-import', { only: 'rows' })
  const documents = Object.values((await client.pull()).documents)
  const pictureOf = (name: string) =>
    documents.find(({ url }) => url === `${address}/row/${name}`)!.image_url
  // For a the flag is passed over and the photo goes before the thumbnail. For b, which has no
  // other picture, the thumbnail stands in.
  expect(['a', 'b'].map(pictureOf)).toEqual([`${address}/photo.png`, `${address}/small.png`])
})

test('a post has the language that it names, else that of its feed or of its words', async () => {
  const client = new TestClient(host.server)
  const languagesOf = async (id: string, language: string) => {
    const german = '<description>Das ist der Text, und er ist nicht lang.</description>'
    // Both texts are German, but the first post says that it is French, by which one sees that the
    // named language wins over the words.
    const items = [item('a', { link: `/${id}/a` }), item('b', { link: `/${id}/b` })]
      .join('')
      .replaceAll('</item>', `${german}$&`)
      .replace(
        '</item>',
        `<dc:language xmlns:dc="http://purl.org/dc/elements/1.1/">fr</dc:language>$&`,
      )
    const { type, body } = rss()
    pages[`/${id}.xml`] = { type, body: body.replace('</channel>', `${language}${items}$&`) }
    const value = { created: 1, url: `${address}/${id}.xml`, name: '' }
    await client.push([{ op: 'add', path: `/rssFeeds/${id}`, value }])
    await client.runJob('rss-import', { only: id })
    return Object.values((await client.pull()).documents)
      .filter(({ source_specific_data }) => source_specific_data?.rss_feed === id)
      .map(({ title, language }) => `${title} ${language}`)
      .sort()
  }
  // b names no language and takes that of the channel, with the region in capitals.
  expect(await languagesOf('swiss', '<language>de-ch</language>')).toEqual(['a fr', 'b de-CH'])
  // With no language in the channel either, the German words of b decide.
  expect(await languagesOf('silent', '')).toEqual(['a fr', 'b de'])
})

test('a known post with a new date hides none of the news, and brings back no older posts', async () => {
  const look = await subscribe('pinned')
  // All seven have one date, so their order in the feed decides: f and g are left out and count as
  // seen.
  expect(await look(...[...'abcdefg'].map((title) => item(title)))).toBe('abcde')
  // Known since the first look, but now dated three days after the news. If the latest known date
  // were the limit, h to n would be taken for old.
  const pinned = item('a', { day: 10 })
  const news = [...'hijklmn'].map((title) => item(title, { day: 7 }))
  // All seven news come. f was left out at the first look and x is older than what is known, so
  // neither is brought now.
  expect(await look(pinned, ...news, item('f'), item('x', { day: 1 }))).toBe('abcdehijklmn')
  // Another post may have the title and the date of one that is still there.
  expect(await look(pinned, item('n', { link: '/n2', day: 7 }), ...news)).toBe('abcdehijklmnn')
})

test('a post that its writer completes is completed until somebody opens it, and never by another one', async () => {
  const client = new TestClient(host.server)
  const value = { created: 1, url: `${address}/corrected.xml`, name: '' }
  await client.push([{ op: 'add', path: '/rssFeeds/corrected', value }])
  // The empty defaults leave the feed as it is: replaceAll then puts nothing between the
  // characters.
  const look = async (from = '', to = '') => {
    const feed = rss(1, 2)
    pages['/corrected.xml'] = { ...feed, body: feed.body.replaceAll(from, to) }
    await client.runJob('rss-import', { only: 'corrected' })
    return Object.values((await client.pull()).documents)
      .filter(({ source_specific_data }) => source_specific_data?.rss_feed === 'corrected')
      .sort((a, b) => a.saved_at - b.saved_at)
  }
  const countWords = async (...change: [string, string]) =>
    (await look(...change)).map(({ word_count }) => word_count)
  const [first] = await look()
  // Post 1 counts as opened from here on, so its text has to stay as the reader saw it.
  await client.push([{ op: 'add', path: `/documents/${first!.id}/firstOpenedAt`, value: 1 }])
  // "It is over." adds three words to both posts in the feed. The unopened one goes from 93 to 96,
  // the opened one stays.
  expect(await countWords('&lt;/p&gt;', '. It is over.&lt;/p&gt;')).toEqual([93, 96])
  // Now the feed has but a few words of each. A text that shrinks doesn't replace the longer one.
  expect(await countWords('and so on', '')).toEqual([93, 96])
  // Longer than before, but no completion of the known text: a notice put in front of it thirty
  // times is not taken over.
  expect(await countWords('Text', `${'For members only. '.repeat(30)}`)).toEqual([93, 96])
})

test('breaking news that begin with nothing but their headline get their text as the feed has it', async () => {
  const client = new TestClient(host.server)
  const look = await subscribe('breaking')
  // Gives the same four posts with the texts in their order, so that two looks differ by nothing
  // but the texts.
  const write = (texts: string[]) =>
    [...'abcd'].map((title, index) =>
      item(title).replace('</item>', `<description>${texts[index]}</description></item>`),
    )
  // No text, an announcement, the title repeated, and a real sentence.
  await look(...write(['', 'More soon.', 'c', 'Two sailors of the Anna are missing.']))
  // The new text shares hardly a word with what was there, so it would not pass for a correction
  // of d.
  await look(...write(Array(4).fill('All who were on board have been found alive.')))
  const posts = Object.values((await client.pull()).documents)
    .filter(({ source_specific_data }) => source_specific_data?.rss_feed === 'breaking')
    .map(({ title, summary }) => `${title}: ${summary?.slice(0, 3)}`)
  // The first three letters of the summary tell which text is there. The first three posts had
  // nothing to lose and take the new one; d keeps its own.
  expect(posts.sort()).toEqual(['a: All', 'b: All', 'c: All', 'd: Two'])
})

// Each case has the post before and after as "title|text", and whether the second look should
// change it. Markup is escaped, as it stands within the XML of the description.
test.each([
  ['a headline', 'Three hurt|Nobody was inside.', 'Five hurt|Nobody was inside.', true],
  [
    'a word of short news',
    'Bus|It leaves at seven, as always.',
    'Bus|It leaves at eight, as always.',
    true,
  ],
  ['a picture that comes later', 'Match|Two all.', 'Match|Two all. &lt;img src="/1.png">', true],
  [
    'a sound that has moved',
    'Talk|Of boats. &lt;audio src="/old.mp3">&lt;/audio>',
    'Talk|Of boats. &lt;audio src="/new.mp3">&lt;/audio>',
    true,
  ],
  ['a number', 'Tides|Read by 12 of us so far.', 'Tides|Read by 13 of us so far.', true],
  ['another story', 'Tides|They come twice a day.', 'Tides|All who were on board are safe.', false],
])('a look at a feed brings corrections at once: %s', async (name, before, after, isBrought) => {
  const client = new TestClient(host.server)
  const id = name.replaceAll(' ', '-')
  const look = await subscribe(id)
  const find = async (post: string, day: number) => {
    const [title, text] = post.split('|')
    const content = `<description>${text}</description></item>`
    // Link and id stay the same from look to look, so the post is known by them. A second post,
    // which never changes, stands beside it.
    await look(item(title!, { link: `/${id}`, id, day }).replace('</item>', content), item('other'))
    const { documents } = await client.pull()
    const found = Object.values(documents).filter(({ url }) => url?.endsWith(`/${id}`))
    // A correction has to change the known document and must not add another.
    expect(found).toHaveLength(1)
    // Of the data of the source only the time of the last parsing is kept, since it tells whether
    // the post was brought anew.
    const { source_specific_data, ...fields } = found[0]!
    return { ...fields, at: source_specific_data?.reparsed_at }
  }
  const first = await find(before, 6)
  const second = await find(after, 7)
  // The date moves from day 6 to day 7 in all cases. In that of another story this is not enough
  // to bring the text, and the time stays.
  expect(second.at !== first.at).toBe(isBrought)
  // Numbers that go on changing are only followed from time to time.
  expect(await find(after.replace('13', '14'), 7)).toEqual(second)
})

test('the latest of several posts that have one address leaves the earlier ones as they are', async () => {
  const look = await subscribe('hourly')
  for (const titles of ['a', 'ab', 'abc']) {
    // The feed holds just the latest post, at one link for all, but with a new id each time. The
    // hours go from 11:00 to 13:00 by the number of titles.
    const latest = item(titles.at(-1)!, { link: '/now', id: titles.at(-1)! })
      .replace('09:00', `1${titles.length}:00`)
      .replace('</item>', '<description>News every hour.</description></item>')
    expect(await look(latest)).toBe(titles)
    // The same feed once more: the earlier posts, which share its link, must not be taken for it
    // and come again.
    expect(await look(latest)).toBe(titles)
  }
})

test('a podcast that moves to another host can still be heard', async () => {
  const client = new TestClient(host.server)
  const look = await subscribe('podcast')
  const listSounds = async (from: string) => {
    // The ids stay, while the links and the addresses of the sounds both carry the name of the
    // host.
    const episodes = ['Reefs', 'Tides'].map((title) =>
      item(title, { link: `/${from}/${title}`, id: title }).replace(
        '</item>',
        `<description>Of ${title} and boats.</description><enclosure url="/${from}/${title}.mp3" type="audio/mpeg" length="1"/>$&`,
      ),
    )
    // After the move these still have to be the same two posts, no new ones.
    expect(await look(...episodes)).toBe('ReefsTides')
    const { documents } = await client.pull()
    const ids = Object.values(documents)
      .filter(({ source_specific_data }) => source_specific_data?.rss_feed === 'podcast')
      .map(({ parsed_doc_id }) => parsed_doc_id)
    const texts = await client.get<{ data: { html: string }[] }>(
      `/ombrel/api/documents/content?filter%5Bid%5D=${ids.join()}`,
    )
    // Leaves the host out of the address, and sorts, so that the order of the answer doesn't
    // matter.
    return texts.data.map(({ html }) => /\/\w+\/\w+\.mp3/.exec(html)?.[0]).sort()
  }
  expect(await listSounds('old')).toEqual(['/old/Reefs.mp3', '/old/Tides.mp3'])
  // The texts are unchanged, so it is the moved sound alone that has to bring the new content.
  expect(await listSounds('new')).toEqual(['/new/Reefs.mp3', '/new/Tides.mp3'])
})

test('a feed that changes all its links brings no second copies, but what is new', async () => {
  const look = await subscribe('renamed')
  expect(await look(...[...'abcdefg'].map((title) => item(title)))).toBe('abcde')
  // The links change at both visits, so the second has to recognise posts whose links have changed
  // once already.
  for (const visit of [1, 2]) {
    const posts = [...'habcdefg'].map((title) => item(title, { link: `/${title}?visit=${visit}` }))
    // h is the one new post. f and g, left out at the first look, stay away under their new links
    // too.
    expect(await look(...posts)).toBe('abcdeh')
  }
})

// Each case rewrites a post as the new site would write it. The first look has the posts as they
// were, so that the two differ in this way besides links and ids.
test.each<[string, (item: string) => string]>([
  ['days without a time', (it) => it.replace('09:17:33', '00:00:00')],
  ['times without seconds', (it) => it.replace('17:33', '17:00')],
  ['times of another zone', (it) => it.replace('09:17', '19:17')],
  ['typographic signs', (it) => it.replace("'", '’')],
])(
  'a relaunched site with new links, new ids and %s brings only what is new',
  async (name, write) => {
    const look = await subscribe(`relaunched-${name.replaceAll(' ', '-')}`)
    const post = (title: string, id: string) => {
      // From the letter: a is 97 and gets day 7, f gets day 12. Later letters are newer.
      const day = title.charCodeAt(0) - 90
      // A time with odd minutes and seconds, so that the cases have something to cut off or shift.
      return item(`${title}'s`, { link: `/${id}`, id, day }).replace('09:00:00', '09:17:33')
    }
    const publish = (titles: string) =>
      look(...[...titles].map((title) => write(post(title, `${name}/${title}`))))
    // Four posts, fewer than the limit of a first look, so all of them are known afterwards.
    await look(...[...'dcba'].map((title) => post(title, title)))
    const count = async (titles: string) =>
      (await publish(titles)).match(/[a-z](?=['’])/g)?.join('')
    expect(await count('edcba')).toBe('abcde')
    // One more look at the new site, where e is known by its new form alone.
    expect(await count('fedcba')).toBe('abcdef')
  },
)

test('posts that keep their links, but have other ids and times since the site was relaunched, come once', async () => {
  const look = await subscribe('relaunched')
  // The day follows the letter, from 7 for a to 16 for j, so that each post has its own date.
  const post = (title: string) => item(title, { id: title, day: title.charCodeAt(0) - 90 })
  await look(...[...'dcba'].map(post))
  let titles = 'dcba'
  for (const next of 'efghij') {
    titles = next + titles
    // All posts are an hour later and their ids begin with "new/", while the links stay as item
    // makes them. From the second round on, some posts are known in their new form and others from
    // before the relaunch.
    const posts = [...titles].map((it) =>
      post(it).replace('09:00:00', '10:00:00').replace('"false">', '$&new/'),
    )
    // In each round one new post is added and no known one is doubled.
    expect(await look(...posts)).toBe([...titles].sort().join(''))
  }
})

// Each case has the items of several looks, one list for each, and the titles that should be there
// after the last. A letter that occurs twice there stands for two posts that are rightly kept
// apart.
test.each<[string, string[][], string]>([
  [
    'the link of the last one',
    [6, 7, 8].map((day) => [item(`p${day}`, { link: '/today', day, id: `${day}` })]),
    'p6p7p8',
  ],
  [
    'the link and the title of the last one',
    [6, 7, 8].map((day) => [item('p', { link: '/today', day, id: `${day}` })]),
    'ppp',
  ],
  [
    'the link and the id of the last one',
    [6, 7, 8].map((day) => [item(`p${day}`, { link: '/today', day, id: '1' })]),
    'p6p7p8',
  ],
  [
    'a corrected title, which its link follows',
    [[item('a', { id: '1' })], [item('b', { id: '1' }), item('c', { id: '2' })]],
    'ac',
  ],
  [
    'a corrected title, which its link and its id follow, but for their number',
    ['a13283610', 'b13283610 c13283611'].map((posts) =>
      posts.split(' ').map((it) => {
        // "b13283610" becomes /b-13283610. It shares the number of a, so it is a under a corrected
        // title and adds nothing; c has the next number and is new.
        const link = `/${it[0]}-${it.slice(1)}`
        return item(it[0]!, { link, id: link })
      }),
    ),
    'ac',
  ],
  [
    'the number of another one, which is still there',
    ['a', 'ab'].map((titles) =>
      [...titles].map((title) => item(title, { link: `/news-13283610#${title}`, id: title })),
    ),
    'ab',
  ],
  [
    'the day at the end of its link, as another one',
    ['a', 'ab'].map((titles) =>
      [...titles].map((title) => item(title, { link: `/${title}-20250106`, id: title })),
    ),
    'ab',
  ],
  [
    'an id, and a link that counts visits',
    [1, 2, 3].map((visit) =>
      [...'ab'].map((title) => item(title, { link: `/${title}?${visit}`, day: 0, id: title })),
    ),
    'ab',
  ],
  [
    'an id that changes at every look',
    [
      [...'ab'].map((title) => item(title, { id: `${title}1` })),
      [...'abc'].map((title) => item(title, { id: `${title}2` })),
      // Corrected, with a new date.
      [item('d', { id: 'a3', link: '/changing/a', day: 8 }), item('b', { id: 'b3' })],
    ],
    'bcd',
  ],
  [
    'an id that counts its corrections',
    [
      [...'abc'].map((title) => item(title, { id: `${title}#0` })),
      [item('a', { id: 'a#1', day: 7 }), item('b', { id: 'b#0' }), item('c', { id: 'c#0' })],
      [
        item('a', { id: 'a#2', day: 8 }),
        item('corrected', { id: 'b#1', day: 8, link: '/changing/b' }),
        item('c', { id: 'c#0' }),
      ],
    ],
    'accorrected',
  ],
  [
    'the number of its issue in its id',
    ['a', 'ba', 'cba'].map((titles) =>
      [...titles].map((title) => {
        // a is number 7 and b number 8. The ids differ by nothing but the number, and so do the
        // posts' dates, yet each is an issue of its own.
        const number = title.charCodeAt(0) - 90
        return item(title, { id: `letter#${number}`, day: number })
      }),
    ),
    'abc',
  ],
  [
    'the link and the title of one from last week',
    [3, 4, 5, 6, 7, 8].map((today) =>
      [today, today - 1, today - 2].map((day) => item('abcd'[day % 4]!, { id: `${day}`, day })),
    ),
    'aabbccdd',
  ],
  [
    'the link and the title of yesterday',
    [6, 7, 8].map((day) => [
      item('b', { id: `b#202501${day}0`, day }),
      ...[...'ac'].map((title) => item(title, { id: title, day: 5 })),
    ]),
    'abbbc',
  ],
  [
    'the title of an hour ago, as have all others',
    [9, 10, 11].map((hour) =>
      [...'abc'].map((title) => {
        const id = `${title}-${hour}`
        // padStart makes "9:00" into "09:00". All three titles come back each hour with new links,
        // ids and times, so three looks give nine posts.
        return item(title, { link: `/${id}`, id }).replace('09:00', `${hour}:00`.padStart(5, '0'))
      }),
    ),
    'aaabbbccc',
  ],
  [
    'the title of yesterday and a day to come, as have forecasts',
    [0, 1, 2].map((today) =>
      [...'abcd'].map((title, index) => {
        const id = `${title}-${today}`
        // The dates lie ahead by the place in the list. At the second look a has the date that b
        // had at the first, so neither date nor title alone tells these posts apart.
        const date = new Date(Date.now() + (today + index) * 86_400_000).toUTCString()
        return item(title, { link: `/${id}`, id }).replace('6 Jan 2025 09:00:00 GMT', date)
      }),
    ),
    'aaabbbcccddd',
  ],
  [
    'the year that has just ended',
    ['abcde', 'fabcde', 'gfabcde'].map((titles) =>
      [...titles].map((title) => item(title).replace('2025', title > 'e' ? '2024' : '2025')),
    ),
    'abcdefg',
  ],
  [
    'its place for an id',
    ['cba', 'dcb', 'edc'].map((titles) =>
      [...titles].map((title, index) =>
        item(title, { id: `${index}`, day: title.charCodeAt(0) - 90 }),
      ),
    ),
    'abcde',
  ],
  [
    'its place for an id, and the date of all others',
    ['cba', 'dcb', 'edc'].map((titles, issue) =>
      [...titles].map((title, index) => item(title, { id: `top-${index + 1}`, day: issue + 6 })),
    ),
    'abcde',
  ],
  [
    'an older date than all before, or none',
    [
      [item('a')],
      [item('b', { day: 1 }), item('a')],
      [item('c').replace('6 Jan 2025 09', '1 Jan 1970 00'), item('b', { day: 1 }), item('a')],
    ],
    'abc',
  ],
  [
    'the id of all others',
    ['a', 'ba', 'cba'].map((titles) =>
      [...titles].map((title) => item(title, { id: '1', day: title.charCodeAt(0) - 90 })),
    ),
    'abc',
  ],
])('each post comes once where it has %s', async (name, looks, titles) => {
  // Names of cases have spaces and commas, which are taken out for use as a path and an id.
  const look = await subscribe(name.replaceAll(/\W/g, ''))
  let found = ''
  // The looks share one subscription, so each meets what the ones before have left.
  for (const items of looks) {
    found = await look(...items)
  }
  expect(found).toBe(titles)
})

test("today's issue of a daily column comes although its site has been relaunched, if need be with those before", async () => {
  const look = await subscribe('column')
  // Each post is written as its day and its title: "8d" is d on day 8. The prefix goes into ids
  // and links, so that a relaunch changes both, and the hour changes the time.
  const list = (posts: string, hour: string, id = '') =>
    posts
      .split(' ')
      .map((it) =>
        item(it[1]!, { day: Number(it[0]), id: id + it, link: `/column/${id}${it}` }).replace(
          '09',
          hour,
        ),
      )
  // Five of the six come: "4e" is the oldest and is left out.
  expect(await look(...list('8d 8c 7d 6b 5a 4e', '09'))).toBe('abcdd')
  // Two more of d: the issue of day 9, and that of day 7 a second time, which is accepted here so
  // that the new one isn't missed. Those of a, b and c are recognised.
  expect(await look(...list('9d 8c 7d 6b 5a 4e', '10', 'new'))).toBe('abcdddd')
})

test('a subscription from before seen posts were noted goes on from the day of its last look', async () => {
  const look = await subscribe('earlier', { last_updated: Date.UTC(2025, 0, 7, 12) })
  // Seven posts at nine o'clock, three hours before the last look at noon. They come all the same,
  // since the day of that look counts and not its hour.
  const news = [...'abcdefg'].map((title) => item(title, { day: 7 }))
  // More than five, so this isn't treated as a first look. x is from the day before and stays out.
  expect(await look(...news, item('x'))).toBe('abcdefg')
})

test('a post that somebody has annotated outlives its subscription, and is no new one in the next', async () => {
  const client = new TestClient(host.server)
  const value = { created: 1, url: `${address}/annotated.xml`, name: '' }
  const ending: PatchOperation = { op: 'remove', path: '/rssFeeds/annotated' }
  pages['/annotated.xml'] = rss(81, 82)
  const subscribe = async (id: string) => {
    await client.push([{ op: 'add', path: `/rssFeeds/${id}`, value }])
    await client.runJob('rss-import', { only: id })
  }
  // Sorted by address, so that 81 comes before 82 in the lists compared below.
  const listPosts = async () =>
    Object.values((await client.pull()).documents)
      .filter(({ url }) => /posts\/8\d$/.test(url ?? ''))
      .sort((a, b) => (a.url! < b.url! ? -1 : 1))
  const places = async () => (await listPosts()).map((it) => it.triage_status)
  await subscribe('annotated')
  const { id } = (await listPosts())[0]!
  // The note has to be there before the subscription ends, or the post would go with it.
  await client.push([{ op: 'add', path: `/documents/${id}/notes`, value: 'To keep' }], [ending])
  // 82, which has no note, is gone. 81 moves from the feed to the archive.
  expect(await places()).toEqual(['archive'])
  await subscribe('again')
  // Another subscription to the same feed brings 82 back, but finds 81 in the archive and makes no
  // second copy.
  expect(await places()).toEqual(['archive', 'feed'])
  await client.push([{ op: 'remove', path: `/documents/${id}/saved_from_feed_at` }])
  await client.push([{ op: 'add', path: '/rssFeeds/annotated', value }])
  // The old subscription returns under its own id, and 81 no longer has the mark of having been
  // saved from the feed, so it goes back there.
  expect((await client.pull()).documents[id]).toMatchObject({ triage_status: 'feed' })
})

test('posts that nobody has saved go with their subscription, and come back with it', async () => {
  const client = new TestClient(host.server)
  const value = { created: 1, url: `${address}/ended.xml`, name: '' }
  const subscription: PatchOperation = { op: 'add', path: '/rssFeeds/ended', value }
  const ending: PatchOperation = { op: 'remove', path: '/rssFeeds/ended' }
  pages['/ended.xml'] = rss(31, 32, 33, 34)
  await client.push([subscription])
  await client.runJob('rss-import', { only: 'ended' })
  const listPosts = async () =>
    Object.values((await client.pull()).documents).filter(({ url }) =>
      /posts\/3\d$/.test(url ?? ''),
    )
  const titles = async () => (await listPosts()).map(({ title }) => title!.slice(-2)).sort()
  // Taken while all four are there: find draws on it later for the fields of posts that have since
  // been deleted.
  const posts = await listPosts()
  const find = (number: number) => posts.find(({ url }) => url?.endsWith(`${number}`))!
  const pathOf = (number: number) => `/documents/${find(number).id}`
  // 31 is saved and 32 is deleted by the reader before the subscription ends; 33 is deleted after
  // that, as part of the ending.
  await client.push(
    [{ op: 'replace', path: `${pathOf(31)}/triage_status`, value: 'later' }],
    [{ op: 'remove', path: pathOf(32) }],
    [ending],
    // The app deletes those that it knows.
    [{ op: 'remove', path: pathOf(33) }],
  )
  expect(await titles()).toEqual(['31'])

  await client.push([subscription], [{ op: 'add', path: pathOf(33), value: find(33) }])
  // 34 comes back without the app having sent it, and 33 too. 32 was deleted while the
  // subscription was still running and stays so.
  expect(await titles()).toEqual(['31', '33', '34'])

  // Restored from the Trash.
  await client.push([ending], [{ op: 'add', path: pathOf(33), value: find(33) }])
  // 33 is put back after the ending, so it stays without its subscription, while 34 goes with it
  // once more.
  expect(await titles()).toEqual(['31', '33'])
})

test('who subscribes again gets no second copy of what was saved from the feed', async () => {
  const client = new TestClient(host.server)
  const url = `${address}/again.xml`
  pages['/again.xml'] = rss(21, 22, 23)
  const subscribe = async (id: string) => {
    await client.push([
      { op: 'add', path: `/rssFeeds/${id}`, value: { created: 1, url, name: '' } },
    ])
    await client.runJob('rss-import', { triggeredByClient: true, only: id })
    const { documents } = await client.pull()
    return Object.values(documents).filter((it) => /posts\/2\d$/.test(it.url ?? ''))
  }
  // One post is kept and the other two are deleted before the first subscription ends.
  const [saved, ...others] = await subscribe('first')
  await client.push([
    { op: 'replace', path: `/documents/${saved!.id}/triage_status`, value: 'later' },
    ...others.map(({ id }) => ({ op: 'remove' as const, path: `/documents/${id}` })),
    { op: 'remove', path: '/rssFeeds/first' },
  ])
  // The saved one and the two others, which come again. A second copy of the saved one would make
  // four.
  expect(await subscribe('second')).toHaveLength(3)

  // Nor what stood between that and the newest.
  await client.push([{ op: 'remove', path: '/rssFeeds/second' }])
  // Six more posts than before, so that some lie between the saved one and the five newest.
  pages['/again.xml'] = rss(21, 22, 23, 24, 25, 26, 27, 28, 29)
  const posts = await subscribe('third')
  await client.fetch('/ombrel/api/trigger_cloud_syncs/')
  await host.server.controls.finishJobs()
  const { documents } = await client.pull()
  // The sync after the first look adds nothing: those in between count as seen.
  expect(Object.values(documents).filter(({ url }) => /posts\/2\d$/.test(url ?? ''))).toHaveLength(
    posts.length,
  )
})

test('a site is found by the feed that it names', async () => {
  // The page names three feeds: that of the comments, one that is missing and, last of all, the
  // right one.
  pages['/'] = {
    type: 'text/html',
    body: ['/comments', '/gone', '/atom']
      .map((path) => `<link rel="alternate" type="application/atom+xml" href="${path}">`)
      .join(''),
  }
  pages['/comments'] = {
    type: 'application/atom+xml',
    body: '<feed xmlns="http://www.w3.org/2005/Atom"><title>What readers say</title></feed>',
  }
  pages['/atom'] = {
    type: 'application/atom+xml',
    body: '<feed xmlns="http://www.w3.org/2005/Atom"><title>By site</title><logo>/logo.png</logo></feed>',
  }
  const client = new TestClient(host.server)
  const search = (query: string) =>
    client.get(`/ombrel/api/rss_feed_search?query=${encodeURIComponent(query)}`)
  // The first two are passed over. The logo is given as a path and comes back as a whole address.
  expect(await search(`${address}/`)).toEqual([
    {
      id: `${address}/atom`,
      url: `${address}/atom`,
      name: 'By site',
      image_url: `${address}/logo.png`,
    },
  ])
  // This page names no feed in its head, so its links are tried. The right one stands last, after
  // one of another site, one of comments and one that is no feed.
  const links = ['https://other.example/feed', '/a-post/comments/feed', '/us', '/atom']
  pages['/a-post/comments/feed'] = pages['/comments']
  pages['/about'] = {
    type: 'text/html',
    body: links.map((it) => `<a href="${it}">${it}</a>`).join(),
  }
  expect(await search(`${address}/about`)).toMatchObject([{ url: `${address}/atom` }])
  // Has no dot and so is never fetched: the match comes from the names of known feeds.
  expect(await search('slow atlas')).toHaveLength(1)
  // A page that can't be found gives an empty list, not an error.
  expect(await search(`${address}/missing`)).toEqual([])

  const { fetch } = globalThis
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, options) =>
    fetch(String(url).replace('https://xn--bcher-kva.example', address), options),
  )
  expect(await search('bücher.example')).toMatchObject([{ url: `${address}/atom` }])
})

test('who subscribes by a site has the feed that it names, and no other one that the address names later', async () => {
  const naming = (path: string) => ({
    type: 'text/html',
    body: `<link rel="alternate" type="application/rss+xml" href="${path}">`,
  })
  pages['/own.xml'] = rss(51, 52)
  // Has the posts of the own feed and four more, so that a wrong switch would show in the number
  // of posts as well as in the address.
  pages['/main.xml'] = rss(51, 52, 61, 62, 63, 64)
  pages['/site.xml'] = naming('/own.xml')
  const client = new TestClient(host.server)
  const value = { created: 1, url: `${address}/site.xml`, name: '' }
  await client.push([{ op: 'add', path: '/rssFeeds/site', value }])
  const look = async () => {
    await client.fetch('/ombrel/api/trigger_cloud_syncs/')
    await host.server.controls.finishJobs()
    const { documents, rssFeeds } = await client.pull()
    const posts = Object.values(documents).filter(
      ({ source_specific_data }) => source_specific_data?.rss_feed === 'site',
    )
    // The address shows which feed the subscription follows, the number which posts it has
    // brought.
    return [rssFeeds!['site']!.url, posts.length]
  }
  // The first look has put the address of the feed in place of that of the site.
  expect(await look()).toEqual([`${address}/own.xml`, 2])

  // To sign in to a network, for one.
  pages['/own.xml'] = naming('/main.xml')
  // A page now stands where the feed was. The subscription doesn't follow it to the other feed,
  // but keeps its address and its posts.
  expect(await look()).toEqual([`${address}/own.xml`, 2])
  pages['/own.xml'] = rss(51, 52, 53)
  // As soon as the feed is back, the look goes on with its new post.
  expect(await look()).toEqual([`${address}/own.xml`, 3])

  // Given by the address of the site again, so it turns out to be a known feed only when it is
  // read.
  await client.push([{ op: 'add', path: '/rssFeeds/twin', value }])
  expect(await look()).toEqual([`${address}/own.xml`, 3])
  // It has joined the first one, which is why its own id is gone.
  expect((await client.pull()).rssFeeds).not.toHaveProperty('twin')

  // As it was before its first look, by the undo of an unsubscribing.
  await client.push([{ op: 'replace', path: '/rssFeeds/site', value }])
  // The look has to find the feed by the site once more, and to recognise the three posts although
  // the subscription no longer says that it has seen them.
  expect(await look()).toEqual([`${address}/own.xml`, 3])
})

test('a feed is read although it calls itself HTML and its posts name themselves in odd ways', async () => {
  // Over a thousand characters, to check that a link of such length is still recognised at a
  // second look.
  const long = `/posts/long?${'x'.repeat(1100)}`
  // The first post has no link, just a guid that is an address; the second has a relative link.
  // The type is that of a page, so the body has to tell that it is a feed.
  pages['/Feed.XML'] = {
    type: 'text/html',
    body: `<rss version="2.0"><channel><title>Odd</title>
<item><title>By id</title><guid>${address}/posts/id</guid><description>&lt;a href="more"&gt;More&lt;/a&gt;&lt;img src="/a.png"&gt;</description></item>
<item><title>Long</title><link>${long}</link></item></channel></rss>`,
  }
  const client = new TestClient(host.server, 'staff@ombrel.example')
  const url = `${address}/Feed.XML`
  expect(
    await client.get(`/ombrel/api/rss_feed_search?query=${encodeURIComponent(url)}`),
  ).toMatchObject([{ url }])

  await client.push([{ op: 'add', path: '/rssFeeds/odd', value: { created: 1, url, name: '' } }])
  await client.runJob('rss-import', { only: 'odd' })
  // Nothing has changed since the look before, so neither post may come twice.
  await client.runJob('rss-import', { only: 'odd' })
  expect((await titlesOf(client)).sort()).toEqual(['By id', 'Long'])

  const { documents } = await client.pull()
  const byId = Object.values(documents).find(({ title }) => title === 'By id')!
  // The guid has become the address of the post, and the picture is found in its text.
  expect(byId).toMatchObject({ url: `${address}/posts/id`, image_url: `${address}/a.png` })
  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${byId.parsed_doc_id}`,
  )
  // "more" is resolved against the post at /posts/id, which gives /posts/more.
  expect(data[0]!.html).toContain(`href="${address}/posts/more"`)
})

test('known feeds leave out the sites that have none', async () => {
  const client = new TestClient(host.server)
  // Two domains in one parameter, parted by an encoded comma.
  const { data } = await client.get<{ data: { domain: string }[] }>(
    '/ombrel/api/known_rss_feeds?filter%5Bdomain%5D=slowatlas.example%2Cnone.example',
  )
  expect(data.map(({ domain }) => domain)).toEqual(['slowatlas.example'])
})

test('a feed that a saved page names is known to its account alone', async () => {
  const [client, other] = [
    new TestClient(host.server),
    new TestClient(host.server, 'edge@ombrel.example'),
  ]
  // The token makes this an address for one reader, which is why it must not turn up in another
  // account.
  const url = 'https://forge.example/me.atom?token=secret'
  const html = `<title>Mine</title><link rel="alternate" type="application/atom+xml" href="${url}">
<article><h1>Mine</h1>${'<p>Nobody else sees this page, nor what it names.</p>'.repeat(20)}</article>`
  // Two hosts name the same feed, which the search at the end has to list once.
  for (const host of ['forge.example', 'blog.forge.example']) {
    const page = { id: host, category: 'article', saved_at: 1, url: `https://${host}/me` }
    await client.push([{ op: 'add', path: `/documents/${host}`, value: page }])
    // The page is handed over with the job, so nothing has to be fetched from these hosts.
    await client.runJob('parse-new-document', { docId: host, large: { html } })
  }
  for (const path of [
    'suggested_feeds',
    'rss_feed_search?query=forge',
    'known_rss_feeds?filter%5Bdomain%5D=forge.example',
  ]) {
    // Compared as text, so that the address would be noticed in any field of the answer.
    const ask = async (who: TestClient) => (await who.fetch(`/ombrel/api/${path}`)).text()
    expect(await ask(client)).toContain(url)
    // Asks for less than the address: not even the name of the host may show up.
    expect(await ask(other)).not.toContain('forge')
  }
  // The feed is known by both hosts, and is counted once by its address.
  expect(await client.get('/ombrel/api/rss_feed_search?query=forge')).toHaveLength(1)
})

test('of two sites on one host, each page is known by its own feed, and the host by none', async () => {
  const client = new TestClient(host.server)
  const sites = ['engines', 'garden']
  for (const id of sites) {
    const url = `https://pages.example/${id}`
    // The feed is named by a path, from which the whole address has to be made, and the site by
    // its own name, which becomes that of the feed.
    const html = `<title>Post</title><meta property="og:site_name" content="${id}">
<link rel="alternate" type="application/rss+xml" href="/${id}/feed.xml">
<article>${'<p>A post of one of the two, in a few words.</p>'.repeat(20)}</article>`
    const page = { id, category: 'article', saved_at: 1, url }
    await client.push([{ op: 'add', path: `/documents/${id}`, value: page }])
    await client.runJob('parse-new-document', { docId: id, large: { html } })
  }
  const { documents } = await client.pull()
  expect(sites.map((id) => documents[id]!.source_specific_data?.site_feed)).toEqual(
    sites.map((id) => ({ url: `https://pages.example/${id}/feed.xml`, name: id })),
  )
  const known = '/ombrel/api/known_rss_feeds?filter%5Bdomain%5D=pages.example'
  // Two feeds share the host, so neither may be suggested for it, although each page keeps its
  // own.
  expect(await client.get(known)).toMatchObject({ data: [] })
})

test('the server looks at the feeds by itself, but only for those who still use an app', async () => {
  pages['/watched.xml'] = rss(1)
  const value = { created: 1, url: `${address}/watched.xml`, name: '' }
  // Undefined leaves the client with its default account. Both accounts have the same subscription
  // and differ just in their visits.
  const clients = ['staff@ombrel.example', undefined].map(
    (email) => new TestClient(watchingHost.server, email),
  )
  for (const client of clients) {
    await client.push([{ op: 'add', path: '/rssFeeds/watched', value }])
  }
  // Only this account makes the call that notes a visit, which also brings the first post.
  await clients[1]!.fetch('/ombrel/api/trigger_cloud_syncs/')
  await watchingHost.server.controls.finishJobs()
  // Takes the place of the first post. From here on nobody asks for a look, so it has to come from
  // the server itself.
  pages['/watched.xml'] = rss(2)
  await vi.waitFor(async () => expect(await titlesOf(clients[1]!)).toHaveLength(2))
  // Checked once the other account has its news, so the server has had its chance to look here
  // too.
  expect(await titlesOf(clients[0]!)).toEqual([])

  // Also through a long journey or illness.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 150 * 86_400_000 })
  // Only the date is faked, so the timers of the server go on running. Real time has to return
  // even if the wait below fails.
  onTestFinished(() => void vi.useRealTimers())
  pages['/watched.xml'] = rss(3)
  await vi.waitFor(async () => expect(await titlesOf(clients[1]!)).toHaveLength(3))
})

test.each([
  ['for good', 301, 'ab'],
  ['for a while', 302, 'a'],
])('a feed that has moved %s is read where it is', async (_, status, titles) => {
  const [path, newPath] = [`/moved-${status}.xml`, `/new-${status}.xml`]
  const look = await subscribe(`moved-${status}`)
  await look(item('a'))
  redirects[path] = [status, newPath]
  // A copy, so that what is added at the new path doesn't show up at the old one.
  pages[newPath] = { ...pages[path]! }
  // Empties the feed at the old path, but the redirect is asked first, so what is read is the new
  // one.
  await look()
  // Published at the new path alone: whether b comes tells which address the subscription follows.
  pages[newPath].body = pages[newPath].body.replace('</channel>', `${item('b')}$&`)
  // The old path answers by itself again. If the move was for good, the new address has to have
  // been stored by now; if for a while, the old one is read and b is never seen.
  delete redirects[path]
  expect(await look(item('a'))).toBe(titles)
})

test('who subscribes to a feed once more, by an address that leads to it, gets no second copies', async () => {
  const look = await subscribe('direct')
  await look(item('a'))
  redirects['/detour.xml'] = [301, '/direct.xml']
  // The look finds the feed that the direct subscription has already, so nothing is filed under
  // the second id.
  expect(await (await subscribe('detour'))()).toBe('')
})

test('a feed that was typed without its scheme is the one that a list names, and is asked at its whole address', async () => {
  const url = `${address}/typed.xml`
  await (await subscribe('typed', { url: url.replace('http://', '') }))(item('a'))
  // The list has the whole address and still leads to the same subscription, whose own address has
  // its scheme by now.
  expect(await importFolders({ Typed: '/typed.xml' })).toEqual({ Typed: ['/typed.xml'] })
  const again = await subscribe('typed2', { url: url.replace('http://', '') })
  expect(await again()).toBe('')
  const { rssFeeds = {} } = await new TestClient(host.server).pull()
  // Of the three ways to subscribe, one subscription has come, under the first id.
  const ids = Object.keys(rssFeeds).filter((id) => rssFeeds[id]!.url.endsWith('/typed.xml'))
  expect(ids).toEqual(['typed'])
})

/** Imports a list with each address in the folder of that name, and gives by folder the subscriptions in it. */
async function importFolders(urls: Record<string, string>) {
  const client = new TestClient(host.server)
  const outlines = Object.entries(urls).map(
    ([name, path]) =>
      `<outline text="${name}"><outline title="${path}" xmlUrl="${address}${path}"/></outline>`,
  )
  const list = `<opml version="1.0"><body>${outlines.join('')}</body></opml>`
  // The upload is answered before the feeds are read, so the jobs have to finish before the
  // folders are looked at.
  expect((await client.upload('feeds.opml', Buffer.from(list))).status).toBe(200)
  await host.server.controls.finishJobs()
  const { rssFeeds = {}, rssFoldersAndItems, filteredViews = {} } = await client.pull()
  return Object.fromEntries(
    rssFoldersAndItems.flatMap((entry) => {
      // Entries come in several forms, and not all of them have items or a view, so each is asked
      // for the field first.
      const items = 'childrenRssItems' in entry ? entry.childrenRssItems : []
      const view = 'filteredViewId' in entry ? filteredViews[entry.filteredViewId] : undefined
      const ids = items.map(({ rssSourceId }) => rssSourceId)
      // The query of a folder has to name exactly its feeds, in their order. A subscription that
      // has joined another one must leave no id behind here.
      expect(view?.query).toBe(`feed:true AND ${ids.map((id) => `rssSource:"${id}"`).join(' OR ')}`)
      // Folders from other imports are checked above too, but left out of the result.
      return view && view.name in urls
        ? [[view.name, ids.map((id) => rssFeeds[id]?.url.replace(address, ''))]]
        : []
    }),
  )
}

test('a feed that is called by its address, password and all, gets its own name', async () => {
  // Puts a name and a password between the scheme and the host.
  const url = `${address}/paid.xml`.replace('//', '//bob:secret@')
  await (await subscribe('paid', { url, name: url }))(item('a'))
  // The address keeps its password, as the feed needs it, but the name, which is shown, is taken
  // from the feed.
  expect((await new TestClient(host.server).pull()).rssFeeds?.['paid']).toMatchObject({
    url,
    name: 'News',
  })
})

test('a new subscription that leads to a known feed joins it, with its place; two that are known stay', async () => {
  const elder = await subscribe('elder', { name: 'Mine' })
  const heir = await subscribe('heir', { created: 2 })
  await elder(item('a'))
  // Both have brought posts of their own before they meet, which makes them known feeds.
  expect(await heir(item('b'))).toBe('b')
  redirects['/elder.xml'] = [301, '/heir.xml']
  await elder()
  // The elder now leads to the address of the heir. Neither is dropped, as each has its own posts
  // and settings.
  expect(Object.keys((await new TestClient(host.server).pull()).rssFeeds ?? {})).toEqual(
    expect.arrayContaining(['elder', 'heir']),
  )
  redirects['/late.xml'] = [301, '/alone.xml']
  // The feed is known here before any list leads to it by the other address.
  await (await subscribe('alone'))(item('c'))
  // The list makes a new subscription with nothing of its own yet. It gives way to the known one,
  // which takes its place in the folder.
  expect(await importFolders({ Night: '/late.xml' })).toEqual({ Night: ['/alone.xml'] })
  // The same list under another folder, to show that this works again for a feed that is filed
  // already.
  expect(await importFolders({ Dawn: '/late.xml' })).toEqual({ Dawn: ['/alone.xml'] })
})

test('a list that has a feed by its old and by its new address files one subscription in both folders', async () => {
  pages['/here.xml'] = rss(1)
  redirects['/there.xml'] = [301, '/here.xml']
  // Both entries turn out to be one feed once the first is read. Each folder has to keep its place
  // for it, whichever of the two subscriptions remains.
  expect(await importFolders({ Morning: '/there.xml', Evening: '/here.xml' })).toEqual({
    Morning: ['/here.xml'],
    Evening: ['/here.xml'],
  })
})
