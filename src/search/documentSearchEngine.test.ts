/*
 * Tests document search from end to end: documents enter through the engine itself or through the
 * queue that library changes feed, and queries then show what the index holds. The tests share one
 * engine and one set of fake contents, both reset before each test along with the library. Those
 * about earlier or damaged indexes fill one first, alter its file by SQL behind the engine's back,
 * and then search through a new engine or the same one. As indexing goes on in the background,
 * many expectations are polled until they hold.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Cache } from '#/database/cache'
import { database } from '#/database/database'
import { deleteDocumentById } from '#/documents/remove/remove'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { updateDocument } from '#/documents/updateDocument'
import { accountWork, followsFromAccountEnd } from '#/foundations/accountWork'
import type { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { backgroundGate } from '#/foundations/portalGate'
import * as crashReporter from '#/platform/crashReporter'
import { databaseExists, openDatabase } from '#/platform/sqlite'
import { DiskFullError } from '#/platform/sqlite/errors'
import { DocumentSearchEngine, documentSearchEngine as engine } from '#/search/documentSearchEngine'
import {
  getTypeOfChange,
  populateMetadataSearchMiddleware,
  queueDocumentChange,
} from '#/search/indexMiddleware'
import { registerSearch } from '#/search/registerSearch'
import { SchemaMigrator } from '#/search/schemaMigrator'
import { createSqliteDatabase, type MobileSqliteDatabase } from '#/search/searchDatabase'
import type { IndexableDocument } from '#/search/searchDocument'
import { globalState } from '#/store/state/globalState'
import { undoDocumentAction } from '#/syncing/foreground/undo'

let library: TestLibrary

/**
 * The parsed id is the length of the id, so a test knows under which key to put a text: 'restored'
 * reads contents[8]. Ids of equal length, such as 'a' and 'b', share one text.
 */
const article = (id: string, fields: Partial<IndexableDocument> = {}) => ({
  id,
  category: 'article' as const,
  saved_at: 1,
  triage_status: 'new' as const,
  parsed_doc_id: id.length,
  title: `Title of ${id}`,
  ...fields,
})

/**
 * Sorted by id, so it tells which documents match and nothing of their rank. It sees ten rows at
 * most.
 */
const find = async (text: string): Promise<string[]> =>
  (await engine.searchDocuments(text, 10)).rows.map(({ doc_id }) => doc_id).sort()

/**
 * Stands for the next start of the app: a new engine that knows nothing of the shared one and has
 * to work from the file it finds.
 */
const restart = () => new DocumentSearchEngine(createSqliteDatabase, new SchemaMigrator())

/**
 * Tests that read or alter an index filled from the library wait here after init, so that they
 * don't run ahead of the filling.
 */
const waitForIndex = () =>
  vi.waitFor(async () => expect(await Cache.getItem('searchSchemaVersion')).toBe(1))

/** The contents on the device, by parsed document. */
let contents: Record<string, string>
const manifest = { chapter: { id: '900' } }
/** Of which books the chapters are to be loaded. */
let queuedBooks: string[]

beforeEach(async () => {
  registerSearch()
  library = await startTestLibrary()
  contents = {}
  queuedBooks = []
  backgroundGate.serve({
    getCacheItem: Cache.getItem,
    setCacheItem: Cache.setItem,
    clearAllDocumentContentStores: async () => {},
    // An id without a text is left out of the answer, not returned with an empty one. Every text
    // that is returned carries the same manifest with one chapter.
    loadDocumentContentByIds: async (ids: string[]) =>
      Object.fromEntries(
        ids.flatMap((id) => (contents[id] ? [[id, { id, html: contents[id], manifest }]] : [])),
      ),
    queueLoadForChunksFromManifest: async (docId: string) => void queuedBooks.push(docId),
  })
  // Clears what the test before has left in the index. The gate above is served by then, as the
  // engine's work may call on it.
  await engine.destroy()
  // While this is false, documents handed to the engine can't be found, as the test of the first
  // download shows; the other tests need it true from the start.
  globalState.setState({ persistentStateLoaded: true })
})

test.each([
  ['도서관 소개', '소개'],
  ['ガイド ブック', 'ガイド'],
  ['Một ngày', 'một'],
])('"%s" is found whichever way its letters are put together', async (title, word) => {
  // NFD takes letters apart, so that 'é' becomes 'e' and an accent. One title is stored apart, one
  // as typed here, and one text apart; the word is then asked for in both forms, and each form
  // must find all three.
  await engine.upsertDocuments([
    article('apart', { title: title.normalize('NFD') }),
    article('together', { title }),
    article('text', { html_content: `<p>${title.normalize('NFD')}</p>` }),
  ])
  expect(await find(word)).toEqual(['apart', 'text', 'together'])
  expect(await find(word.normalize('NFD'))).toEqual(['apart', 'text', 'together'])
})

