/*
 * Checks read-aloud from two sides: over HTTP, as an app would use it, and by calling the planning
 * and voice functions directly. The client and the documents are set up once before the tests, and
 * the HTTP tests share that one library, so what a test changes or listens to is still there for
 * the next. Most of the direct tests are tables of an input and what it must become. The thread
 * between them is that a plan made before any speech must agree with the sound made later, in
 * length and in the start of words.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Document } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import { BYTES_PER_FRAME, SECONDS_PER_FRAME } from './mp3Frames'
import { planSpeech, type SpokenWord } from './planSpeech'
import { speakLine } from './speakLine'
import { getSpeechPlan } from './speechPlans'
import { timeLine } from './timeLine'
import { speakWithEspeak } from './voice/espeak'
import { speakWithFlite } from './voice/flite'
import { sayLine } from './voice/sayLine'
import { writeNumbers } from './voice/writeNumbers'

const host = provideTestServer({ library: 'sample' })
let client: TestClient
let documents: Document[]
beforeAll(async () => {
  client = new TestClient(host.server)
  documents = Object.values((await client.pull()).documents)
})

/**
 * A frame is 144 bytes and 0.036 seconds, so 4,000 bytes are one second of sound.
 */
const secondsOf = (size: number) => (size / BYTES_PER_FRAME) * SECONDS_PER_FRAME
const named = (title: string) => documents.find((candidate) => candidate.title === title)!

/**
 * Content is asked for by `parsed_doc_id`, not by the document's own id. The levels of `tts` are
 * the voice, the name of the table and the chunk, and under them lies the list of words.
 */
async function tablesOf({ parsed_doc_id }: Document) {
  const { data } = await client.get<{
    data: { tts: Record<string, Record<string, Record<string, SpokenWord[]>>> }[]
  }>(`/ombrel/api/documents/content?filter%5Bid%5D=${parsed_doc_id}`)
  return data[0]!.tts
}

/**
 * Gives back the bare response, because the tests look at its status and headers as well as its
 * bytes.
 */
const fetchSound = ({ id }: Document, query: string, range: string) =>
  client.fetch(`/ombrel/api/documents/${id}/tts_stream_v3.mp3?${query}`, { headers: { range } })

test.each([
  ['A Queue Is a Promise', 'single-chunk-full-content'],
  ['The Surveyor’s Apprentice', 'chapter-2'],
])('%s is as long to hear as its word table says', async (title, chunkId) => {
  const document = named(title)
  const words = (await tablesOf(document))['af_sky']!['word_boundaries_v3_chunked']![chunkId]!

  const query = `voice=af_sky&chunkId=${chunkId}`
  const beginning = await fetchSound(document, query, 'bytes=0-30000')
  expect(beginning.status).toBe(206)
  // The pattern also demands that the stream is longer than 30,000 bytes: the end of a shorter one
  // would be named differently, and the match would fail.
  const size = Number(beginning.headers.get('content-range')!.match(/^bytes 0-30000\/(\d+)$/)![1])
  // The table holds only where words start, so the last one must leave room to be spoken, but no
  // long tail of silence.
  expect(secondsOf(size) - words.at(-1)![0]).toBeGreaterThan(0.3)
  expect(secondsOf(size) - words.at(-1)![0]).toBeLessThan(2)

  const bytes = Buffer.from(await beginning.arrayBuffer())
  // Byte 7001 lies 89 bytes into the frame that starts at 6912, so this range begins within a
  // frame. Both ends of a range are included, hence 29001 as the end of the slice.
  const middle = await fetchSound(document, query, 'bytes=7001-29000')
  expect(Buffer.from(await middle.arrayBuffer()).equals(bytes.subarray(7001, 29001))).toBe(true)
  // The last byte is `size - 1`, so a range from `size` on holds nothing.
  expect((await fetchSound(document, query, `bytes=${size}-`)).status).toBe(416)

  // The fifth member of a word is the number of its paragraph. The first word of paragraph 2 and
  // `paragraphStarts[2]` come from the same rounded sum, so they can be compared exactly.
  const [start] = words.find(([, , , , index]) => index === 2)!
  expect(
    await client.get(
      `/ombrel/api/documents/${document.id}/tts_stream_v3_element_to_timestamp?${query}&elementIndex=2`,
    ),
  ).toEqual({ start_timestamp: start })
})

test('who listens is served before a player that only warms its next chapter', async () => {
  const book = named('The Surveyor’s Apprentice')
  const hear = async (chapter: number, range: string) => {
    const query = `voice=am_michael&chunkId=chapter-${chapter}`
    // The body is read to its end, because lines are spoken only as they are pulled.
    await (await fetchSound(book, query, range)).arrayBuffer()
    return chapter
  }
  // Chapter 3 is asked for first and must still lose. Its range names an end, so its lines fall
  // due 20 seconds later. Neither request has `limitStream`, so neither sleeps: only the due time
  // handed to `speakLine` can hold chapter 3 back.
  expect(await Promise.race([hear(3, 'bytes=160000-900000'), hear(2, 'bytes=-60000')])).toBe(2)
})

