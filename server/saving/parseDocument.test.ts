/*
 * Runs a server beside a small site, saves addresses through the API and checks which documents,
 * titles and texts come of it. The site hands each request to `answer`, which a test may swap at
 * any time, and notes its path in `asked`. Reading goes on after the API has replied, so a test
 * waits with finishJobs or a poll before it looks. The lists of pauses and the clock are shared
 * too, which is why a test that fills the long pauses empties them again.
 */
import type { RequestListener } from 'node:http'
import { setTimeout } from 'node:timers/promises'
import { difference, pick, sortBy } from 'lodash-es'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import type { Document } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'

/**
 * Both lists are handed over once, here, so tests change what is in them and don't put another
 * array in their place.
 */
const retryPauses: number[] = []
const longPauses: number[] = []
const host = provideTestServer({ retryPauses, longPauses })

let answer: RequestListener
const asked: string[] = []
const site = await serveSite((request, response) => {
  // The path is noted before the answer is given, so a listener that counts tries in `asked`
  // counts the present one as well: at a first request it finds 1, not 0.
  asked.push(request.url!)
  answer(request, response)
})
/**
 * Nine sentences of six words make the 54 words that a later test looks for. The article is left
 * open, which an HTML parser closes at the end.
 */
const page = `<title>Here</title><article>${'<p>A page that took its time.</p>'.repeat(9)}`
const open: RequestListener = (_, response) => {
  response.setHeader('content-type', 'text/html').end(page)
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Takes out up to nine old pauses and puts three short ones in, in the same array, since some
  // tests empty it or make its first pause very long. The long pauses are not reset here.
  retryPauses.splice(0, 9, 50, 100, 200)
  asked.length = 0
})
// Without this, a job left over from one test could ask the site while the next has set its own
// answer, and add to its `asked`.
afterEach(() => host.server.controls.finishJobs())

/**
 * The title column stays empty in these lines, so a title has to come from the page or its
 * address.
 */
const importList = (paths: string[]) => {
  const lines = paths.map((path) => `${site.address}${path},,`)
  return new TestClient(host.server).upload(
    'l.csv',
    Buffer.from(['URL,Title,', ...lines].join('\n')),
  )
}

/**
 * Gives the statuses in the order of the paths, not of the documents. The address must match in
 * full: for a path without a document the destructuring throws, so a test fails there and not at a
 * comparison.
 */
async function statusOf(...paths: string[]): Promise<unknown[]> {
  const client = new TestClient(host.server)
  const documents = Object.values((await client.pull()).documents)
  return Promise.all(
    paths.map(async (path) => {
      const { parsed_doc_id } = documents.find(({ url }) => url === site.address + path)!
      const query = `filter%5Bid%5D=${parsed_doc_id}`
      const { data } = await client.get<{ data: { status: string }[] }>(
        `/ombrel/api/documents/content?${query}`,
      )
      return data[0]!.status
    }),
  )
}

test('a page whose site was away for longer is asked for once more', async () => {
  // Many pauses of half a second leave room for several tries within the 20 seconds of the poll,
  // however long the test takes to see the first failure.
  longPauses.push(...Array<number>(99).fill(500))
  let isBack = false
  // Destroying the response cuts the connection, so the server gets no status at all, unlike with
  // a 404 or a 503.
  answer = (request, response) => (isBack ? open(request, response) : response.destroy())
  await importList(['/away'])
  const becomes = (status: string) =>
    expect.poll(() => statusOf('/away'), { timeout: 20_000 }).toEqual([status])
  await becomes('fail')
  // The site comes back only after the failure has been seen. Nobody saves the page again, so the
  // success must come from a try that the server makes by itself.
  isBack = true
  await becomes('success')
  longPauses.length = 0
})

test('apps hear that pages are being read until all have come, but not of a try much later', async () => {
  // Without short pauses the lost page fails after one request. Its next try is then ten minutes
  // away, far beyond the end of the test.
  retryPauses.length = 0
  longPauses.push(600_000)
  let answerLast = () => {}
  answer = (request, response) => {
    if (request.url === '/lost') {
      response.destroy()
    } else {
      // Keeps the response open until the test calls this, so one page is surely still being read
      // when the state is asked for.
      answerLast = () => open(request, response)
    }
  }
  const isReading = async () => (await new TestClient(host.server).pull()).meta
  await importList(['/lost', '/last'])
  // Once both paths are noted, the listener has run for the last one too and `answerLast` is the
  // real function, no longer the empty one.
  await vi.waitFor(() => expect(asked).toEqual(['/lost', '/last']))
  expect(await isReading()).toMatchObject({ is_reading_posts: true })
  answerLast()
  // This has to return although the lost page still has a try ahead. If it waited for the long
  // pause, the test would run out of time.
  await host.server.controls.finishJobs()
  expect(await statusOf('/lost', '/last')).toEqual(['fail', 'success'])
  expect(await isReading()).toMatchObject({ is_reading_posts: false })
  longPauses.length = 0
})

test('a page that cannot be had just now is tried again, after the others; one that is gone is not', async () => {
  answer = (request, response) => {
    // Counts the present request too. So "/cut" is cut off at its tries 1 and 2 and answered at
    // the third, and "/busy" fails once and is answered at the second.
    const tries = asked.filter((path) => path === request.url).length
    if (request.url === '/gone') {
      response.writeHead(404).end()
    } else if (request.url === '/cut' && tries < 3) {
      response.destroy()
    } else if (request.url === '/down' || (request.url === '/busy' && tries < 2)) {
      response.writeHead(500).end()
    } else {
      open(request, response)
    }
  }
  const paths = ['/gone', '/cut', '/busy', '/down', '/well']
  await importList(paths)
  await host.server.controls.finishJobs()
  expect(await statusOf(...paths)).toEqual(['fail', 'success', 'success', 'fail', 'success'])
  // All five are asked for in the order of the list before the first second try, so a page in
  // trouble does not hold up those behind it.
  expect(asked.slice(0, 5)).toEqual(paths)
  // The page that is down gets three more tries, one for each pause, the one cut off two and the
  // busy one a single one. The 404 gets none. They are sorted, as their order hangs on the pauses.
  expect(asked.slice(5).sort()).toEqual(['/busy', '/cut', '/cut', '/down', '/down', '/down'])

  answer = open
  await importList(paths)
  await host.server.controls.finishJobs()
  expect(await statusOf(...paths)).toEqual(paths.map(() => 'success'))
  // The first import made 11 requests: 5 first tries and 6 more. What follows belongs to the
  // second import, which asks again for the two that failed and leaves alone the three that have
  // their text.
  expect(asked.slice(11)).toEqual(['/gone', '/down'])
})

