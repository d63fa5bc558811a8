/*
 * Asks the assistant about highlights and whole documents, and checks that its answers join the
 * reader's notes without harming what is being typed. The tests share one test model: each sets
 * the function that gives its answer, and the model records the prompts it was sent. An answer can
 * be held back, so that a test types, reloads or looks at the screen while the app waits. Each
 * test serves an app of its own.
 */
import { expect, test } from 'vitest'
import { provideTestModel } from '../../server/whisperkind/testModel'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { select } from '../reading/byFinger'
import { getHighlights, getText } from '../reading/reader'
import { tapHighlight } from '../reading/tapHighlight'

const model = await provideTestModel()
const HIGHLIGHT = 'Graph the age of the oldest job.'
const QUESTION_FIELD = 'What would you like to know?'

async function openArticle() {
  const phone = await openAsPhone(await serveApp({ assistant: model.settings }))
  await phone.tap('A Queue Is a Promise')
  // The highlights are drawn into the text, and a tap on one needs it to be there.
  await getText(phone.page).locator('qv-highlight').first().waitFor()
  return phone
}

async function startAsking(phone: Phone): Promise<void> {
  await tapHighlight(phone)
  await phone.tap('Invoke Whisperkind')
  await phone.tap('❓ Ask a question')
  await phone.sees(QUESTION_FIELD)
}

/** The model's next answer waits until it is given. */
function holdAnswer() {
  // A promise runs its function at once, so this is set by the time it is returned.
  let give: (answer: string) => void
  const answer = new Promise<string>((resolve) => {
    give = resolve
  })
  // Later questions get the same promise too, until a test sets another answer.
  model.answer = () => answer
  return give!
}

test('a question about a highlight fails, is asked again, and joins what is typed meanwhile', async () => {
  const phone = await openArticle()
  // An empty answer counts as a failure, and the question must not be lost with it.
  model.answer = () => ''
  await startAsking(phone)
  await phone.type(QUESTION_FIELD, 'Why "oldest"?')
  await phone.tap('Send')
  await phone.glimpses('The language model gave no answer.')
  await phone.back()
  await phone.seesNo('Add a highlight note...')

  // Set before the question is sent, so that the note can be typed while the answer is still out.
  const give = holdAnswer()
  await startAsking(phone)
  expect(await phone.find(QUESTION_FIELD).inputValue()).toBe('Why "oldest"?')
  await phone.tap('Send')
  await phone.type('Add a highlight note...', 'My own guess')
  give('It has waited longest.')
  await phone.glimpses('GPT added to highlight')
  // The answer goes above what was typed meanwhile, with or without a rule between them.
  await expect
    .poll(() => phone.find('Add a highlight note...').inputValue())
    .toMatch(/^It has waited longest\.\s+(---\s+)?My own guess$/)
  const { prompt } = model.questions.at(-1)!
  expect(prompt).toContain('My question: Why "oldest"?')
  expect(prompt).toContain(`It is about "${HIGHLIGHT}"`)
  expect(phone.errors).toEqual([])
})

test('a question that was sent as the app ended stands in its field again', async () => {
  const phone = await openArticle()
  // What gives the answer is dropped, so this question is still open when the page reloads.
  holdAnswer()
  await startAsking(phone)
  await phone.type(QUESTION_FIELD, 'Why "oldest"?')
  await phone.tap('Send')
  await phone.sees('Add a highlight note...')
  await phone.page.reload()
  await phone.tap('A Queue Is a Promise')
  await startAsking(phone)
  expect(await phone.find(QUESTION_FIELD).inputValue()).toBe('Why "oldest"?')

  model.answer = () => 'It has waited longest.'
  await phone.tap('Send')
  await phone.glimpses('GPT added to highlight')
  await phone.back()
  await phone.seesNo('Add a highlight note...')
  await startAsking(phone)
  // Once a question has its answer, the field starts empty. Until then it keeps the question, as
  // above.
  expect(await phone.find(QUESTION_FIELD).inputValue()).toBe('')
  expect(phone.errors).toEqual([])
})

test('a few words with a link are looked up like any others', async () => {
  const phone = await openAsPhone(await serveApp({ assistant: model.settings }))
  await phone.tap(/How Maps Learned/)
  // A long press on the link itself opens its menu.
  await select(phone, 'See also', 'Lighthouse')
  await phone.tap('Invoke Whisperkind')
  await phone.sees('📖 Dictionary definition')
})