test('a text comes with the table of its own voice, and of the one that was heard last', async () => {
  const document = documents.find(({ language }) => language === 'de')!
  expect(Object.keys(await tablesOf(document))).toEqual(['de-DE-KatjaNeural'])
  // One byte is enough, since the voice is noted before any sound is made.
  await fetchSound(document, 'voice=Will', 'bytes=0-0')
  expect(Object.keys(await tablesOf(document))).toEqual(['de-DE-KatjaNeural', 'Will'])
})

test('of a long book, only the chapters being heard come with their tables', async () => {
  const book = named('The Surveyor’s Apprentice')
  const setWords = (value: unknown) =>
    client.push([{ op: 'replace', path: `/documents/${book.id}/word_count`, value }])
  const getChapters = async () =>
    Object.keys((await tablesOf(book))['af_sky']!['word_boundaries_v3_chunked']!)
  expect(await getChapters()).toContain('chapter-1')
  // The sample book is short, so its word count is raised to make it count as long.
  await setWords(200_000)
  await fetchSound(book, 'voice=af_sky&chunkId=chapter-3', 'bytes=0-0')
  expect(await getChapters()).toContain('chapter-3')
  // No test here listens to `chapter-1`, so it can't be among the chapters being heard.
  expect(await getChapters()).not.toContain('chapter-1')
  // The library is shared, so the count is put back.
  await setWords(book.word_count)
})

test('a missing chunk is refused with the text that apps know', async () => {
  // Every object inherits a member called "constructor", so a lookup that didn't ask for own
  // members would find something here.
  const response = await fetchSound(documents[0]!, 'voice=af_sky&chunkId=constructor', 'bytes=0-')
  expect([response.status, await response.text()]).toEqual([
    404,
    'The requested URL was not found on this server.',
  ])
})

test.each([
  ['af_sky', 'Dr. Okafor paid $12.50 — “too much”, she said… at https://example.org/a_b?c=1.'],
  ['am_michael', '-o /tmp/x <speak> ☃ naïve'],
  ['af_sky', '* * *'],
  ['de-DE-KillianNeural', 'Über 120 Brücken führt der Weg 😀 <b> [[x'],
  ['zh-CN-XiaoxiaoNeural', '我们 今天 去 学校。'],
  ['km-KH-PisethNeural', 'សួស្តី'],
])('%s says "%s" in whole frames, as many as planned', async (voice, line) => {
  const sound = Buffer.from(await speakLine(line, voice))
  // The number of frames comes from the plan, not the sound, because the stream's length is
  // announced before its lines are spoken. Sound that is too short would add an empty string to
  // the set below.
  const headers = Array.from({ length: timeLine(line).frames }, (_, frame) =>
    sound.toString('hex', frame * BYTES_PER_FRAME, frame * BYTES_PER_FRAME + 3),
  )
  expect(sound.length).toBe(headers.length * BYTES_PER_FRAME)
  expect(new Set(headers)).toEqual(new Set(['fff348']))
})