test('the closest matches come first, and paging reaches every match once', async () => {
  const titles = ['deep work', 'deep workshop', 'work that is deep']
  // n % 3 deals the three titles out in turn. Equal ranks within each twenty are what could make
  // paging repeat or skip a row.
  await engine.upsertDocuments(
    // Twenty of each rank the same.
    Array.from({ length: 60 }, (_, n) => article(`${n}`, { title: titles[n % 3] })),
  )
  // The capital and the opening quote without its partner must neither break the query nor narrow
  // it.
  let result = await engine.searchDocuments('Deep “work', 7)
  expect(result).toMatchObject({ totalCount: 60, rows: { length: 7 } })
  expect(result.rows[0]?.title_match).toBe('<mark>deep work</mark>')
  // 60 / 7 is about 8.6, so the loop runs for pages 1 to 8; with the first page that makes room
  // for 63 rows, enough for all 60.
  for (let page = 1; page < 60 / 7; page++) {
    result = await engine.loadMoreResultRows(result)
  }
  // A row that came twice in place of another would leave fewer than 60 different ids.
  expect(new Set(result.rows.map(({ doc_id }) => doc_id)).size).toBe(60)
  // Each row becomes the place of its title in the list, so the order must read twenty 0s, twenty
  // 1s, twenty 2s: the exact title, then the longer word, then the words apart.
  const order = result.rows.map(({ title }) => titles.indexOf(title!))
  expect(order).toEqual(order.toSorted())
})

test('a title with a single letter or digit comes before others like it', async () => {
  const titles = ['Letter 536 from the river', 'Letter 4 from the river', 'Vitamin D', 'Vitamin C']
  await engine.upsertDocuments(titles.map((title) => article(title, { title })))
  // The second of each pair is asked for, so that the order of adding can't put it first. The
  // count of 2 shows that the lone '4' or 'C' lifts its title without shutting out the other.
  for (const title of [titles[1]!, titles[3]!]) {
    const { rows, totalCount } = await engine.searchDocuments(title, 10)
    expect([rows[0]?.title, totalCount]).toEqual([title, 2])
  }
})

test('paging reaches every match while the index grows', async () => {
  const add = (title: string, count: number) =>
    engine.upsertDocuments(Array.from({ length: count }, (_, n) => article(title + n, { title })))
  await add('river', 15)
  await add('other', 30)
  const result = await engine.searchDocuments('riv', 10)
  await add('more', 30)
  // Fifteen titles match 'riv'. Ten came with the first page, and the five others must follow
  // although thirty documents were added in between.
  expect((await engine.loadMoreResultRows(result)).rows).toHaveLength(15)
})

test('markup that a text speaks of is text', async () => {
  const html_content = '<p>Write &lt;mark&gt; for owls &amp; foxes</p>'
  await engine.upsertDocuments([article('a', { html_content, author: '<i>Owl</i>' })])
  // Only the mark tags around a match are real markup. The brackets that the text speaks of stay
  // escaped, and an author given with tags is taken as plain text and escaped too.
  expect((await engine.searchDocuments('owl', 10)).rows[0]).toMatchObject({
    content_match: 'Write &lt;mark&gt; for <mark>owls</mark> &amp; foxes',
    author_match: '&lt;i&gt;<mark>Owl</mark>&lt;/i&gt;',
  })
  // The names of entities aren't words of the text, so the 'lt' of an escaped bracket must not be
  // found.
  expect(await find('lt')).toEqual([])
})

test('a year beside a short word leaves the best title its place', async () => {
  const html_content = '<p>It came out in 2023, one of the films that are best left alone.</p>'
  // Both documents hold all four words: 'letter' in its text, 'films' in its title save for 'in',
  // which its text supplies. The title has to outweigh a text that has them all together.
  await engine.upsertDocuments([
    article('letter', { html_content }),
    article('films', { title: 'The 50 best films of 2023', html_content: '<p>In no order.</p>' }),
  ])
  expect((await engine.searchDocuments('best films in 2023', 10)).rows[0]?.doc_id).toBe('films')
})