test('a document gets tags, highlights, a note and a summary', async () => {
  const phone = await openArticle()
  // Comes back once the prompt is tapped, without waiting for the answer, so a test can act in
  // between.
  const run = async (prompt: RegExp) => {
    await phone.tap('Document actions')
    await phone.tap('Whisperkind')
    await phone.tap(prompt)
  }
  // "Export" stands for the sidebar here. The tap near the left edge closes it.
  const closeSidebar = async () => {
    await phone.sees('Export')
    await phone.finger.tap({ x: 20, y: 300 })
    await phone.seesNo('Export')
  }
  await phone.tap('Open the menu')
  model.answer = () => 'queues, Software'
  // Two names are answered, yet the app counts one tag. The end of the test looks for "queues".
  await run(/Tag the document/)
  await phone.glimpses('Extracted 1 tag')

  await run(/Highlight the document/)
  // A fifth passage holds what the reader has marked.
  await phone.glimpses('Generated 4 highlights')
  // Four generated ones and the reader's own make five.
  await expect.poll(async () => (await getHighlights(phone.page)).length).toBe(5)
  expect(await getHighlights(phone.page)).toContain(HIGHLIGHT)
  await phone.sees('👻 ai highlighted')
  await closeSidebar()

  const giveNote = holdAnswer()
  await run(/thought-provoking questions/)
  // Typed before the answer is given, so the two have to be joined.
  await phone.type('Add a document note...', 'Typed just now')
  giveNote('Who waits?')
  const field = phone.find('Add a document note...')
  await expect.poll(() => field.inputValue()).toMatch(/^Who waits\?\s+(---\s+)?Typed just now$/)
  await phone.back()
  await phone.seesNo('Add a document note...')

  // The sidebar is on the notebook now, so the panel that waits for the summary is a new one.
  const give = holdAnswer()
  await run(/Summarize the document/)
  await phone.sees('Summarizing')
  give('Queues promise four things.')
  await phone.sees('Queues promise four things.')
  await phone.sees('queues')
  expect(phone.errors).toEqual([])
}, 240_000)

test('an answer leaves the cursor and a half-written word where they are', async () => {
  const phone = await openArticle()
  const { page } = phone
  const field = phone.find('Add a document note...')
  await phone.tap('Open the menu')
  await phone.tap('Notes and tags')
  // This note is written and left before the question, so the answer meets an older text as well
  // as fresh typing.
  await phone.type('Add a document note...', 'Buy a hydrophone. Ask Amara.')
  await phone.back()
  await field.waitFor({ state: 'detached' })

  const give = holdAnswer()
  await phone.tap('Document actions')
  await phone.tap('Whisperkind')
  await phone.tap(/thought-provoking questions/)
  await phone.tap(field)
  const placeCursor = (start: number, end: number) =>
    field.evaluate((it: HTMLTextAreaElement, range) => it.setSelectionRange(...range), [
      start,
      end,
    ] as [number, number])
  // "Buy a hydrophone" has 16 characters, so the cursor stands before the full stop.
  await placeCursor(16, 16)
  await page.keyboard.type(' for')
  // Composing a word, as phone keyboards do, goes through the browser's debugging protocol.
  const keyboard = await page.context().newCDPSession(page)
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    })
  // The word is still being composed when the answer arrives. Writing the field anew at that
  // moment could break the composition off or double its letters.
  await compose(' de')
  give('Who listens?')
  await phone.glimpses('GPT added to document note')
  await compose(' deep')
  // Ends the composition: the finished word takes the place of the composed one.
  await page.keyboard.insertText(' deep')
  await page.keyboard.type(' water')
  const answered = 'Who listens?\n\nBuy a hydrophone for deep water. Ask Amara.'
  await expect.poll(() => field.inputValue()).toBe(answered)
  // The answer and its blank line put 14 characters in front, so the cursor has to move from 31 to
  // 45. An "s" that lands right behind "water" shows that it did.
  await page.keyboard.type('s')
  expect(await field.inputValue()).toBe(answered.replace('water', 'waters'))
  expect(phone.errors).toEqual([])
})