test.each([
  ['¾ 1½ 2¹/₂ 1-1/2 ½-inch 1/2c', '3/4 1 1/2 2 1/2 1 1/2 1/2 inch 1/2 c'],
  ['10⁹ 10^9 cm² in Smith³', '10 to the 9 10 to the 9 centimeters squared in Smith3'],
  ['−5 °C, 200ºF, ~50%', 'minus 5 degrees C, 200 degrees F, about 50%'],
  ['Łódź, Bjørn', 'Lodz, Bjorn'],
  ['£12.50, £1, $16.00, -$5, 50¢', '12 pounds 50, 1 pound, 16 dollars, -5 dollars, 50 cents'],
  ['£3 million, €1.5bn or £45m', '3 million pounds, 1.5 billion euros or 45 million pounds'],
  ['$20k, US$2.5-billion, $5/day', '20 thousand dollars, U S 2.5 billion dollars, 5 dollars/day'],
  ['400 µg ±5μg of 10µl', '400 micrograms plus or minus 5 micrograms of 10 micro l'],
  [
    'p < 0.05 in File > Print, ≥38, <5 mg',
    'p less than 0.05 in File Print, at least 38, less than 5 milligrams',
  ],
  ['2.5ml, 5,000m, ½ tsp, 4.5/5', '2.5 milliliters, 5,000 m, 1/2 teaspoon, 4.5 out of 5'],
  [
    '$5–10m, 5%-10%, 3.5–4.5, 9am-5pm',
    '5 to 10 million dollars, 5% to 10%, 3.5 to 4.5, 9am to 5pm',
  ],
  ['1–1½ or 5 – 10, won 3-2', '1 to 1 1/2 or 5 to 10, won 3 to 2'],
  ['1914–18, 2013-07-19, 555-1234, 2019 - 3:30', '1914-1918, 2013 07 19, 555 1234, 2019 3:30'],
  [
    '5\'10" or 5′ 10″, “in 10”, an 8" pan',
    '5 feet 10 inch or 5 feet 10 inch, in 10, an 8 inch pan',
  ],
  ['No. 5, #1, § 5.2, v2.1.3', 'number 5, number 1, section 5.2, v2.1 point 3'],
  ['24/7 since 9/11, at 7.30pm, 0:45', 'twenty-four seven since nine eleven, at 7:30pm, 0 45'],
  ['2 + 2 = 5*1 != 12(3), C++', '2 plus 2 equals 5 times 1 is not 12 3, C plus plus'],
  ['jo.doe@example.com, R&D, e.g. x86_64', 'jo dot doe at example dot com, R and D, e.g. x86 64'],
  ['AI helps the US, its CEOs and VIPs', "ay I helps the U S, its C E O's and V I P's"],
  ['WHO KNOWS US?', 'WHO KNOWS US?'],
  ['IT was a cold night', 'IT was a cold night'],
  [
    'Apollo 11, 12, in 1990, 12, Ms Ng, Ford Co.',
    'Apollo 11, 12, in 1990, 12, miz Ng, Ford company',
  ],
  ['10⁻¹⁹ or 50 % of Gen Z', '10 to the minus 19 or 50 percent of jen Z'],
])('the English voice says "%s" as "%s"', (text, said) => {
  // Entries without text are dropped, so this compares what is said and not at which place. Many
  // cases hold a rule from both sides: "US" is spelt out in one line and a word in "WHO KNOWS
  // US?".
  expect(sayLine(text.split(' ')).filter(Boolean).join(' ')).toBe(said)
})

test.each([
  [
    'en',
    'I paid ₹5,00,000, or 10 000–12 000, in 2020',
    'I paid ₹500,000, or 10,000–12,000, in 2020',
  ],
  ['en', 'a Pixel 9 128 GB', 'a Pixel 9 128 GB'],
  ['de', '250’000 Franken und 12.500 Euro', '250000 Franken und 12.500 Euro'],
  ['cs', 'stojí -12 500,50 nebo 250 000 korun', 'stojí -12500,50 nebo 250000 korun'],
  ['cs', 'volejte 123 456 789 nebo 030 123 456', 'volejte 123 456 789 nebo 030 123 456'],
  ['hr', '12.500 ljudi', '12500 ljudi'],
  ['es', '1,500 pesos, 25,450 pesos y 1,549 €', '1500 pesos, 25450 pesos y 1,549 €'],
  [
    'fr',
    'au XVIIᵉ, au XXIe siècle et sous François Ier',
    'au dix-septième, au vingt-et-unième siècle et sous François premier',
  ],
  ['ru', 'в XIX веке', 'в 19 веке'],
])('before a voice says it, "%s: %s" is "%s"', (language, line, said) => {
  const words = writeNumbers(line.split(' '), language)
  // Joining numbers must not move the words after them. "stojí -12 500,50 nebo 250 000 korun" has
  // seven words and five after joining, so two entries stay empty.
  expect(words).toHaveLength(line.split(' ').length)
  expect(words.filter(Boolean).join(' ')).toBe(said)
})

test.each([
  ['5–10 %', '5 bis 10 %'],
  ['(z.B. Nr. 7)', '(zum Beispiel Nummer 7)'],
  ['M. Dupont', 'Monsieur Dupont', 'fr'],
  ['Hinz & Kunz', 'Hinz und Kunz'],
  ['Nur –5 Grad', 'Nur minus 5 Grad'],
  ['1/2 Liter', 'ein halb Liter'],
  ['Il fait -5 °C', 'Il fait moins 5 °C', 'fr'],
  ['昨日、 12 月 に', 'キノー、 ジューニガツ ニ', 'ja'],
])('a voice says "%s" as "%s"', async (text, said, language = 'de') => {
  const speaker = { language, gender: 'male' } as const
  const own = await speakWithEspeak(text.split(' '), speaker)
  const other = await speakWithEspeak(said.split(' '), speaker)
  // Sound can't be compared by its words, so its length stands in for them. Word starts wouldn't
  // match either: "5–10 %" is two words, "5 bis 10 %" four.
  expect(Math.abs(own.end - other.end)).toBeLessThan(0.1)
})

test('numbers in a row are said as numbers, each with its place', () => {
  const [digits, words] = ['Apollo 11, 12 and 14', 'Apollo eleven 12 and 14'].map((line) =>
    speakWithFlite(line.split(' '), 'male'),
  )
  // One decimal here means less than 0.05 seconds apart. Were "11, 12" run together as one number,
  // the lengths would differ.
  expect(digits!.end).toBeCloseTo(words!.end, 1)
  expect(digits!.starts).not.toContain(undefined)
})