test('everyday words take no minute where a very long book has tens of thousands of them', async () => {
  // Each repetition has 'the' twice, which makes 40,000 of them in one document.
  const html_content = `<p>${'of the sea and the land '.repeat(20_000)} history world</p>`
  await engine.upsertDocuments([article('book', { html_content, title: 'The sea' })])
  // The clock starts after the indexing, so the limit of three seconds covers the three searches
  // alone; 'th' is among them because a beginning matches even more than the whole word.
  const start = performance.now()
  for (const text of ['the history of the world', 'the', 'th']) {
    expect({ text, found: await find(text) }).toEqual({ text, found: ['book'] })
  }
  expect(performance.now() - start).toBeLessThan(3000)
})

test('of its summaries, a document is found by the one that is shown', async () => {
  // With both summaries present the generated one is indexed, and words of the other find nothing.
  await engine.upsertDocuments([article('a', { summary: 'Lisbon', generated_summary: 'Madrid' })])
  expect([await find('madrid'), await find('lisbon')]).toEqual([['a'], []])
})

test('a title is found as it is typed, whatever joins or parts its letters', async () => {
  // The title hides a soft hyphen inside one word and writes 'fi' as a single character in
  // another; neither is what a reader types.
  await engine.upsertDocuments([article('a', { title: 'Wärme\u00adpumpe, ﬁnanced' })])
  expect([await find('wärmepumpe'), await find('financed')]).toEqual([['a'], ['a']])
})