test.each([
  [429, 950],
  [503, 150],
])(
  'a site that answers %i to more than some requests in %i ms gives all its pages',
  async (status, span) => {
    let start = 0
    let count = 0
    answer = (request, response) => {
      // A new span begins with the first request after the old one has run out. Five requests in
      // it get the page and the rest are refused, so twenty pages need at least four spans.
      if (performance.now() - start > span) {
        start = performance.now()
        count = 0
      }
      count += 1
      if (count > 5) {
        // The 429 names one second, which is longer than its span of 950 ms, so who waits that
        // long meets a new span. The 503 names nothing, and there the server's own pauses must do:
        // the last, of 200 ms, outlasts the span of 150 ms.
        response.writeHead(status, status === 429 ? { 'retry-after': '1' } : {}).end()
      } else {
        open(request, response)
      }
    }
    const paths = Array.from({ length: 20 }, (_, index) => `/${status}/${index}`)
    await importList(paths)
    await host.server.controls.finishJobs()
    expect(await statusOf(...paths)).toEqual(paths.map(() => 'success'))
  },
)

/**
 * Resolves when the API has replied. The page may not have been read by then.
 */
const save = (path: string) =>
  new TestClient(host.server).post('/ombrel/api/add/', { url: site.address + path })

test('a page of a list that is saved by hand before its turn keeps its text', async () => {
  let answerFirst = () => {}
  answer = (request, response) => {
    if (request.url === '/first') {
      // As long as this response is held back, the second page of the list does not get its turn.
      // That gives the test time to save it by hand.
      answerFirst = () => open(request, response)
    } else if (asked.filter((path) => path === request.url).length > 1) {
      // A second request for the page would be refused. If the list still asked for it at its
      // turn, that could harm the text it already has.
      response.writeHead(429).end()
    } else {
      open(request, response)
    }
  }
  await importList(['/first', '/by-hand'])
  await vi.waitFor(() => expect(asked).toEqual(['/first']))
  await save('/by-hand')
  await vi.waitFor(async () => expect(await statusOf('/by-hand')).toEqual(['success']))
  answerFirst()
  await host.server.controls.finishJobs()
  expect(await statusOf('/first', '/by-hand')).toEqual(['success', 'success'])
  // Each path stands here once, so the list has passed over the page that was read in the
  // meantime.
  expect(asked).toEqual(['/first', '/by-hand'])
})

test.each([false, true])(
  'a page that is in the Trash as its turn comes has its text when it is back (after a restart: %s)',
  async (isRestarted) => {
    // The query gives each of the two rounds addresses of its own, so the second doesn't meet
    // documents of the first.
    const paths = ['/slow', '/deleted'].map((path) => `${path}?${isRestarted}`)
    let answerFirst = () => {}
    answer = (request, response) => {
      answerFirst = () => open(request, response)
    }
    await importList(paths)
    await vi.waitFor(() => expect(asked).toEqual([paths[0]]))
    const client = new TestClient(host.server)
    const { documents } = await client.pull()
    // The whole document is kept as it was pulled, since the undo further down sends it back as
    // the value to add.
    const deleted = Object.values(documents).find(({ url }) => url === site.address + paths[1])!
    await client.push([{ op: 'remove', path: `/documents/${deleted.id}` }])
    // Set before the restart, because the first page was never answered and has to be asked for
    // anew then. Without a restart the held response is answered instead, and this serves the page
    // that comes next.
    answer = open
    if (isRestarted) {
      await host.restart()
    } else {
      answerFirst()
    }
    await host.server.controls.finishJobs()
    // Brings the document back in the way of an app's undo: an event whose patch adds the full
    // value at the path from which it was removed.
    const forwardPatch = [{ op: 'add', path: `/documents/${deleted.id}`, value: deleted }]
    await new TestClient(host.server).post('/ombrel/api/state/update/', {
      events: [{ id: deleted.id, name: 'undo-action', dataUpdates: { forwardPatch } }],
    })
    // No jobs are waited for after the undo, so the text has to be available as soon as the
    // document is back.
    expect(await statusOf(...paths)).toEqual(['success', 'success'])
  },
)

test('a page that waits for its next try gets it after a restart', async () => {
  // Ten minutes until the second try, so within this test only the restart can bring it about.
  retryPauses[0] = 600_000
  answer = (_, response) => response.writeHead(503).end()
  await save('/later')
  await vi.waitFor(() => expect(asked).toEqual(['/later']))
  // The request is noted before its 503 goes out. This short wait lets the refusal arrive, so that
  // "pending" is the state after a failed try and not the one before it.
  await setTimeout(50)
  expect(await statusOf('/later')).toEqual(['pending'])

  answer = open
  await host.restart()
  // Returns in time only if the restart has not left the page waiting for the rest of its ten
  // minutes.
  await host.server.controls.finishJobs()
  expect(await statusOf('/later')).toEqual(['success'])
})

/**
 * Gives the stored text of one document, as an app would fetch it, by the id of its parsed content
 * and not by its own.
 */