test.each([
  'At 5 a.m. the U.S. and J.K. bought 20 kg, etc. of it, on Jan. 3, from Mr. and Mrs. W. Ng at 50 mph.',
  'We paid No. 5 and #8 at most $5–10m since 1914–18, ±3% or ≥ 38 of 1/2-inch, or 5\'10" by −5 °C.',
  'Ask jo.doe@example.com, R&D or bbc.co.uk if it is < 0.05 and 2 + 2 = 4 in v2.1.3 or ~ 5 – 10 more.',
])('signs, units and shortened words get the time that they take: %s', (line) => {
  const times = timeLine(line)
  const speech = speakWithFlite(times.words, 'female')
  const hurried = times.words.flatMap((word, index) => {
    // A word lasts until the next one starts, and the last until the end of the line.
    const [said, planned] = [speech, times].map(
      ({ starts, end }) => (starts[index + 1] ?? end) - starts[index]!,
    )
    // Only words that get too little time are reported: one planned for 0.3 seconds and spoken in
    // 0.7 is, one planned too long is not. The text names the word and both times, so a failure
    // explains itself.
    return said! > 2 * planned! ? [`${word} ${said} ${planned}`] : []
  })
  expect(hurried).toEqual([])
})

test.each([
  ['<p>Ask Dr. Ng. She knows.</p>', ['Ask Dr. Ng.', 'She knows.']],
  [
    'Am 3. Mai 1987. El Sr. Paz vive en EE. UU. desde 2019. See pp. 123 from Jan. 2021. It ends.',
    [
      'Am 3. Mai 1987.',
      'El Sr. Paz vive en EE. UU. desde 2019.',
      'See pp. 123 from Jan. 2021.',
      'It ends.',
    ],
  ],
  ['Bare <b>te</b>xt<div>in a box<p>and</p>after</div>', ['Bare text', 'in a box', 'and', 'after']],
  ['<p>one<br>two</p><style>p{}</style><script>x</script>', ['one', 'two']],
  ['<p>我们去学校。你好</p>', ['我们 去 学校。', '你好']],
  [
    'Ropes . . . . . . . 12<br>Sails............13<br>=====<br>Lent on ______ by …',
    ['Ropes 12', 'Sails 13', 'Lent on by …'],
  ],
  [
    '<p>In 1987<sup><a href="#3">3</a></sup> le 2<sup>e</sup> had 10<sup>9</sup> or 2<sup>1</sup>/<sub>2</sub>.[4][5]</p>',
    ['In 1987 le 2e had 10⁹ or 2¹/₂.'],
  ],
  ['<p>It takes 10<sup>1-2x</sup> steps.<sup>3-5</sup></p>', ['It takes 10¹⁻²ˣ steps.']],
  ['<p>It came in 1987<sup>(<a href="#3">3</a>)</sup> here.</p>', ['It came in 1987 here.']],
  [
    'In 1987<sup>2</sup> Name™ had 12<sup>2</sup> m² of space.³ It grew.',
    ['In 1987 Name had 12² m² of space.', 'It grew.'],
  ],
])('%s is read as %j', (html, lines) => {
  // "=====" is one sign with four repeats, the fewest that are left out, and its line vanishes for
  // want of words. "3. Mai" doesn't end a sentence but "1987. El" does, as only one or two digits
  // before the dot count as a day.
  expect(planSpeech(html).lines.map(({ text }) => text)).toEqual(lines)
})

test('where only the number of a note stands, the voice begins with what follows', () => {
  const { paragraphStarts } = planSpeech(
    '<p>One.</p><p><a href="#1"><sup>1</sup></a></p><p>Two.</p>',
  )
  expect(paragraphStarts).toHaveLength(3)
  expect(paragraphStarts[1]).toBeGreaterThan(0)
  // The empty paragraph starts where the next line begins, so the two differ only by the pause
  // before the first word of "Two."
  expect(paragraphStarts[2]! - paragraphStarts[1]!).toBeLessThan(0.5)
})

test('a very long text is planned once, and beside the server', async () => {
  const html = '<p>One more <i>sentence</i>, of just eight words.</p>'.repeat(25_000)
  let answers = 0
  // The timer can fire only while this thread is free, so its count shows whether planning blocks
  // it.
  const others = setInterval(() => answers++, 10)
  const plan = await getSpeechPlan(html)
  clearInterval(others)
  expect(plan.lines).toHaveLength(25_000)
  expect(answers).toBeGreaterThan(5)
  // `toBe` asks for the very same object, so a second plan with equal contents would fail.
  expect(await getSpeechPlan(html)).toBe(plan)
})