// Each row has a text, queries that must find it and queries that must not. The last column keeps
// the matching from growing too loose: '10 km' is found by '10km run' but not by '1km', and the
// letters of '旧书店' don't answer to '店书'.
test.each([
  ['城市边缘的旧书店', ['旧书店', '书店', '城市 旧书'], ['店书']],
  ['海辺の小さな図書館', ['図書館', '小さな', '海辺 図書館'], ['館書']],
  ['2024年iPhone手机', ['手机', 'iphone', '2024'], ['年手']],
  ['สูตรข้าวผัดปู', ['ข้าวผัด', 'ผัด', 'ปู'], ['ขาวผัด', 'ปี']],
  ['ສະບາຍດີ', ['ດີ'], ['ດາ']],
  ['မြန်မာစာ', ['စာ', 'မာစာ'], ['စီ']],
  ['ភាសាខ្មែរ', ['ខ្មែរ'], ['ខម']],
  ['पानी का गीत', ['पानी', 'गीत पानी'], ['पिन']],
  ['हिंदी में चाँद, मुम्बई', ['हिन', 'हिन्', 'हिन्दी', 'हिंदी', 'चांद', 'चाँद', 'मे', 'मुंबई'], ['हिदी']],
  ['ज़्यादा पढ़ना', ['ज्यादा', 'ज़्यादा', 'पढ़ना'], ['याद']],
  ['אֵת הַשָּׁמַיִם', ['השמים', 'הַשָּׁמַיִם'], []],
  ['الكِتابُ', ['الكتاب'], []],
  ['أحمد في مكتبة الإسكندرية', ['احمد', 'أحمد', 'مكتبه الاسكندرية'], ['حمد']],
  ['Пётр и ёлка', ['петр', 'Пётр', 'елка'], ['елки']],
  ['Ο δρόμος της Αθήνας', ['δρομος', 'δρόμος', 'ΑΘΗΝΑΣ'], ['δρομοι']],
  ['Τὸ φῶς τοῦ ἀνθρώπου, ᾠδὴ', ['φως', 'φῶς', 'του ανθρωπου', 'ωδη'], ['φωτ']],
  ['Isparta’da Işıl Hanım', ['ısparta', 'Işıl', 'ışıl hanım', 'isil'], ['asparta']],
  ['Phở ở Đà Nẵng', ['pho', 'da nang', 'Đà Nẵng'], ['phi']],
  ['CO₂ und 10⁹ Sterne', ['CO2', 'co₂', '109'], ['CO3']],
  ['Ein 2×4 mit M6×20', ['2x4', '2×4', 'm6x20'], ['2x6']],
  ['Die Straße nach Łódź', ['strasse', 'STRASSE', 'Straße', 'lodz'], ['strase']],
  ['ＮＨＫ ２０２４年 ｶﾞｲﾄﾞ', ['nhk', '2024年', 'ガイド'], []],
  ['𝗛𝗼𝘄 𝘁𝗼 𝑛𝑒𝑔𝑜𝑡𝑖𝑎𝑡𝑒 𝑡ℎ𝑒𝑚', ['negotiate', 'How to negotiate them', '𝗛𝗼𝘄'], []],
  ['Oʻzbekiston, Пʼять', ["o'zbekiston", 'o‘zbek', 'oʻzbekiston', "п'ять"], ['zbek xalq']],
  ['GROẞE Wärme\u200bpumpe', ['große', 'grosse', 'wärmepumpe'], []],
  ['도서관에서 만난 일기가', ['도서관 일기', '일기 만난'], ['서관']],
  ['기후 변화와 인공지능', ['기후변화', '기후변화 인공지능', '인공 지능'], ['후변화']],
  ['ארה"ב מפרסמת דו״ח', ['ארהב', 'דוח ארהב', 'ארה"ב'], ['ארחב']],
  ['پیش‌بینی هوا', ['پیشبینی', 'پیش بینی'], ['بینی‌پیش']],
  ['K-팝의 역사, BTS가 연 공연', ['K-팝 역사', 'BTS 공연'], ['K-랩 역사']],
  ['הַסֵּפֶר שבבית ובגינה', ['ספר', 'סֵפֶר', 'גינה בית', 'בבית'], ['פר']],
  ['قرأ الكتاب في البيت وللمدينة', ['كتاب', 'بيت كتاب', 'البيت'], ['تاب']],
  [
    'آن‌ها نمی‌خواهند کتاب‌های ارزان‌تر',
    ['آنها', 'نمیخواهند', 'کتابهای ارزانتر', 'آن‌ها', 'آن ها'],
    ['زان'],
  ],
  ['آنها میخواهند', ['آن‌ها', 'می‌خواهند', 'آن‌ها می‌خواهند'], ['خواهند']],
  ['ما در شهر', ['ما در'], ['مادر']],
  ['عام ١٩٩٨، سال ۱۳۷۷', ['1998', '1377', '١٩٩٨', '۱۳۷۷', '۱۹۹۸'], ['1997']],
  ['茶馆里的猫', ['茶', '猫'], ['本']],
  [
    'Don’t e-mail 10,000 U.S. Ph.D.s by Wi-Fi in Covid-19 times, J.K.',
    ['email', 'dont 10000', 'us phd', 'wifi', 'wi-fi', 'wi fi', 'covid19', 'jk'],
    ['ail', 'don 1000'],
  ],
  ['A 10 km run, 2.5 l of water', ['10km run', '10 km', '2.5l', 'water 10km'], ['1km', '5km']],
  ['Running 5km with a PS5', ['running 5 km', 'a 5 km', '5 km', 'ps 5'], ['6 km running']],
  ['#Zanzibar for $10,400, @marguerite', ['zanzibar', '10400 zanzibar', 'marguerite'], ['zan 83']],
  ['Episode #318: up by 63%', ['episode 318', 'up 63', '#318', '63%'], ['episode 31']],
  ['Ann O’Brien and others', ['obrien', "o'brien", 'o brien', 'others'], ['oann']],
  ['Email 10000 coworkers', ['e-mail', 'co-workers', '10,000', '10.000'], ['e mail', '10 000']],
])('%s is found by any of its words', async (text, found, notFound) => {
  // The same text goes into the title, the body and the author of three documents, so a query must
  // succeed in all three fields or fail in all three.
  await engine.upsertDocuments([
    article('title', { title: text }),
    article('text', { html_content: `<p>${text}</p>` }),
    article('author', { author: text }),
  ])
  for (const query of found) {
    // The query stands beside its result so that a failing row names the query at fault.
    expect([query, await find(query)]).toEqual([query, ['author', 'text', 'title']])
  }
  for (const query of notFound) {
    expect([query, await find(query)]).toEqual([query, []])
  }
})

test('a text is shown as it is written', async () => {
  await engine.upsertDocuments([
    article('a', { title: '城市边缘的旧书店', html_content: `<p>สูตรข้าวผัดปู${'น้ำ'.repeat(10)}</p>` }),
  ])
  // The index may fold and split letters as it likes; what comes back must have the original ones,
  // with the marks around the whole word.
  expect((await engine.searchDocuments('旧书店', 10)).rows[0]).toMatchObject({
    title: '城市边缘的旧书店',
    title_match: '城市边缘的<mark>旧书店</mark>',
  })
  expect((await engine.searchDocuments('ข้าวผัด', 10)).rows[0]?.content_match).toBe(
    `สูตร<mark>ข้าวผัด</mark>ปู${'น้ำ'.repeat(10)}`,
  )
  // A collection of letters that search treats like others. One match in it brings the whole title
  // back, so any letter changed on the way would show.
  const title =
    'Işıl liest أحمد in der Straße: 10⁹ CO₂, ١٩ ۱۴, 2×4, Œuvre, Ελλάδα, ᾧ β̂, ёж, Đà Nẵng, ज़्यादा, मुम्बई, हिंदी, अङ्क, चाँद, ḫ, Oʻahu'
  await engine.upsertDocuments([article('b', { title })])
  // The query has seven letters and the marked word six, so the marks have to follow the letters
  // as written, not the length of what was typed.
  expect((await engine.searchDocuments('strasse', 10)).rows[0]).toMatchObject({
    title,
    title_match: title.replace('Straße', '<mark>Straße</mark>'),
  })
})

