/*
 * Checks the assistant from its HTTP calls to the questions that reach the model, and the
 * summaries that are made in the background. A fake model records the questions in model.questions
 * and replies with what model.answer returns, so a test sets the answer first, then asks, then
 * reads what was sent. One host has no model and the other uses the fake one. Through open a test
 * gets a document together with the calls that ask about it or tag it.
 */
import type { ServerResponse } from 'node:http'
import { beforeEach, expect, test, vi } from 'vitest'
import { chapter, packBook } from '../books/testBook'
import { parseFragment } from '../content/contentDom'
import { renderTemplate } from '../export/renderTemplate'
import type { Content, Document } from '../library/documentTypes'
import { provideTestServer, TestClient } from '../testClient'
import { serveSite } from '../testSite'
import { promptSet } from './promptSet'
import { provideTestModel } from './testModel'

const model = await provideTestModel()
const host = provideTestServer({ library: 'sample' })
/**
 * The limit of 3000 is short enough for a test to wait it out, and 200 retry pauses of 50 let
 * questions be repeated many times while the model is away.
 */
const hostWithModel = provideTestServer({
  library: 'sample',
  assistant: { ...model.settings, timeoutMs: 3000 },
  retryPauses: Array(200).fill(50),
})

beforeEach(() => {
  // Tests count the questions and replace the answer, so both start afresh. The array is emptied
  // in place and stays the same object.
  model.questions.length = 0
  model.answer = () => 'An answer.'
})

interface Answer {
  gpt3: string
  prompt: string
  error?: string
}

/**
 * The group's type is renamed to scope, because the prompt spread after it has a type of its own
 * that would overwrite it.
 */
const prompts = promptSet.data.flatMap(({ type: scope, prompts }) =>
  prompts.map((prompt) => ({ scope, ...prompt })),
)
const templateOf = (type: string) => prompts.find((prompt) => prompt.type === type)!.template

/**
 * Takes the first document whose title starts with the given text, or that passes the given check.
 * There must be one, as ask and tag read its id. The documents are those of this single pull, so
 * later changes don't show in them.
 */
async function open({ server }: typeof host, wanted: string | ((it: Document) => boolean)) {
  const client = new TestClient(server)
  const { documents } = await client.pull()
  const document = Object.values(documents).find(
    typeof wanted === 'string' ? ({ title }) => title?.startsWith(wanted) : wanted,
  )!
  // The extra fields come last, so a test can add a selection or replace a default such as
  // systemPrompt.
  const ask = async (prompt: string, fields: object = {}) => {
    const template = { prompt, systemPrompt: 'Be brief.', documentId: document.id, ...fields }
    return (await (await client.post('/ombrel/api/completion/', { template })).json()) as Answer
  }
  const tag = async (tags: string[]) => {
    const body = { document_id: document.id, tags }
    return (await client.post('/ombrel/api/create_auto_tags_for_document', body)).json()
  }
  return { client, documents, document, ask, tag }
}

test('without a model, answers come from the document itself', async () => {
  const { client, document, ask, tag } = await open(host, 'The Lighthouse')
  expect((await ask('Summarize')).gpt3).toMatch(
    /^The log of the lighthouse at Skarvøy begins.*has no language model/,
  )

  const { data } = await client.get<{ data: Content[] }>(
    `/ombrel/api/documents/content?filter%5Bid%5D=${document.parsed_doc_id}`,
  )
  const text = parseFragment(data[0]!.html).textContent
  // For this template the prompt field holds a JSON list of passages, which have to stand in the
  // document word for word.
  const passages = JSON.parse((await ask(templateOf('HIGHLIGHT_DOCUMENT'))).prompt) as string[]
  expect(passages).toHaveLength(5)
  for (const passage of passages) {
    expect(text).toContain(passage)
  }

  // A tag has to match a whole word: ighthou is just a piece of lighthouse and is left out.
  expect(await tag(['birds', 'history', 'economics', 'ighthou'])).toEqual({ tags: ['birds'] })
})