async function readHtml(client: TestClient, { parsed_doc_id }: Document): Promise<string> {
  const { data } = await client.get<{ data: { html: string }[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
  )
  return data[0]!.html
}

/** Gives the id. The clock stays ahead. */
async function saveAWeekLater(client: TestClient, url: string): Promise<string> {
  // On a later call Date.now() already reads the clock that was put ahead, so the weeks add up:
  // the third save is three weeks from the start. Only Date is faked, so pauses and timeouts still
  // take real time.
  const now = Date.now() + 7 * 86_400_000
  vi.useFakeTimers({ toFake: ['Date'], now, shouldAdvanceTime: true })
  const saved = await client.post('/ombrel/api/add/', { url })
  await host.server.controls.finishJobs()
  return ((await saved.json()) as { id: string }).id
}

// Seven looks at one page: the first report, the grown one, four that each differ from the grown
// one in a single detail, and a notice to sign in. The document is archived after each look.
test('a page that is saved again brings what has been added to it, and loses nothing', async () => {
  const first =
    '<h3>Morning</h3><p>The harbour opened at six. Ten boats left before the tide.</p><p>High water 4.2 m</p><p>Read logs 3 to 5</p><img src="/a.png">'
  // As a live report does, with the newest on top.
  const grown = `<h3>Noon</h3><p>At noon all were back.</p>${first}`
  // These lines change without being news. For 08:15 they give "Dec 08, 2026" and "154 views", for
  // 12:05 "Dec 12, 2026" and "054 views". The later reports share one time, so the replaced detail
  // is all that sets them apart from the grown one.
  const start = (time: string) =>
    `<p>Follow the day in the harbour</p><p>Updated ${time}</p><p>Dec ${time.slice(0, 2)}, 2026</p><p>Posted by Ann · ${time.slice(3)}4 views · 3 min read</p>`
  const days = [
    start('08:15') + first,
    start('12:05') + grown,
    ...[
      ['a.png', 'b.png'],
      ['4.2 m', '3.9 m'],
      ['3 to 5', '6 to 9'],
      ['Ten boats left before the tide.', 'It was quiet there for a long time.'],
    ].map(([old, now]) => start('12:05') + grown.replace(old!, now!)),
    `<p>${'Please sign in to go on reading. '.repeat(40)}</p>`,
  ]
  const client = new TestClient(host.server)
  const url = `${site.address}/live`
  const texts: string[] = []
  for (const day of days) {
    answer = (_, response) => response.end(day)
    const id = await saveAWeekLater(client, url)
    texts.push(await readHtml(client, (await client.pull()).documents[id]!))
    await client.push([{ op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' }])
  }
  // The four replacements, of a picture, a measure, a range of numbers and a sentence, are each
  // made in the grown report and not in the one before, so a text that has one of them lacks the
  // others.
  expect(texts[0]).not.toContain('all were back')
  expect(texts[1]).toContain('all were back')
  expect(texts[2]).toContain('b.png')
  expect(texts[3]).toContain('3.9 m')
  expect(texts[4]).toContain('6 to 9')
  expect(texts[5]).toContain('quiet there')
  // The notice has forty sentences, so its length does not give it away. The save still leads to
  // the text from the look before.
  expect(texts[6]).toBe(texts[5])
  const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  const kept = await Promise.all(documents.map((it) => readHtml(client, it)))
  // The first text is left out, because the grown report holds all of it and took its place. The
  // others each lack something that another had, so each must still be found in some document.
  expect(new Set(kept)).toEqual(new Set(texts.slice(1)))
})

const ADDED = '<p>In the end, the new council has opened the steps again.</p>'
// The columns are the name, the facts before, the facts now and what is added at the end. Where
// the last is empty, a changed date, number or missing line is the whole news.
test.each([
  ['a thread', ['Yesterday, 08:15 PM', 'Messages 100'], ['Dec 31, 2026', 'Messages 104'], ADDED],
  ['an article', ['02.03.2026, 10.15 Uhr'], ['05.03.2026, 14.32 Uhr'], ADDED],
  ['a correction', ['The old quay is in the east.'], ['The old quay is in the west.'], ADDED],
  ['a talk', ['Tuesday, 9 March'], ['Wednesday, 14 April'], ''],
  ['a concert', ['12 March 2027'], ['19 March 2027'], ''],
  ['a room', ['Free places: 10'], ['Free places: 1'], ''],
  ['a timetable', ['At noon', 'At 20:15'], ['At noon'], ''],
  ['a recipe', ['15 g of salt'], ['5 g of salt'], ''],
])('%s that is saved again has its news', async (name, before, now, added) => {
  const client = new TestClient(host.server)
  const url = `${site.address}/${name.replace(' ', '-')}`
  const posts = ['The harbour was quiet for three winters.', 'Nobody came by until spring.']
  // Puts the facts before each of the two posts, so each stands twice, and repeats each post nine
  // times, so the facts are a small part of a page whose sentences stay the same.
  const write = (facts: string[]) =>
    posts
      .flatMap((post) => [...facts, post.repeat(9)])
      .map((it) => `<p>${it}</p>`)
      .join('')
  const save = async (page: string) => {
    answer = (_, response) => response.end(page)
    const id = await saveAWeekLater(client, url)
    return readHtml(client, (await client.pull()).documents[id]!)
  }
  expect(await save(write(before))).toContain(before[0])
  const text = await save(write(now) + added)
  expect(text).toContain(now[0])
  // An empty string is contained in any text, so this line says something only for the rows that
  // add a sentence.
  expect(text).toContain(added)
  // Needed beside the check for the new facts: "Free places: 1" is also found in the old "Free
  // places: 10", and "5 g of salt" in "15 g of salt". Only the absence of the old fact shows that
  // the text is the new one.
  expect(difference(before, now).filter((it) => text.includes(it))).toEqual([])
})

test.each([
  ['on top', 0],
  ['at the end', 3],
])('of a list of news, the latest ones come and the old ones are kept: %s', async (_, place) => {
  const client = new TestClient(host.server)
  const url = `${site.address}/parish-news/${place}`
  const tell = (topic: string, sentences: number) =>
    `<h3>${topic}</h3><p>${Array.from({ length: sentences }, (_, index) => `The ${topic} of week ${index} was a good one for all who came.`).join(' ')}</p>`
  const news = [tell('supper', 5), tell('choir', 5), tell('walk', 5), tell('bazaar', 9)]
  const show = (items: string[]) => {
    answer = (_, response) => response.end(`<h1>Parish news</h1>${items.join('')}`)
  }
  show(news)
  await saveAWeekLater(client, url)
  // Drops the bazaar, the last and longest item, and puts the flood in at index 0 or, as three are
  // left, behind them at index 3. The page stays a list of four but has lost nine sentences and
  // won one.
  show(news.slice(0, -1).toSpliced(place, 0, tell('flood', 1)))
  await saveAWeekLater(client, url)
  const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  const texts = await Promise.all(documents.map((it) => readHtml(client, it)))
  // Takes the first of the two words from each document. Two documents must exist, one with the
  // dropped item and one with the new; a single text with both would give one word and fail.
  expect(texts.map((it) => it.match(/flood|bazaar/)?.[0]).sort()).toEqual(['bazaar', 'flood'])
})

// The number is how many documents there should be in the end. After the plain offer to log in the
// short page is dropped, while after the other wording it is kept beside the whole article.
test.each([
  ['Already a subscriber? Log in.', 1],
  ['You have read two of three stories. Go on for one euro a month.', 2],
])(
  'an article stays whole where its site shows less by now and says "%s"',
  async (offer, count) => {
    const client = new TestClient(host.server)
    const url = `${site.address}/long-story/${count}`
    const parts = Array.from(
      { length: 20 },
      (_, index) => `<p>In the ${index}th winter, the harbour was quiet and nobody came by.</p>`,
    )
    const show = (text: string) => {
      answer = (_, response) => response.end(`<article><h1>A long story</h1>${text}</article>`)
    }
    show(parts.join(''))
    const id = await saveAWeekLater(client, url)
    // Shows the first ten of the twenty paragraphs under the offer. The last one, with "19th
    // winter", is missing, and so its presence proves that the first document still has the whole
    // text.
    show(`<p>${offer}</p>${parts.slice(0, 10).join('')}`)
    await saveAWeekLater(client, url)
    const { documents } = await client.pull()
    expect(await readHtml(client, documents[id]!)).toContain('19th winter')
    expect(Object.values(documents).filter((it) => it.url === url)).toHaveLength(count)
  },
)

const townRow = (town: string, count: number) => `<tr><td>${town}</td><td>${count}</td></tr>`
const listLines = (...lines: string[]) => lines.map((it) => `<p>${it}</p>`).join('')

// In the first row a number at the end of one line meets another at the start of the next, as
// "Soak for 12" and "15 g of salt" do. In the second, dates are all there is. Neither may look
// like a change when the same page comes twice.
test.each([
  [
    'of numbers that follow each other',
    `<p>${'The harbour was quiet for three winters. '.repeat(9)}</p>
    <table>${townRow('1st of Aldmoor', 3120)}${townRow('2nd of Brill', 2790)}${townRow('3 towns', 12)}</table>
    ${listLines('Soak for 12', '15 g of salt', 'Bake at 200', '5 eggs', '40 minutes of rest')}`,
  ],
  ['of dates alone', listLines('4 January 2027', '18 January 2027', '1 February 2027')],
])('a page %s that has not changed stands once', async (kind, text) => {
  const client = new TestClient(host.server)
  answer = (_, response) => response.end(`<article>${text}</article>`)
  const url = `${site.address}/${encodeURI(kind)}`
  const ids = [await saveAWeekLater(client, url), await saveAWeekLater(client, url)]
  const { documents } = await client.pull()
  // The second save must give back the id of the first, which also rules out that the document was
  // replaced by a like one.
  expect(ids[1]).toBe(ids[0])
  expect(Object.values(documents).filter((it) => it.url === url)).toHaveLength(1)
})

test('a live report that is saved again has its new headline, summary and picture', async () => {
  const client = new TestClient(host.server)
  const first =
    '<p>The ferry drifts off the coast. Three people are missing.</p><img src="/map.png">'
  const write = (headline: string, picture: string, text: string) =>
    `<title>${headline}</title><meta property="og:title" content="${headline}">
    <meta property="og:description" content="${headline} tonight."><meta property="og:image" content="${picture}">
    <article><h1>${headline}</h1><figure><img src="${picture}"></figure>${text}</article>`
  const url = `${site.address}/ferry`
  // Gives the document as it is after the read, before archiving it, so the next save finds it out
  // of the list of new ones.
  const saveWith = async (page: string) => {
    answer = (_, response) => response.end(page)
    const saved = await client.post('/ombrel/api/add/', { url })
    const { id } = (await saved.json()) as { id: string }
    await host.server.controls.finishJobs()
    const document = (await client.pull()).documents[id]!
    await client.push([{ op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' }])
    return document
  }
  const { id } = await saveWith(write('Ferry adrift', '/storm.png', first))
  const grown = `<p>At nine all were in the harbour, wet and well, and had soup.</p>${first}`
  const headline = 'All are safe'
  // The id stays, as the earlier text lives on in the grown one. The count is made of 13 words in
  // the added paragraph and 10 in the first; the headline is not among them.
  expect(await saveWith(write(headline, '/harbour.png', grown))).toMatchObject({
    id,
    title: headline,
    summary: `${headline} tonight.`,
    image_url: `${site.address}/harbour.png`,
    word_count: 23,
  })
})

test('a page that is saved again while its site has no answer has its new text once that is back', async () => {
  const client = new TestClient(host.server)
  const write = (day: string) => `<article><p>${`${day}: soup of ${day}. `.repeat(9)}</p></article>`
  answer = (_, response) => response.end(write('Monday'))
  await save('/menu-of-week')
  await host.server.controls.finishJobs()
  const find = async () =>
    Object.values((await client.pull()).documents).filter(({ url }) =>
      url?.includes('menu-of-week'),
    )
  const { id } = (await find())[0]!
  await client.push([{ op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' }])
  // Refuses one request and then serves the page, since the listener clears the flag itself after
  // its first answer.
  let [isDown, day] = [true, 'Friday']
  answer = (_, response) => {
    response.writeHead(isDown ? 503 : 200).end(write(day))
    isDown = false
  }
  await save('/menu-of-week')
  // Waits until the refusal has been given, so the second save comes while the first one still has
  // its next try ahead.
  await vi.waitFor(() => expect(isDown).toBe(false))
  await save('/menu-of-week')
  // Monday's text stays in the archive and Friday's stands beside it as one new document, though
  // two saves were made for it.
  await vi.waitFor(async () =>
    expect((await find()).map((it) => it.triage_status).sort()).toEqual(['archive', 'new']),
  )
  // Once, for who presses again or has a second device.
  isDown = true
  day = 'Sunday'
  // Three saves at once, one with a query that only counts visitors, and again the first request
  // is refused. They must end in one document.
  await Promise.all(['', '?utm_source=a', ''].map((query) => save(`/menu-of-week${query}`)))
  // 400 ms are more than the three pauses of 50, 100 and 200 ms together, so further tries have
  // had time to come.
  await setTimeout(400)
  await host.server.controls.finishJobs()
  // Monday, Friday and Sunday, one each. The search is by a part of the address, so a document
  // under the link with the query would be counted too.
  expect(await find()).toHaveLength(3)
})

test('who saves a page once more at once, as it was only a notice, has its text', async () => {
  answer = (_, response) => response.end('<p>One moment, please. We are checking your browser.</p>')
  await save('/checked')
  await host.server.controls.finishJobs()
  answer = open
  await save('/checked')
  await host.server.controls.finishJobs()
  const { documents } = await new TestClient(host.server).pull()
  const found = Object.values(documents).filter(({ url }) => url?.includes('/checked'))
  // 54 words are those of the real page. The check allows for a document with the notice to remain
  // beside it.
  expect(found.map((it) => it.word_count)).toContain(54)
})

// Friday's text comes first by a link with a query and then by the plain one. The second document
// appears with the former, and the latter must not add a third.
test('a new text of a page comes once, whichever of its links it is saved by', async () => {
  const client = new TestClient(host.server)
  const weeks = [
    ['Monday', '/canteen'],
    ['Friday', '/canteen?utm_source=letter'],
    ['Friday', '/canteen'],
  ] as const
  for (const [day, path] of weeks) {
    const dish = `${day}: soup of ${day}. `
    answer = (_, response) =>
      response.end(`<article><h1>Canteen</h1><p>${dish.repeat(9)}</p></article>`)
    await save(path)
    await host.server.controls.finishJobs()
    const { documents } = await client.pull()
    const saved = Object.values(documents).filter(({ url }) => url?.includes('/canteen'))
    expect(saved).toHaveLength(day === 'Monday' ? 1 : 2)
  }
})

test('no front page stands in a list for an article that is gone', async () => {
  // Sends each address but the front page on to the front page, as a site does that has dropped
  // its old articles.
  const leadOn: RequestListener = (request, response) =>
    request.url === '/' ? open(request, response) : response.writeHead(301, { location: '/' }).end()
  answer = leadOn
  const list = `URL,Title\n${site.address}/2019/old-mill,Here stood the old windmill\n${site.address}/home.php,Here it is`
  await new TestClient(host.server).upload('l.csv', Buffer.from(list))
  await host.server.controls.finishJobs()
  // The article keeps its own address and fails, instead of taking on the front page's text. The
  // second line of the list, which names a home page, becomes the front page itself and is found
  // under "/".
  expect(await statusOf('/2019/old-mill', '/')).toEqual(['fail', 'success'])
})

// The counts follow from the text below: the start has 9 times 6 words, the offer 7, the rest 50
// times 7. So 54 + 7 = 61 is the cut article and 54 + 350 = 404 the whole one.
test.each([
  ['right after the plain link', 200, [61, 404]],
  ['where the plain link gives nothing', 403, [404]],
])('a gift link, which opens once, brings the whole article %s', async (_, status, wordCounts) => {
  const start = `<p>${'The ferry drifts off the coast. '.repeat(9)}</p>`
  const offer = '<p>Subscribe to go on reading this story.</p>'
  answer = async ({ url }, response) => {
    // True for one request alone, since `asked` already holds the present one. A second request
    // for the gift link gets what the plain link gets.
    const isOpen = url!.includes('gift=') && asked.filter((it) => it === url).length === 1
    // The gift link is answered at once and the other after 200 ms, so the whole article can
    // arrive before the cut one that was asked for first.
    await setTimeout(isOpen ? 0 : 200)
    response.statusCode = isOpen ? 200 : status
    response.end(
      `<script type="application/ld+json">{"@type":"NewsArticle","isAccessibleForFree":false,"wordCount":400}</script>
      <article><h1>Adrift</h1>${start}${isOpen ? `<p>${'Soup was had by all of them. '.repeat(50)}</p>` : offer}</article>`,
    )
  }
  const path = `/paid/${status}`
  // The first save is started but not awaited inside the array, so the second goes out while it is
  // still running. Awaiting both in turn would test another case.
  const [first] = [save(path), await save(`${path}?gift=8f2c91`)]
  await first
  await host.server.controls.finishJobs()
  const { documents } = await new TestClient(host.server).pull()
  const found = Object.values(documents).filter(({ url }) => url?.includes(path))
  expect(found.map((it) => it.word_count)).toEqual(wordCounts)
})

test('highlights and the reader stay at their own sentence when a page grows, also highlights of a device that was offline', async () => {
  const report = (town: string) => `<p>Update: rain in <b>${town}</b>.</p>`
  const rule = '<p>All of this will stay here. Nothing of it, is ever taken away.</p>'
  const first = ['Rome', 'Oslo', 'Bern'].map(report).join('') + rule
  // Repeats two towns of the old page, so "Update" and "Bern" stand in several places, and only
  // the letters around them tell which is meant.
  const newest = ['Kyiv', 'Rome', 'Valletta', 'Bern'].map(report).join('')
  // Puts a sentence into the middle of the third passage and takes the comma from the fourth, so
  // neither is found again letter by letter. The four newest reports stand before the rest.
  const grown = newest + first.replace('here. ', 'here. It is a record. ').replace('it,', 'it')
  const client = new TestClient(host.server)
  const saveWith = async (text: string) => {
    answer = (_, response) => response.end(`<article>${text}</article>`)
    const response = await client.post('/ombrel/api/add/', { url: `${site.address}/reports` })
    await host.server.controls.finishJobs()
    return ((await response.json()) as { id: string }).id
  }
  const parent = await saveWith(first)
  // One that is made later, but without a connection, is still on the old text.
  const later = Date.now() + 60_000
  // A path is read from the inside out: "0/1/2:0" is the first text in child 1, the bold town, of
  // paragraph 2. Its offset counts the whole text: two paragraphs of 21 signs and 16 more before
  // "Bern" give 58.
  const passages = [
    { content: 'Update', location: '0/1:0,0/1:6', offset: 21, saved_at: 1 },
    { content: 'Bern', location: '0/1/2:0,0/1/2:4', offset: 58, saved_at: later },
    { content: 'stay here. Nothing', location: '0/3:17,0/3:35', offset: 80, saved_at: later },
    { content: 'of it, is', location: '0/3:36,0/3:45', offset: 99, saved_at: later },
  ]
  // Makes the same four highlights under ids of their own for each device. "first" sends them
  // before the page grows, "late" afterwards but with places that count in the old text.
  const highlightAll = (device: string) =>
    client.push(
      passages.map((passage, index) => {
        const id = `${device}${index}`
        const value = { id, category: 'highlight', parent, ...passage }
        return { op: 'add', path: `/documents/${id}`, value }
      }),
    )
  await highlightAll('first')
  // Just behind the first letter of "Bern" in the old text. The other position has a depth of 0,
  // which moveReader takes for the top and leaves alone.
  const readingPosition = { scrollDepth: 0.4, serializedPosition: '0/1/2:1' }
  const top = { scrollDepth: 0, serializedPosition: '0/0:0' }
  await client.push([
    { op: 'add', path: `/documents/${parent}/readingPosition`, value: readingPosition },
    { op: 'add', path: `/documents/${parent}/currentScrollPosition`, value: top },
    { op: 'replace', path: `/documents/${parent}/triage_status`, value: 'archive' },
  ])
  expect(await saveWith(grown)).toBe(parent)
  await highlightAll('late')
  const { documents } = await client.pull()
  // Who was at the top sees there what is new.
  expect(documents[parent]).toMatchObject({
    readingPosition: { scrollDepth: 0.4, serializedPosition: '0/1/6:1' },
    currentScrollPosition: top,
  })
  // Four reports on top move each paragraph by four. The third passage now ends at 51 and not 35,
  // as the new sentence and its space add 16 signs; the fourth is one shorter for want of its
  // comma. The content stays as it was marked.
  const moved = [
    { content: 'Update', location: '0/5:0,0/5:6', offset: 109 },
    { content: 'Bern', location: '0/1/6:0,0/1/6:4', offset: 146 },
    { content: 'stay here. Nothing', location: '0/7:17,0/7:51', offset: 168 },
    { content: 'of it, is', location: '0/7:52,0/7:60', offset: 203 },
  ]
  for (const device of ['first', 'late']) {
    const places = moved.map((_, index) =>
      pick(documents[`${device}${index}`], 'content', 'location', 'offset'),
    )
    expect(places).toEqual(moved)
  }
  // By now a sentence stands amid the last passage.
  await saveWith(report('Cork') + grown)
  // One more report moves the paragraph from 7 to 8. The highlight's content no longer stands in
  // one piece at its place, so it must be known by its two ends and then moved with the sentence
  // in between.
  expect((await client.pull()).documents['first2']!.location).toBe('0/8:17,0/8:51')
})

// The three columns are the file, the heading in it and the expected title. A name made of words
// wins over the heading, also a short one such as "CV"; a mere number gives way to it; a year and
// month are put behind it. Signs written with percent are decoded, and the dot in "v1.5" does not
// end the name.
test.each([
  ['Stra%C3%9Fen%20v1.5.pdf', 'Debts in coffee houses', 'Straßen v1.5'],
  ['1903.04123v2.pdf', 'Debts in coffee houses', 'Debts in coffee houses'],
  ['pdf/1903.04123v2', 'Debts in coffee houses', 'Debts in coffee houses'],
  ['2026-11.pdf', 'Harbour News', 'Harbour News 2026-11'],
  ['CV.pdf', 'Experience', 'CV'],
])(
  'a PDF without a title may be large, and %s with "%s" is called "%s"',
  async (file, words, title) => {
    // 31 million zero bytes make the file large without adding to its text.
    const picture = { entries: '/Width 1/Height 1', bytes: Buffer.alloc(31_000_000) }
    // Moves the block of text 100 points down, so the heading, which stands at 700, has a place of
    // its own above it.
    const text = writeLines(['A map.', 'It is old.', 'So is all else.']).replace('60 700', '60 600')
    const heading = `BT /F 30 Tf 60 700 Td (${words}) Tj ET`
    const pdf = writePdf([{ content: `${heading} ${text}`, picture }])
    answer = (_, response) => response.end(pdf)
    const client = new TestClient(host.server)
    const saved = await client.post('/ombrel/api/add/', { url: `${site.address}/${file}` })
    const { id } = (await saved.json()) as { id: string }
    await host.server.controls.finishJobs()
    expect((await client.pull()).documents[id]).toMatchObject({ category: 'pdf', title })
  },
)

test('PDFs behind links that all have one title are told apart', async () => {
  const headings: Record<string, string> = {
    '/one.pdf': 'Abstract',
    '/summer-term.pdf': 'Abstract',
    '/02.pdf': 'Abstract',
    '/download?id=3': 'Lecture 3: what hashes are for',
    '/download?id=4': 'Abstract',
  }
  // Each file has the same title in its data and a heading that may say more. The second line
  // names its own address, so no two files have the same text.
  answer = ({ url }, response) => {
    const heading = `BT /F 30 Tf 60 700 Td (${headings[url!]}) Tj ET`
    const text = writeLines([`This is ${url}.`, 'It is old.']).replace('60 700', '60 600')
    response.end(
      writePdf([{ content: `${heading} ${text}` }], { trailer: '/Info<</Title(Sorting)>>' }),
    )
  }
  const client = new TestClient(host.server)
  const titles: unknown[] = []
  // Saved one after another, because the title of each depends on those that are there already:
  // the first may still be called "Sorting", and the later ones need more to be told apart.
  for (const path of Object.keys(headings)) {
    const saved = await client.post('/ombrel/api/add/', { url: site.address + path })
    const { id } = (await saved.json()) as { id: string }
    await host.server.controls.finishJobs()
    titles.push((await client.pull()).documents[id]!.title)
  }
  // The order of choice shows here: a telling heading wins, else a file name made of words, else
  // the shared title with the number from the file name. The last has neither a telling heading
  // nor a file name, and keeps the shared title.
  expect(titles).toEqual([
    'Sorting',
    'summer-term',
    'Sorting 02',
    'Lecture 3: what hashes are for',
    'Sorting',
  ])
})

test('a PDF that says something else when it is saved again becomes a document of its own', async () => {
  const client = new TestClient(host.server)
  const url = `${site.address}/menu.pdf`
  const until = (day: number) => [`Soup, until ${day} April 2026`, `Come by ${day} April 2026.`]
  const onEachPage = (day: number) => Array(2).fill(`Row 7, on ${day} April 2035`)
  // As of a scan.
  const noText = ['', '']
  // Each pair holds the texts of the pages and how many documents there should be after that save.
  // The same text twice adds none and a changed date adds one, even in a line that is on each
  // page. Without text there is nothing to compare, so each save counts as a new document.
  const savings: [texts: string[], documents: number][] = [
    [until(1), 1],
    [until(1), 1],
    [until(8), 2],
    [onEachPage(1), 3],
    [onEachPage(8), 4],
    [noText, 5],
    [noText, 6],
  ]
  for (const [index, [texts, count]] of savings.entries()) {
    // Written anew each time, as by a program.
    answer = (_, response) => {
      // Comes from the clock that saveAWeekLater puts ahead, so the date in the footer differs at
      // each save. It must not count as a change, or the second save of the first text would make
      // a document.
      const today = new Date().toLocaleDateString('en', { dateStyle: 'full' })
      const writePage = (text: string, page: number) => ({
        content: text
          ? writeLines([text, `Page ${page + 1}, fetched on ${today}, 11:05`])
          : `% ${index}`,
      })
      response.end(writePdf(texts.map(writePage)))
    }
    await saveAWeekLater(client, url)
    const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
    expect(documents).toHaveLength(count)
    // Archives what is there, so the next save meets no document that is still new.
    await client.push(
      documents.flatMap(({ id }) => [
        { op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' },
      ]),
    )
  }
})

test('a page with another text when it is saved again becomes a document of its own', async () => {
  const client = new TestClient(host.server)
  const write = (day: string) =>
    `<article><h1>Canteen</h1><p>${day} there is soup of ${day} and bread.</p><p>After that, ${day} cake.</p></article>`
  // Takes the day first and gives back a listener for it, so the table below can name an answer in
  // one word.
  const asOf =
    (day: string): RequestListener =>
    (_, response) =>
      response.end(write(day))
  // Between two polls only the shares differ, and the words stay the same. The votes below are
  // alike, but in a list.
  const writePoll = (shares: number[]) =>
    `<h1>Canteen</h1><p>Who would eat what.</p><table>${shares.map((it, index) => `<tr><td>${['Potatoes', 'Dumplings', 'Noodles', 'Porridge'][index]}</td><td>${it} %</td></tr>`).join('')}</table>`
  const writeVotes = (yes: number, no: number) =>
    `<h1>Canteen</h1><p>Should it close on Sundays?</p><ul><li>Yes</li><li>${yes} votes</li><li>No</li><li>${no} votes</li></ul>`
  // The time stands above each post and is written in another way later on, so old lines change
  // while posts are added at the end.
  const writeThread = (time: string, posts: number) =>
    `<h1>Canteen</h1>${['soup', 'bread', 'cake', 'stew', 'rice']
      .map((it) => `<h3>Ann</h3><p>${time}</p><p>Today I had the ${it}, and it was good.</p>`)
      .slice(0, posts)
      .join('')}`
  const article = `<h1>Canteen</h1>${'<p>It was built in a summer, and fed the town for years. Nobody knows who paid.</p>'.repeat(15)}`
  // Each case has a path, the later answer, the number of documents expected and the earlier page,
  // which is Monday's menu if left out. One document is right where the later answer is the same,
  // or a notice, an offer, or another page to which the address now leads; two where the page
  // really says something else.
  const cases: [path: string, again: RequestListener, documents: number, before?: string][] = [
    [
      '/article',
      (_, response) =>
        response.end(
          '<h1>Canteen</h1><p>It was built in a summer.</p><p>Unlock this post and all others from three euros a month. Already a member? Log in.</p>',
        ),
      1,
      article,
    ],
    ['/menu', asOf('Tuesday'), 2],
    [
      '/poll',
      (_, response) => response.end(writePoll([24, 29, 11, 15])),
      2,
      writePoll([31, 24, 14, 12]),
    ],
    ['/votes', (_, response) => response.end(writeVotes(498, 512)), 2, writeVotes(412, 390)],
    [
      '/thread',
      (_, response) => response.end(writeThread('Jan 1, 2027 10:10', 5)),
      2,
      writeThread('Today at 10:10', 4),
    ],
    ['/same', asOf('Monday'), 1],
    ['/day', (_, response) => response.end(write('Friday').replace('Canteen', 'Fish')), 2],
    [
      '/closed',
      (_, response) =>
        response.end(
          '<h1>Down for maintenance</h1><p>We are working on the site. Everything is back within the hour.</p>',
        ),
      1,
      article,
    ],
    ['/stub', (_, response) => response.end('<p>Please sign in.</p>'), 1],
    [
      '/paper',
      (_, response) => response.end(`<p>${'Please sign in to go on reading. '.repeat(20)}</p>`),
      1,
    ],
    [
      '/consent',
      (_, response) =>
        response.end(
          `<h1>Before you continue</h1><p>${'We use cookies to keep this site running. '.repeat(20)}Accept all or change your settings.</p>`,
        ),
      1,
    ],
    [
      '/shorter',
      (_, response) => response.end('<h1>Canteen</h1><p>It is closed until the second of May.</p>'),
      2,
    ],
    [
      '/speiseplan',
      (request, response) =>
        request.url === '/speiseplan'
          ? response.writeHead(301, { location: '/speiseplan/' }).end()
          : asOf('Tuesday')(request, response),
      2,
    ],
    [
      '/latest',
      (request, response) =>
        request.url === '/latest'
          ? response.writeHead(302, { location: '/issue-49' }).end()
          : asOf('Friday')(request, response),
      2,
    ],
    [
      '/today',
      (request, response) =>
        request.url === '/today'
          ? response.writeHead(302, { location: '/tuesday' }).end()
          : asOf('Tuesday')(request, response),
      2,
    ],
    ...['/', '/news'].map((location): (typeof cases)[number] => [
      `/gone?to=${location}`,
      (request, response) =>
        request.url!.startsWith('/gone')
          ? response.writeHead(302, { location }).end()
          : response.end(`<h1>News</h1>${'<p>Ten things were said today in town.</p>'.repeat(10)}`),
      1,
    ]),
  ]
  const tag = { name: 'lunch', type: 'manual', created: 1 }
  for (const [path, again, count, before = write('Monday')] of cases) {
    const url = site.address + path
    answer = (_, response) => response.end(before)
    const { id } = (await (await client.post('/ombrel/api/add/', { url })).json()) as { id: string }
    await host.server.controls.finishJobs()
    await client.pull()
    // Archived and tagged before the second save, so it shows afterwards which document came back
    // and whether the tag went along.
    await client.push([
      { op: 'replace', path: `/documents/${id}/triage_status`, value: 'archive' },
      { op: 'add', path: `/documents/${id}/tags/lunch`, value: tag },
    ])
    answer = again
    await saveAWeekLater(client, url)
    // Looks under the address with a slash at its end as well, because one of the sites redirects
    // there and the document may take that address.
    const documents = Object.values((await client.pull()).documents).filter((it) =>
      [url, `${url}/`].includes(it.url!),
    )
    const locations = documents.map((it) => it.triage_status).sort()
    // The path is compared along with the result so that a failure names its case in this loop.
    // With one document expected, it must have come back from the archive as new.
    expect([path, locations]).toEqual([path, count === 2 ? ['archive', 'new'] : ['new']])
    // Whoever looks for it there wants to find what it says now.
    expect(documents.find((it) => it.triage_status === 'new')!.tags).toEqual({ lunch: tag })
  }
})

test('a page whose links have changed comes back with its marks, and its earlier links are kept beside it', async () => {
  const client = new TestClient(host.server)
  // These may be other stories, or the dates for which somebody has saved the page.
  const write = (place: string) =>
    `<h1>Rowers</h1><p>${'We row on the river in any weather. '.repeat(20)}</p><h2>Next</h2>${[1, 2]
      .map((it) => `<p><a href="/${place}${it}">Evening row to the ${place}, group ${it}</a></p>`)
      .join('')}`
  const url = `${site.address}/rowers`
  // Puts the added paragraph in before the list of links, so a test can let the text grow and the
  // links change in the same save.
  const saveWith = async (place: string, added = '') => {
    answer = (_, response) => response.end(write(place).replace('<h2>', `${added}<h2>`))
    const id = await saveAWeekLater(client, url)
    return id
  }
  const listPages = async () => {
    const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
    const pages = documents.map(async ({ id, parsed_doc_id, triage_status, notes }) => {
      const { data } = await client.get<{ data: { html: string }[] }>(
        `/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`,
      )
      // Reads from the text which links it has: "Evening row to the mill, group 1" gives "mill".
      // The spread makes this word the fourth entry of the row.
      return [id, triage_status, notes, ...data[0]!.html.match(/\w+(?=, group 1)/g)!]
    })
    // Sorts by the entry at index 3, the place, so the rows come as bridge, lock, mill whatever
    // the ids are.
    return sortBy(await Promise.all(pages), 3)
  }
  const id = await saveWith('bridge')
  await client.push([{ op: 'add', path: `/documents/${id}/notes`, value: 'Bring a coat' }])
  await saveWith('mill', '<p>The boat is mended.</p>')
  const earlier = [expect.any(String), 'archive', undefined, 'bridge']
  // The first id now holds the new text and keeps its note. The earlier links are in a second
  // document, archived and without the note, which the server has made by itself, as the test
  // archives nothing.
  expect(await listPages()).toEqual([earlier, [id, 'new', 'Bring a coat', 'mill']])

  // What is marked stays where it is.
  const mark = { category: 'highlight', parent: id, content: 'to the mill, group 1' }
  // The highlight lies on the words of a link that the next text no longer has, so it could not
  // move there. Therefore the marked document must keep its text, and the new one gets a document
  // of its own.
  await client.push([{ op: 'add', path: '/documents/m', value: { id: 'm', saved_at: 1, ...mark } }])
  await saveWith('lock', '<p>The boat is mended.</p>')
  expect(await listPages()).toEqual([
    earlier,
    [expect.any(String), 'new', undefined, 'lock'],
    [id, 'new', 'Bring a coat', 'mill'],
  ])
})

test('a page that differs at each look stands there once when it is saved twice at once', async () => {
  let readers = 214
  // The number goes up with each answer, so two reads never give quite the same text, though
  // nothing that matters has changed.
  answer = (_, response) =>
    response.end(`<p>${'The ferry leaves at nine. '.repeat(20)}</p><p>${readers++} are here.</p>`)
  await save('/ferry-times')
  // The API has replied to the first save, but its jobs are not waited for, so the second may come
  // while the page is still being read.
  await save('/ferry-times')
  await host.server.controls.finishJobs()
  const { documents } = await new TestClient(host.server).pull()
  expect(Object.values(documents).filter(({ url }) => url?.endsWith('/ferry-times'))).toHaveLength(
    1,
  )
})

test('the text of last week is kept, though somebody has looked for a new one a moment before', async () => {
  const client = new TestClient(host.server)
  const url = `${site.address}/sailing-times`
  const show = (hour: string) => {
    const text = `${'The ferry calls at all piers. '.repeat(20)}It leaves at ${hour}.`
    answer = (_, response) => response.end(`<p>${text}</p>`)
  }
  show('nine')
  await saveAWeekLater(client, url)
  // Looks again a week later and finds nothing new. The last look is thus recent, while the text
  // itself is a week old.
  await saveAWeekLater(client, url)
  show('ten')
  // Posted directly, so the clock is not put ahead again and this save follows the one before
  // within moments. The age of the text must decide, not that of the last look, or "nine" would be
  // overwritten.
  await client.post('/ombrel/api/add/', { url })
  await host.server.controls.finishJobs()
  const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  expect(documents).toHaveLength(2)
})

test('the bulletin of last week is kept where the same words lead to that of this week', async () => {
  const client = new TestClient(host.server)
  const url = `${site.address}/parish`
  for (const week of [8, 9]) {
    // The words are the same in both weeks and only the target of the link differs, so a
    // comparison of the text alone would find no change.
    const page = `<p>Mass is at nine. <a href="/week-${week}.pdf">Download the bulletin</a>.</p>`
    answer = (_, response) => response.end(page)
    await saveAWeekLater(client, url)
  }
  const documents = Object.values((await client.pull()).documents).filter((it) => it.url === url)
  // The test archives nothing itself: the server has put the earlier page there and shows the
  // later one as new.
  expect(documents.map((it) => it.triage_status).sort()).toEqual(['archive', 'new'])
})

test('a page that is saved again has its new pictures; the old ones are kept where they are still there', async () => {
  const client = new TestClient(host.server)
  const url = `${site.address}/instruction`
  const listTexts = async () => {
    const { documents } = await client.pull()
    // Gives the folder of the picture in each text, from the earliest saved to the latest. The
    // words of the page are the same throughout, so the folder tells the texts apart.
    return Promise.all(
      sortBy(documents, 'saved_at')
        .filter((it) => it.url === url)
        .map(async (it) => /(\w+)\/box.png/.exec(await readHtml(client, it))![1]),
    )
  }
  const saveWith = async (folder: string, isOldGone = false) => {
    answer = (request, response) => {
      // Only the old picture can be gone. Other addresses, those of pictures too, are answered
      // with status 200 and the page itself.
      const isGone = isOldGone && request.url === '/old/box.png'
      response.writeHead(isGone ? 404 : 200)
      response.end(`<p>Put the lid on the box. It clicks.</p><img src="/${folder}/box.png">`)
    }
    await saveAWeekLater(client, url)
    return listTexts()
  }
  expect(await saveWith('old')).toEqual(['old'])
  // With its picture gone the old text is of no more use and is replaced. In the next step the
  // earlier picture is still there, so that text is kept beside the newer one.
  expect(await saveWith('new', true)).toEqual(['new'])
  expect(await saveWith('newer')).toEqual(['new', 'newer'])
})

test('a page that only scripts fill has its name, and its text after another try', async () => {
  const head = (title: string) => `<title>${title} - Maps</title>
    <meta property="og:site_name" content="Maps"><meta property="og:title" content="${title}">
    <meta property="og:description" content="A café by the old harbour."><meta name="author" content="Ann Lee">
    <meta property="og:image" content="/cafe.png"><body><div id="app"></div><script>start()</script>`
  // None of these pages has text outside its scripts. The first names itself; the next two carry
  // the site's name or point to its front page, and the last is a mere notice, so their titles
  // could mislead.
  const pages: Record<string, string> = {
    '/place': head('Café Nord'),
    // These tell none of the site's pages from the others.
    '/site': head('Maps'),
    '/frame': `<meta property="og:url" content="/">${head('Maps for all')}`,
    '/check': '<title>Just a moment...</title><body><div id="app"></div>',
  }
  answer = (request, response) => response.end(pages[request.url!])
  const paths = Object.keys(pages)
  const pull = async () => {
    await host.server.controls.finishJobs()
    const documents = Object.values((await new TestClient(host.server).pull()).documents)
    return paths.map((path) => documents.find(({ url }) => url === site.address + path)!)
  }
  await importList(paths)
  const [place, ...others] = await pull()
  expect(await statusOf(...paths)).toEqual(paths.map(() => 'fail'))
  expect(place).toMatchObject({
    title: 'Café Nord',
    author: 'Ann Lee',
    summary: 'A café by the old harbour.',
    image_url: `${site.address}/cafe.png`,
  })
  // A title that doesn't belong to the page itself is not taken, and the address stands in its
  // place.
  expect(others.map(({ title }) => title)).toEqual(others.map(({ url }) => url))

  // Nine sentences of nine words, which give the count of 81 below. They are appended to the same
  // page, whose head stays as it was.
  pages['/place'] += '<p>Open from eight to six, and longer in summer.</p>'.repeat(9)
  // Importing the list again is what brings the new try, since the pages have failed before.
  await importList(paths)
  const [read] = await pull()
  expect(await statusOf('/place')).toEqual(['success'])
  expect(read).toMatchObject({ title: 'Café Nord', word_count: 81 })
})

test.each([
  ['the film', 'https://www.youtube.com/watch?v=abcdefghi_1', 'video', true],
  ['the article', 'https://harbour.example/boats', 'article', true],
  ['no sign-in', 'https://login.harbour.example/?next=boats', 'article', false],
])(
  'a link that a newsletter counts takes the address of what it leads to: %s',
  async (_name, found, category, isTaken) => {
    answer = (_, response) => response.writeHead(302, { location: found }).end()
    const ask = fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation((input, init) =>
      String(input) === found
        ? Promise.resolve(new Response(page, { headers: { 'content-type': 'text/html' } }))
        : ask(input, init),
    )
    const path = `/counted/${category}/${isTaken}`
    // The second round checks that the counted link leads to the document that is already there,
    // and doesn't make another.
    for (let times = 0; times < 2; times++) {
      await save(path)
      await host.server.controls.finishJobs()
    }
    const { documents } = await new TestClient(host.server).pull()
    const url = isTaken ? found : site.address + path
    // An array must match in length as well, so this also demands that there be just one such
    // document. A sign-in page is not taken for the target, and the saved link keeps its own
    // address.
    expect(Object.values(documents).filter((it) => it.url === url)).toMatchObject([
      { category, title: 'Here' },
    ])
  },
)

test('a link that was copied with the signs behind it leads to its page, unless they belong to it', async () => {
  answer = (request, response) => {
    // Just these three addresses exist, and one of them ends in a bracket that belongs to it. The
    // rest give 404, so the server can learn from the answers how many signs to leave out.
    if (/^\/(own_\(boat\)|moor|list\?id=7)$/.test(request.url!)) {
      open(request, response)
    } else {
      response.writeHead(404).end()
    }
  }
  const client = new TestClient(host.server, 'staff@ombrel.example')
  const links = ['/own_(boat).', '/moor).', '/list?id=7,', '/gone.']
  for (const link of links) {
    await client.post('/ombrel/api/add/', { url: site.address + link })
  }
  await host.server.controls.finishJobs()
  const saved = Object.values((await client.pull()).documents)
    .filter(({ url }) => url?.startsWith(site.address))
    .map(({ url, title }) => [url!.slice(site.address.length), title])
  // "/own_(boat)." loses its dot but keeps the bracket, and "/moor)." loses both signs. Where no
  // shorter address leads to a page either, the link stays as it was saved, and serves as the
  // title.
  expect(saved.sort()).toEqual([
    ['/gone.', `${site.address}/gone.`],
    ['/list?id=7', 'Here'],
    ['/moor', 'Here'],
    ['/own_(boat)', 'Here'],
  ])
})

test('a page is asked for in the language of the device that saves it, also later on', async () => {
  answer = (request, response) => {
    const language = request.headers['accept-language']
    // The first request is refused, so the text comes from a later try, when the request of the
    // device is long answered. Its language must therefore have been kept with the job.
    response.writeHead(asked.length < 2 ? 503 : 200, { 'content-type': 'text/html' })
    response.end(page.replaceAll('A page', `A page in ${language}`))
  }
  const client = new TestClient(host.server)
  await client.fetch('/ombrel/api/add/', {
    method: 'POST',
    headers: { 'accept-language': 'de-DE,de;q=0.9' },
    body: JSON.stringify({ url: `${site.address}/rules` }),
  })
  await host.server.controls.finishJobs()
  const { documents } = await client.pull()
  const { summary } = Object.values(documents).find(({ url }) => url?.endsWith('/rules'))!
  // The site writes the language it was asked for into each sentence, so it can be read from the
  // summary, which comes from the text.
  expect(summary).toContain('in de-DE,de;q=0.9 that')
})