test.each([
  ['旧书店', '海辺の図書館', ['书店', '図書館']],
  ['Чайка'.normalize('NFD'), 'Tiếng Việt'.normalize('NFD'), ['Чайка', 'Tiếng Việt']],
  ['Η Αθήνα', 'Straße', ['Αθηνα', 'strasse']],
  ['Donau\u00addampf\u00adschiff', 'An oﬃce', ['Donaudampfschiff', 'office']],
  ['𝗛𝗼𝘄', 'Oʻzbekiston', ['how', "o'zbekiston"]],
  ['CO₂, φῶς', '5 km²', ['CO₂ φως', 'km2']],
  ['A 2×4', 'M6×20', ['2x4', 'm6x20']],
  ['عام ١٩٩٨', 'سال ۱۳۷۷', ['1998', '1377']],
  ['चाँद', 'मुम्बई', ['चांद', 'मुंबई']],
])(
  'an index in which an earlier app wrote "%s" finds it too, once it is renewed',
  async (title, content, queries) => {
    await library.addDocuments(article('a'), article('b'))
    await engine.init()
    await waitForIndex()
    const index = await openDatabase('search15.sqlite')
    // Written past the engine, so the old spelling lands in the index untouched. Only the first
    // row changes, which is why each query below counts one.
    await index.run('UPDATE documents SET title = ?, content = ? WHERE rowid = 1', [title, content])
    // Without this table the next engine has to take the rows up for renewal. The table is back
    // and empty once it has finished, which is waited for below.
    await index.run('DROP TABLE rows_to_renew_6')
    const current = restart()
    const count = async (text: string) => (await current.searchDocuments(text, 10)).totalCount
    await vi.waitFor(async () => expect(await Promise.all(queries.map(count))).toEqual([1, 1]))
    await vi.waitFor(async () =>
      expect(await index.all('SELECT * FROM rows_to_renew_6')).toEqual([]),
    )
    // The renewal should be over before the test ends, or it would run on into the next one.
    await vi.waitUntil(() => !globalState.getState().isMigratingSearchDatabase)
  },
)

test('an index in which an earlier app wrote another summary than the one shown is put right', async () => {
  await library.addDocuments(article('a', { summary: 'Lisbon', generated_summary: 'Madrid é' }))
  await engine.init()
  await waitForIndex()
  const index = await openDatabase('search15.sqlite')
  // Puts the summary that isn't shown where the shown one was, as in an index written by other
  // rules.
  await index.run("UPDATE documents SET summary = 'Lisbon é'")
  await index.run('DROP TABLE rows_to_renew_6')
  const current = restart()
  const count = async (text: string) => (await current.searchDocuments(text, 10)).totalCount
  await vi.waitFor(async () =>
    expect([await count('madrid'), await count('lisbon')]).toEqual([1, 0]),
  )
  await vi.waitUntil(() => !globalState.getState().isMigratingSearchDatabase)
})

test('a text that arrives later is added, and shown in its sentence', async () => {
  // A document in the feed isn't counted, so the total is 1 and not 2.
  await engine.upsertDocuments([article('a'), article('b', { triage_status: 'feed' })])
  expect(await engine.getDocumentCounts()).toEqual({ total: 1, withContent: 0 })
  // The same id comes again, now with a text: the total stays at 1 and only the count of those
  // with content rises.
  await engine.upsertDocuments([article('a', { html_content: '<p>The <i>owl</i> flies.</p>' })])
  expect(await engine.getDocumentCounts()).toEqual({ total: 1, withContent: 1 })
  expect(await engine.getAllDocuments()).toMatchObject([{ doc_id: 'a', content: 'The owl flies.' }])
  // The plural finds the singular, and the marks go around the word as it stands in the sentence.
  const { rows } = await engine.searchDocuments('owls', 10)
  expect(rows[0]?.content_match).toBe('The <mark>owl</mark> flies.')
})