test.each([
  ['an article', 'The Lighthouse'],
  ['a text too long for a model', 'The Long River'],
  ['a PDF', ({ category }: Document) => category === 'pdf'],
  ['a book', ({ category }: Document) => category === 'epub'],
])('every prompt reaches the model rendered, with its text: %s', async (_name, wanted) => {
  const { document, ask } = await open(hostWithModel, wanted)
  const content = (await ask('{# nowisp #}{{ document.content }}')).prompt
  const selection = content.slice(content.length / 2).match(/\b[a-z]{4,} [a-z]{5,}\b/)![0]
  // Quotes, a line break, a backslash, template brackets and a control character. If the typed
  // words were rendered as a template themselves, {{ 6 * 7 }} would become 42 and the search for
  // the exact text would fail.
  const typed = 'Why "so"?\n\\ {{ 6 * 7 }} %} \u0007'

  for (const { scope, type, template } of prompts) {
    // Its rendered prompt is a JSON list of passages, so the checks below don't fit it.
    if (type === 'HIGHLIGHT_DOCUMENT') {
      continue
    }
    const isAboutSelection = ['WORD', 'PASSAGE'].includes(scope) || type === 'CUSTOM'
    // Puts the typed words in as a quoted string. A template without an input call stays as it
    // was, so comparing prompt with template further down tells whether the words belong in the
    // question.
    const prompt = template.replace(/input\("(.+)"\)/, () => JSON.stringify(typed))
    const answer = await ask(prompt, isAboutSelection ? { selection } : {})
    const sent = model.questions.at(-1)!.prompt

    expect(answer, `${scope} ${type}`).toEqual({ gpt3: 'An answer.', prompt: sent, warnings: [] })
    expect(sent).toContain(isAboutSelection ? selection : document.title)
    expect(sent.includes(typed)).toBe(prompt !== template)
    // The typed words are taken out first, as their own brackets would pass for unrendered ones.
    // What is left may have no template marks, no undefined and no empty quoted block.
    expect(sent.replace(typed, '')).not.toMatch(/\{[{%#]|undefined|"""\s*"""/)
    expect(sent.length).toBeLessThan(25_000)
  }
  expect(model.questions[0]).toMatchObject({
    path: '/v1/chat/completions',
    authorization: `Bearer ${model.settings.key}`,
    model: 'small',
    system: 'Be brief.',
  })
})

test.each([
  ['WRITE_REVIEW', 3],
  ['PERMANENT_NOTE', 3],
  ['WRITE_REVIEW', 999],
  ['PERMANENT_NOTE', 999],
])('%s has highlights and notes that a model can take in, of %i', async (type, count) => {
  const { template } = prompts.find((it) => it.scope === 'DOCUMENT' && it.type === type)!
  // Even ones have a note and every third has a tag: of three, number 0 has both, 1 has neither
  // and 2 has a note. A sentence takes about 70 characters, so 999 of them come to some 70,000,
  // far above the limit checked below.
  const highlights = Array.from({ length: count }, (_, at) => ({
    content: `The river rose ${at} times that year, and each time the mill stood still.`,
    note: at % 2 ? '' : `Ask Ada about flood ${at}.`,
    tags: at % 3 ? [] : ['floods'],
  }))
  const values = { document: { title: 'The mill', summary: 'It stood still.' }, highlights }
  const prompt = await renderTemplate(template.replace(/input\(".+"\)/, '""'), values)
  expect(prompt).toMatch(/What I marked:\n(- )?The river rose \d+ times.*Ask Ada about flood \d/s)
  expect(prompt.length).toBeLessThan(25_000)
  // Three highlights are told with their tags; with 999 the prompt has to do without them.
  expect(prompt.includes('(my tags: floods)')).toBe(count === 3)
})

test.each([
  ['character', false],
  ['term', true],
])('the x-ray of a %s in a book knows what stands after it: %s', async (kind, isKnown) => {
  const mention = 'Marek Dovan'
  const tex = '<annotation encoding="application/x-tex">\\frac{h}{2} + \\sqrt{h}</annotation>'
  const depth = `<math><semantics><mi>h</mi>${tex}</semantics></math>`
  // Ninety-nine paragraphs with no-break spaces and a formula that carries its TeX source. They
  // set the mentions far apart, and a place counted in characters depends on how both are read.
  const quay = `<p>It rained&#160;on&#160;the&#160;quay.${depth}</p>`.repeat(99)
  // The name stands twice in the third chapter. The highlight is on the first of the two, so the
  // hanging comes after the reader's place.
  const files = {
    'one.xhtml': chapter(`<p>${mention} was born in Hull.</p>${quay}`),
    'two.xhtml': chapter(`<p>${mention} sold the letters.</p>${quay}`),
    'three.xhtml': chapter(
      `<div>${quay}<p>There stood ${mention}.</p>${quay}<p>They hanged ${mention}.</p></div>`,
    ),
  }
  const title = `The ferry ${kind}`
  await new TestClient(hostWithModel.server).upload('ferry.epub', packBook({ title, files }))
  const { client, document, ask } = await open(hostWithModel, title)
  // Only the third chapter was loaded.
  const highlight = {
    ...{ id: `marked ${kind}`, category: 'highlight', parent: document.id, saved_at: 1 },
    ...{ content: mention, offset: 2487, location: '0/99/200:12,0/99/200:23' },
  }
  // In the location, 99 is the paragraph after the padding, counted from zero, and characters 12
  // to 23 are the name, which follows the 12 characters of "There stood ". The offset 2487 is 99 ×
  // 25 + 12. The highlight is added as a document and also listed among its parent's children.
  await client.push([
    { op: 'add', path: `/documents/${highlight.id}`, value: highlight },
    { op: 'add', path: `/documents/${document.id}/children`, value: [highlight.id] },
  ])
  // Apart from the names, the two runs differ in this reply alone: after "character" the prompt
  // must stop at the reader's place, after "term" it goes on past it.
  model.answer = () => kind
  // No highlight with this id was pushed, so the place has to come from the words around the
  // mention, which occur once in the book.
  const notYetSynced = { highlightId: 'new', focusIndicator: `There stood ${mention}.` }
  for (const asked of [{ highlightId: highlight.id }, notYetSynced]) {
    const { prompt } = await ask(templateOf('TERM_LOOKUP'), { selection: mention, ...asked })
    expect(prompt).toMatch(/born in Hull.*sold the letters/s)
    expect(prompt.includes('hanged')).toBe(isKnown)
  }
})

test('a first answer steers the search in a long text', async () => {
  const { ask } = await open(hostWithModel, 'The Lighthouse')
  model.answer = () => 'manners'
  // Calling response() sends the text rendered so far, "Which word?", and the reply becomes the
  // search word. With 12 tokens before, none after and a limit of 1, the result ends with the
  // sentence that was found.
  const { prompt } = await ask(
    'Which word?{% set word = response() %}{{ document.content | lexical_search(query=word, tokens_before=12, tokens_after=0, limit=1) }}',
  )
  expect(model.questions[0]!.prompt).toBe('Which word?')
  expect(prompt).toMatch(/We did not think of it as science\. It was manners\.\W*$/)
  expect(prompt.length).toBeLessThan(100)
})

test('a prompt knows what stands beside a list in a list, and has parts of a book for any question', async () => {
  // The outer item has words of its own before the inner list. Both must come out, as separate
  // paragraphs and in this order.
  const list = '<ul><li>The right side takes in blood:<ul><li>atrium</li></ul></li></ul>'
  const beats = Array.from({ length: 600 }, (_, beat) => `<p>Beat ${beat} moves the blood on.</p>`)
  const book = packBook({
    title: 'The heart',
    files: { 'one.xhtml': chapter(list + beats.join('')) },
  })
  await new TestClient(hostWithModel.server).upload('heart.epub', book)
  const { ask } = await open(hostWithModel, 'The heart')
  const { prompt } = await ask('{{ document.content }}')
  expect(prompt).toMatch(/^The right side takes in blood:\n\natrium\n\nBeat 0 moves/)

  // ASK occurs more than once and templateOf gives the first, so the last is looked up here.
  const template = prompts.findLast(({ type }) => type === 'ASK')!.template
  model.answer = () => 'TEXT | сердце'
  // Neither the question nor the search word occurs in the English book, yet the prompt still has
  // to carry parts of it.
  await ask(template.replace(/input\(".+"\)/, '"Как бьётся сердце?"'))
  expect(model.questions.at(-1)!.prompt).toMatch(/"""\nBeat \d/)
  await ask(templateOf('TERM_LOOKUP'), { selection: 'сердце' })
  expect(model.questions.at(-1)!.prompt).toMatch(/mention it:\n"""\nсердце/)
})

test('a model is told the numbers that a reader sees, and a page gets its own words back', async () => {
  // Dropping the tags would change what is said: 10⁹ would read 109, and note 3 after 1987 would
  // make it 19873.
  const text = `<p>${'The lamp is cleaned at noon and at dusk. '.repeat(50)}It had 4 × 10<sup>9</sup> germs in 1987<sup><a href="#n">3</a></sup>, and needs <math><mfrac><mi>m</mi><mn>4</mn></mfrac></math> of oil.</p><p>The keeper counts CO<sub>2</sub> in the <ruby>灯台<rt>とうだい</rt></ruby> again.</p>`
  const book = packBook({ title: 'The count', files: { 'one.xhtml': chapter(text) } })
  await new TestClient(hostWithModel.server).upload('count.epub', book)
  const { ask } = await open(hostWithModel, 'The count')
  const told =
    'It had 4 × 10⁹ germs in 1987[3], and needs m/4 of oil.\n\nThe keeper counts CO₂ in the 灯台(とうだい) again.'
  const { prompt } = await ask('{{ document.content }}')
  // The repeated sentence fills the beginning, so just the end is compared.
  expect(prompt.slice(-told.length)).toBe(told)

  // The first selection is written as the model is told it, the second as plain page text with a
  // Markdown link. Both must lead to the same sentence.
  for (const selection of ['10⁹ germs', '109 germs in 1987[3](https://a.example/#n)']) {
    const around = await ask('{{ selection.sentence }}|{{ selection.paragraph }}', { selection })
    expect(around.prompt).toMatch(/^It had 4 × 10⁹ germs.*\|.*10⁹ germs/)
  }
  const search = '{{ document.content | lexical_search(query="CO2", tokens_before=0) }}'
  expect((await ask(search)).prompt).toContain('counts CO₂')
  // Passages meant for the page keep its plain text: CO2 without the lowered digit, and the
  // reading of the characters without brackets.
  const passages = JSON.parse((await ask(templateOf('HIGHLIGHT_DOCUMENT'))).prompt) as string[]
  expect(passages).toContain('The keeper counts CO2 in the 灯台とうだい again.')
})

test('a template knows the highlight and where it stands', async () => {
  const { ask, documents } = await open(host, 'The Lighthouse')
  const highlight = Object.values(documents).find(({ content }) => content?.endsWith('manners.'))!
  // The selection has bold marks and a linked note where the surroundings have a bare [1], and the
  // two must still be matched. "One." and "Two." are cut from the sentence, and the last part
  // shows that the highlight's position follows "the keys."
  const { prompt } = await ask(
    '{{ highlight.note }} {{ highlight.tags }}|{{ selection.sentence }}|{{ (document.content | document_range(0, highlight.position))[-11:] }}',
    {
      highlightId: highlight.id,
      selection: '**was** manners[[1]](https://a.example/notes)',
      focusIndicator: 'One. It was manners[1]. Two.',
    },
  )
  expect(prompt).toBe('Use this for the opening of the talk. quotes|It was manners[1].|the keys.')

  const words = { highlightId: highlight.id, selection: 'manners' }
  const paragraph = (await ask('{{ selection.paragraph }}', words)).prompt
  // The surroundings hold the paragraph up to the selected word and then break off, so the closing
  // full stop has to come from the document.
  const cut = { ...words, focusIndicator: `${paragraph.split('manners')[0]}…` }
  expect((await ask('{{ selection.sentence }}', cut)).prompt).toBe('It was manners.')
  // The address has brackets of its own: a link read up to the first closing bracket would leave a
  // stray one in the selection.
  const inCode = { ...cut, selection: '[`manners`](https://a.example/Manners_(code))' }
  expect((await ask('{{ selection.sentence }}', inCode)).prompt).toBe('It was manners.')
})

// The last case never settles and runs into the time limit of the host. A blank reply and one that
// isn't JSON are told to the person alike.
test.each<[string, (response: ServerResponse) => unknown]>([
  ['failed with status 401', (it) => it.writeHead(401).end(`Wrong key ${model.settings.key}`)],
  ['gave no answer', () => ' \n'],
  ['gave no answer', (it) => it.writeHead(200).end('<html>')],
  ['could not be reached', (it) => it.destroy()],
  ['took too long to answer', () => new Promise(() => {})],
])('the person hears that the model %s', async (what, answer) => {
  // Keeps the log quiet and records its calls. The first case's reply quotes the key, which must
  // not get into the log; the exact match of the body shows that the person doesn't see it either.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { ask } = await open(hostWithModel, 'The Lighthouse')
  model.answer = (_prompt, response) => answer(response)
  expect(await ask('Summarize')).toEqual({ error: `The language model ${what}.` })
  expect(JSON.stringify(warn.mock.calls)).not.toContain(model.settings.key)
  warn.mockRestore()
})

// Maps is passed as the known tag, so MAPS takes that spelling. List marks, quotes, hash signs and
// the separators of several scripts go, while C# keeps its sign. A repeated tag counts once, and
// "None." or an apology gives no tags.
test.each([
  ['Tags: MAPS, "sea birds", History.', ['Maps', 'sea birds']],
  ['1. **coast**\n2. Coast\n- weather', ['Coast', 'weather']],
  ['标签：科技，历史、经济。', ['科技', '历史', '经济']],
  ['```json\n["science", "MAPS"]\n```', ['science', 'Maps']],
  ['#lamps #quays', ['lamps', 'quays']],
  ['science, C#, and boats', ['science', 'C#', 'boats']],
  ['“boats” | «storms»', ['boats', 'storms']],
  ['None.', []],
  ['تقنية، تاريخ؛ اقتصاد', ['تقنية', 'تاريخ', 'اقتصاد']],
  ['I am sorry but I cannot help with that.', []],
])('the answer %j gives the tags %j', async (answer, tags) => {
  model.answer = () => answer
  const { tag } = await open(hostWithModel, 'The Lighthouse')
  expect(await tag(['Maps'])).toEqual({ tags })
})

/**
 * The article comes from the same host that saves it. A query such as ?late gives the same article
 * another address.
 */
async function savePage(name: string): Promise<string> {
  const url = `${hostWithModel.server.address}/samples/articles/${name}`
  const answer = await new TestClient(hostWithModel.server).post('/ombrel/api/add/', { url })
  return ((await answer.json()) as { id: string }).id
}

test('a saved page and an added book get their summaries unasked', async () => {
  const client = new TestClient(hostWithModel.server)
  const files = { 'one.xhtml': chapter('<p>It was low water at six.</p>') }
  await client.upload('tides.epub', packBook({ title: 'Tides', files }))
  const id = await savePage('why-bread-needs-time')
  await expect
    .poll(
      async () => {
        const { documents } = await client.pull()
        const book = Object.values(documents).find(({ title }) => title === 'Tides')
        return [documents[id], book].map((it) => it?.generated_summary)
      },
      { timeout: 20_000 },
    )
    .toEqual(['An answer.', 'An answer.'])
})

test('a page that says something else when it is saved again gets another summary', async () => {
  const client = new TestClient(hostWithModel.server)
  let state = 'closed'
  const site = await serveSite((_, response) =>
    response.end(`<p>${'Boats can pass at any time. '.repeat(20)}</p><p>It is ${state}.</p>`),
  )
  // The address is the same at both saves. The jobs are finished before the pull, as the summary
  // is written in the background; without a second question the first summary, "closed", would
  // stay.
  const save = async () => {
    model.answer = () => state
    const saved = await client.post('/ombrel/api/add/', { url: `${site.address}/bridge` })
    const { id } = (await saved.json()) as { id: string }
    await hostWithModel.server.controls.finishJobs()
    return (await client.pull()).documents[id]!.generated_summary
  }
  expect(await save()).toBe('closed')
  state = 'open'
  expect(await save()).toBe('open')
  site.close()
})

test('a page that waits for its summary as the server stops gets it after the next start', async () => {
  // An empty reply settles a page: it is not asked about again after either restart, and the count
  // at the end depends on that.
  model.answer = () => ''
  await savePage('error-messages?unanswered')
  await hostWithModel.server.controls.finishJobs()
  let answerLate = (_answer: string) => {}
  model.answer = () => new Promise<string>((resolve) => (answerLate = resolve))
  const id = await savePage('error-messages?late')
  // The second question has to be with the model before the restart, or there would be no open
  // question to interrupt.
  await vi.waitUntil(() => model.questions.length === 2, { timeout: 20_000 })

  // Set before the restart, because the server takes up the waiting page again once it runs.
  model.answer = () => 'An answer.'
  await hostWithModel.restart()
  // The reply to the interrupted question comes after the restart and must not end up as the
  // summary.
  answerLate('Too late.')
  await hostWithModel.server.controls.finishJobs()
  const { documents } = await new TestClient(hostWithModel.server).pull()
  expect(documents[id]!.generated_summary).toBe('An answer.')
  await hostWithModel.restart()
  await hostWithModel.server.controls.finishJobs()
  // One question for the page with the empty reply and two for the late one, before and after the
  // first restart. The second restart adds none.
  expect(model.questions).toHaveLength(3)
})

test('a page is asked about as things stand when its turn comes', async () => {
  const client = new TestClient(hostWithModel.server)
  const switchTo = (value: boolean) =>
    client.push([{ op: 'replace', path: '/settings/isWhisperkindEnabled', value }])
  // A word count shows that a page's text has been taken in. The ids are filled by the loop below,
  // so 2 is reached after both saves have returned.
  const countSaved = async () => {
    const { documents } = await client.pull()
    return ids.filter((id) => documents[id]?.word_count).length
  }
  const ids: string[] = []
  // The first question is held until both pages are in, and then the setting is turned off. The
  // second page is still waiting at that moment, so it must not be asked about, which leaves one
  // question in all.
  model.answer = async () => {
    await vi.waitUntil(async () => (await countSaved()) === 2)
    await switchTo(false)
    return 'An answer.'
  }
  for (const name of ['error-messages', 'maps-and-ignorance']) {
    ids.push(await savePage(name))
  }
  await hostWithModel.server.controls.finishJobs()
  expect(model.questions).toHaveLength(1)
  model.answer = () => 'An answer.'
  // Turning the setting on again has to bring back the page that was passed over, without another
  // save.
  await switchTo(true)
  await expect
    .poll(async () => (await client.pull()).documents[ids[1]!]!.generated_summary)
    .toBe('An answer.')
})

test('pages wait for a model that is away, and only what it can never answer is given up', async () => {
  const client = new TestClient(hostWithModel.server)
  model.answer = (_prompt, response) => response.writeHead(503).end('Loading')
  const ids: string[] = []
  for (const name of [
    'error-messages?away',
    'maps-and-ignorance?away',
    'why-bread-needs-time?away',
  ]) {
    ids.push(await savePage(name))
  }
  // Five questions for three pages mean that at least one page was asked about again after status
  // 503.
  await vi.waitUntil(() => model.questions.length > 4, { timeout: 20_000 })
  model.answer = (_prompt, response) => response.destroy()
  const asked = model.questions.length
  await vi.waitUntil(() => model.questions.length > asked + 4)
  // Now the model answers again but fails for one page. The page saved after it must still get its
  // summary, so a failing page may not hold up the others.
  model.answer = (prompt, response) =>
    prompt.includes('Maps') ? response.writeHead(500).end() : 'An answer.'
  await expect
    .poll(
      async () => {
        const { documents } = await client.pull()
        return ids.map((id) => documents[id]!.generated_summary || '')
      },
      { timeout: 20_000 },
    )
    .toEqual(['An answer.', '', 'An answer.'])
  // Counts all tries for the failing page, those during the earlier outages included.
  await vi.waitUntil(
    () => model.questions.filter(({ prompt }) => prompt.includes('Maps')).length >= 3,
  )
})

test('the app carries the same prompts (`vitest -u` copies them)', async () => {
  // The comparison covers the whole text, with its indent of two spaces and the line break at the
  // end.
  await expect(`${JSON.stringify(promptSet, null, 2)}\n`).toMatchFileSnapshot(
    '../../src/whisperkind/prompts/builtInPrompts.json',
  )
})

test('the prompt set holds what apps rely on', async () => {
  const { version, data } = await new TestClient(host.server).get<{
    version: string
    data: { type: string; prompts: { type: string; template: string }[] }[]
  }>('/ombrel/api/default_prompts/2')
  expect(version).toBe('2')
  // Order and counts are both fixed, so a prompt that is added, dropped or moved to another group
  // fails here.
  expect(data.map(({ type, prompts }) => [type, prompts.length])).toEqual([
    ['AUTOMATIC', 2],
    ['WORD', 5],
    ['PASSAGE', 6],
    ['DOCUMENT', 4],
    ['DOCUMENT_SPECIAL', 4],
  ])
  // Finds the prompts that take typed words, by the same input call that the tests above replace.
  const asking = data
    .flatMap(({ prompts }) => prompts)
    .filter(({ template }) => /input\("(.+)"\)/.test(template))
  expect(asking.map(({ type }) => type)).toEqual([
    'ASK',
    'ASK',
    'ASK',
    'WRITE_REVIEW',
    'PERMANENT_NOTE',
  ])
})