test('a text that was read anew is indexed anew, and only then', async () => {
  const arrive = (html_content: string) => engine.upsertDocuments([article('a', { html_content })])
  // Reads the stored blocks of the index themselves, in hex so that they compare as strings. Equal
  // blocks mean that nothing was written anew, which a search couldn't tell.
  const readIndex = async () =>
    (await openDatabase('search15.sqlite')).all('SELECT id, hex(block) FROM documents_data')
  await arrive('<p>An owl</p>')
  const index = await readIndex()
  // New markup around the same words yields the same text, so the blocks must stay as they were.
  await arrive('<p>An <b>owl</b></p>')
  expect(await readIndex()).toEqual(index)
  await arrive('<p>A fox</p>')
  expect([await find('owl'), await find('fox')]).toEqual([[], ['a']])
})

test('the index follows every change of the library', async () => {
  await library.addDocuments(
    article('deleted'),
    article('restored'),
    article('from-feed', { triage_status: 'feed' }),
    article('to-feed'),
    article('edited'),
  )
  // The keys come to 8 and 9, the parsed ids of these two. The other three documents have no text.
  contents = {
    ['restored'.length]: 'restored words',
    ['from-feed'.length]: 'words of a feed',
  }
  await engine.init()
  await waitForIndex()
  // 'from-feed' is in the library but not in the index, as documents of the feed are kept out.
  expect(await find('title')).toEqual(['deleted', 'edited', 'restored', 'to-feed'])

  await backgroundGate.emit('persistentStateLoadedFromServer')
  const options = { eventName: 'test', userInteraction: 'tap' } as const
  await deleteDocumentById('deleted', { ...options })
  // The event of this deletion is kept, since undoing it is what brings the document back.
  const { userEvent } = await deleteDocumentById('restored', { ...options })
  await vi.waitFor(async () => expect(await find('title')).toEqual(['edited', 'to-feed']))

  await undoDocumentAction(userEvent!.id, 'tap')
  const move = (id: string, triage_status: DocumentLocation) =>
    updateDocument(id, (doc) => void Object.assign(doc, { triage_status }), options)
  await move('from-feed', 'later')
  await move('to-feed', 'feed')
  await updateDocument('edited', (doc) => void (doc.title = 'Owls'), options)
  // Both texts must be there: one returns with the undone deletion, the other comes in as its
  // document leaves the feed.
  await vi.waitFor(async () => expect(await find('words')).toEqual(['from-feed', 'restored']))
  // 'edited' has lost the word with its new title, and 'to-feed' has left the index by moving.
  expect(await find('title')).toEqual(['from-feed', 'restored'])
  expect(await find('owl')).toEqual(['edited'])
})

test('a page whose text comes before its title is found by both', async () => {
  const address = 'https://a.example/b'
  // Until a page is loaded its address serves as its title.
  const loading = ['a', 'b'].map((id) => article(id, { url: address, title: address }) as Document)
  await engine.upsertDocuments(loading.map((doc) => ({ ...doc, html_content: 'Some words' })))
  const loaded = loading.map((doc) => ({ ...doc, title: 'Owls', author: 'Fox' }))
  // Two ways to the real title: 'a' is queued as loading and then updated, 'b' is queued once,
  // already loaded. Both must replace the address and keep the text that came first.
  queueDocumentChange({ doc: loading[0]!, type: 'insert' })
  queueDocumentChange({ doc: loaded[0]!, type: 'update' })
  queueDocumentChange({ doc: loaded[1]!, type: 'insert' })
  await vi.waitFor(async () => expect(await find('owls')).toEqual(['a', 'b']))
  expect([await find('fox'), await find('words')]).toEqual([
    ['a', 'b'],
    ['a', 'b'],
  ])
})

test('a book that comes after its text can be found, and its chapters are loaded, unless it is gone again', async () => {
  const [book, deleted] = ['book', 'deleted'].map((id) => article(id) as Document)
  contents = { 4: 'Some words', 7: 'Other words' }
  // Only 'book' joins the library. A text waits for 'deleted' as well, under 7, but its queued
  // insert must leave it neither findable nor with chapters to load.
  await library.addDocuments(book!)
  queueDocumentChange({ doc: book!, type: 'insert' })
  queueDocumentChange({ doc: deleted!, type: 'insert' })
  await vi.waitFor(async () => expect(await find('words')).toEqual(['book']))
  await vi.waitFor(() => expect(queuedBooks).toEqual(['book']))
})

test('a page that an earlier app left in the index under its address gets its title', async () => {
  const url = `https://a.example/${'b'.repeat(400)}`
  await library.addDocuments(article('a', { url, title: 'Owls' }))
  await engine.init()
  await waitForIndex()
  const index = await openDatabase('search15.sqlite')
  // The address has 418 characters and the stored title its first 350, so comparing the two for
  // equality would miss this row.
  await index.run('UPDATE documents SET title = ?', [url.slice(0, 350)])
  // With this SQL index gone, the file looks like one that the next engine still has to put right.
  await index.run('DROP INDEX documents_titled_by_address')
  const current = restart()
  await vi.waitFor(async () =>
    expect(await current.searchDocuments('owls', 10)).toMatchObject({ totalCount: 1 }),
  )
})

test('changes that the end of the app kept from the index reach it at the next start', async () => {
  await library.addDocuments(article('renamed'), article('deleted'))
  await engine.init()
  await waitForIndex()
  await backgroundGate.emit('persistentStateLoadedFromServer')
  const options = { eventName: 'test', userInteraction: 'tap' } as const
  // A promise that doesn't settle stands for work cut off by the end of the app: the library has
  // the change, the index doesn't.
  const ending = vi.spyOn(engine, 'upsertDocuments').mockReturnValue(new Promise(() => {}))
  const removing = vi.spyOn(engine, 'removeDocuments').mockReturnValue(new Promise(() => {}))
  await updateDocument('renamed', (doc) => void (doc.title = 'Owls'), options)
  await deleteDocumentById('deleted', { ...options })
  await vi.waitFor(() => expect(ending).toHaveBeenCalled())
  // The real methods must be back before the second start, or the changes would hang there again.
  ending.mockRestore()
  removing.mockRestore()

  // Setting up the middleware again and repeating the event plays the next start, in which the
  // leftover changes are indexed.
  populateMetadataSearchMiddleware(database.getInstance())
  await backgroundGate.emit('persistentStateLoadedFromServer')
  await vi.waitFor(async () => expect(await find('owls')).toEqual(['renamed']))
  await vi.waitFor(async () => expect(await find('title')).toEqual([]))
})

test('what was not yet indexed of a library that is gone stays out of the next index', async () => {
  await backgroundGate.emit('persistentStateLoadedFromServer')
  // Not waited for: the change must still be in the queue when its library goes.
  queueDocumentChange({ doc: article('old') as Document, type: 'insert' })
  await database.destroyInstance()
  await engine.destroy()
  await database.initialize()
  queueDocumentChange({ doc: article('new') as Document, type: 'insert' })
  // Both titles have the word, so an 'old' left over in the queue would show up here.
  await vi.waitFor(async () => expect(await find('title')).toEqual(['new']))
})

test('texts that are still being indexed as the account leaves the device fail without a report', async () => {
  const indexing = engine.upsertDocuments([article('late', { html_content: '<p>Late</p>' })])
  // Caught at once, because the indexing may fail while the engine is being destroyed, before
  // anything awaits it.
  const failure = indexing.catch((error) => error)
  await engine.destroy()
  accountWork.end()
  // Account work is begun again whatever the outcome, so the tests after this one don't run in an
  // ended account.
  onTestFinished(accountWork.begin)
  expect(await failure).toSatisfy(followsFromAccountEnd)
})

test('a document that is deleted and restored in the batch after stays findable', async () => {
  const documents = Array.from({ length: 100 }, (_, n) => article(`${n}`))
  await engine.init()
  await waitForIndex()
  await engine.upsertDocuments([article('owl')])
  // Each round queues a hundred changes, 'owl' and then '1' to '99'. The removal and the restoring
  // therefore lie a hundred changes apart, and the earlier one must not win.
  for (const type of ['remove', 'insert'] as const) {
    queueDocumentChange({ doc: article('owl') as Document, type })
    for (const doc of documents.slice(1)) {
      queueDocumentChange({ doc: doc as Document, type: 'insert' })
    }
  }
  await vi.waitFor(async () => expect(await find('99')).toEqual(['99']))
  // One more removal after the queue has worked, to show that it takes away its own document and
  // not 'owl'.
  await engine.removeDocuments(['99'])
  expect(await find('owl')).toEqual(['owl'])
})

test('of the writes to a document, most leave the index alone', () => {
  // Each change below is laid over this document, whose parsed id is 1, and answers to the
  // expected type at the same position.
  const before = { ...article('a'), _deleted: false }
  const changes: Partial<Document>[] = [
    { lastOpenedAt: 5 },
    { notes: 'x' },
    { parsed_doc_id: 7 },
    { parsed_doc_id: null },
  ]
  expect(changes.map((change) => getTypeOfChange(before, { ...before, ...change }))).toEqual([
    undefined,
    'update',
    // Its new text may have come before.
    'insert',
    'remove',
  ])
})

test.each([
  ['at the next start', "UPDATE documents_data SET block = x'00000000ff'", restart],
  ['by a search', "UPDATE documents_data SET block = x'00' WHERE id > 10", () => engine],
])('a corrupt file, found %s, is made anew from the library', async (_, damage, getEngine) => {
  // Replaced so that the report can be counted and goes nowhere.
  const captureException = vi.spyOn(crashReporter, 'captureException').mockImplementation(() => {})
  await library.addDocuments(article('a'))
  await engine.init()
  await waitForIndex()
  await (await openDatabase('search15.sqlite')).run(damage)
  const current = getEngine()
  // Repeated until the new index is filled; the single document can only come from the library.
  await vi.waitFor(async () =>
    expect(await current.searchDocuments('title', 10)).toMatchObject({ totalCount: 1 }),
  )
  // However many searches ran meanwhile, the damage is reported once.
  expect(captureException).toHaveBeenCalledOnce()
})

test('the first download is indexed once it is complete', async () => {
  globalState.setState({ persistentStateLoaded: false })
  await engine.init()
  await library.addDocuments(article('a'))
  // Handed over while the library is incomplete, so it must not be findable yet.
  await engine.upsertDocuments([article('a')])
  expect(await find('title')).toEqual([])
  await backgroundGate.emit('persistentStateLoadedFromServer')
  // The flag is up as soon as the event has been handled and drops when the index is filled, so
  // both ends of the work are checked.
  expect(globalState.getState().isMigratingSearchDatabase).toBe(true)
  await waitForIndex()
  expect(await find('title')).toEqual(['a'])
  expect(globalState.getState().isMigratingSearchDatabase).toBe(false)
})

test('the texts of the index before this one are taken over, and that file goes', async () => {
  const old = await openDatabase('search2.sqlite')
  await old.run('CREATE TABLE search (id TEXT, body TEXT)')
  // The old rows are named by parsed id: '1' belongs to 'a', whose id has one letter, and '2' to
  // no document here.
  await old.run("INSERT INTO search VALUES ('1', 'an owl'), ('2', 'a fox')")
  await library.addDocuments(article('a'))
  await engine.init()
  await waitForIndex()
  // No contents are set in this test, so the owl can have come from the old file alone.
  expect(await find('owl')).toEqual(['a'])
  expect(await databaseExists('search2.sqlite')).toBe(false)
})

test('an index before this one that is empty has nothing to give, and keeps nothing up', async () => {
  await (await openDatabase('search2.sqlite')).run('CREATE TABLE search (id TEXT, body TEXT)')
  await library.addDocuments(article('a'))
  await engine.init()
  await waitForIndex()
  // The table without rows must not hold up the filling, which then goes by the library.
  expect(await find('title')).toEqual(['a'])
})

test('an index of a newer app is left alone, and can be used again when that is back', async () => {
  // One above the version that the other tests wait for, as a newer app would leave it.
  await Cache.setItem('searchSchemaVersion', 2)
  await expect(find('title')).rejects.toThrow('Unknown search schema version: 2')
  // The same engine is asked again, so the refusal must not have stuck to it.
  await Cache.setItem('searchSchemaVersion', 1)
  expect(await find('title')).toEqual([])
})

test('who hands over a text hears when there is no room for it', async () => {
  await engine.upsertDocuments([article('first')])
  // The page limit holds for a connection and isn't stored in the file, so it has to be set on the
  // engine's own one, reached here by a cast.
  const { connection } = (engine as unknown as { db: MobileSqliteDatabase }).db
  // No more than it has.
  await connection.run('PRAGMA max_page_count = 1')
  const html_content = Array.from({ length: 50_000 }, (_, index) => `word${index}`).join(' ')
  const second = article('second', { html_content })
  await expect(engine.upsertDocuments([second])).rejects.toThrow(DiskFullError)
  // The failed write must leave the index usable, with the earlier document in it.
  expect(await find('first')).toEqual(['first'])

  await connection.run('PRAGMA max_page_count = 1000000')
  // The very same document goes in once there is room, and its last word shows that the text is
  // there to its end.
  await engine.upsertDocuments([second])
  expect(await find('word49999')).toEqual(['second'])
})
