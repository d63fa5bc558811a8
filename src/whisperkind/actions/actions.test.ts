/*
 * Runs the assistant's four actions against a test library, with fetch replaced by an answer that
 * the test supplies. That answer is a function which runs while the action waits, so a test can
 * change notes, focus or sheets between the question and the result. The library is started anew
 * before each test, and its toasts, stored documents and sent events are what gets checked. A mock
 * listener plays the open page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { saveDocumentNote } from '#/documents/documentActions'
import { createHighlightNote } from '#/documents/highlights/highlights'
import { overrideDocProps } from '#/documents/overrides'
import { deleteDocumentsById } from '#/documents/remove/remove'
import { getNoteFromHighlight } from '#/documents/stateGetters'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Prompt } from '#/foundations/promptTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setFocusedHighlightId } from '#/store/transientState'
import { VisiblePanel } from '#/store/window/visiblePanel'
import {
  addGptOutputToNote,
  generateHighlights,
  generateSummary,
  generateTags,
} from '#/whisperkind'
import { setPrompt } from '#/whisperkind/gptPrompt'

vi.mock('#/foundations/network/serverBaseUrl', () => ({ getServerBaseUrl: () => '' }))

const doc = { id: 'doc' }
const highlight = { id: 'mark', parent: 'doc', markdown: 'its words' }
const prompt = { template: 'T', system: 'S', model: 'O3' } as Prompt
const BY_TAP = { userInteraction: 'tap' }

/** Stands for the reading page: gives the ids of the highlights that it made. */
const highlightInPage = vi.fn<() => Promise<string[] | null>>()

let library: TestLibrary
beforeEach(async () => {
  // An empty list is still an answer from an open page: generateHighlights then says that it found
  // nothing, whereas null or no listener counts as a failure.
  highlightInPage.mockResolvedValue([])
  appEventEmitter.on('highlightMatchingTextBlocks', highlightInPage)
  library = await startTestLibrary()
  // The old note, the own summary and rss_feed give the tests something that an answer could
  // wrongly overwrite.
  await library.addDocuments(
    { ...doc, children: ['mark'], notes: 'old', overrides: { generated_summary: 'Mine' } },
    { ...highlight, category: 'highlight', source_specific_data: { rss_feed: 'kept' } },
  )
})
afterEach(() => {
  vi.unstubAllGlobals()
  appEventEmitter.off('highlightMatchingTextBlocks', highlightInPage)
})

/**
 * The body is recorded before the answer runs, so an answer can tell by bodies.length which
 * request it serves: 1 for the first. Later requests go into the same array that was returned.
 */
function serve(answer: () => Response | Promise<Response>) {
  const bodies: unknown[] = []
  vi.stubGlobal('fetch', async (_url: string, { body }: RequestInit) => {
    bodies.push(JSON.parse(body as string))
    return answer()
  })
  return bodies
}

test('an answer goes above what was written while it was awaited', async () => {
  const bodies = serve(async () => {
    await saveDocumentNote('doc', 'typed', BY_TAP)
    // Only the first request is about the highlight; at the second the length is 2 and just the
    // document's note is written.
    if (bodies.length === 1) {
      const note = { content: 'typed', highlightId: 'mark', savedAt: Date.now() }
      await createHighlightNote(note, BY_TAP)
    }
    return Response.json({ gpt3: ' new ', prompt: 'rendered' })
  })
  // Another action, which ended a moment ago, has cleared what was prepared.
  const cleared = { prompt: 'T', selection: '', expandedSelection: '' }
  // The document passed is another one, yet the request names 'doc': with a highlight, its parent
  // counts. The cleared selection is not the highlight's text, so 'its words' fills all three
  // passage fields.
  await addGptOutputToNote({ id: 'other' }, cleared, highlight)
  await addGptOutputToNote(doc, null, null, 'T')

  const stored = (await library.getDocument('mark'))!
  expect(await getNoteFromHighlight(stored)).toBe('new\n\ntyped')
  expect(stored.source_specific_data).toEqual({
    rss_feed: 'kept',
    whisperkind: { templatedPrompt: 'T', renderedPrompt: 'rendered' },
  })
  expect((await library.getDocument('doc'))!.notes).toBe('new\n\ntyped')
  // systemPrompt is undefined here, and JSON.stringify drops such keys from the body.
  expect(bodies[0]).toEqual({
    template: {
      prompt: 'T',
      model: 'GPT_4_1_MINI',
      documentId: 'doc',
      highlightId: 'mark',
      selection: 'its words',
      expandedSelection: 'its words',
      focusIndicator: 'its words',
    },
  })
})

test('an answer about a highlight that is gone by then goes into the note of the document', async () => {
  serve(async () => {
    // Deleted before the answer returns, so the writer of the note is given no highlight and turns
    // to the parent document.
    await deleteDocumentsById(['mark'], { ...BY_TAP, eventName: 'highlights-merged' })
    return Response.json({ gpt3: 'new', prompt: '' })
  })
  await addGptOutputToNote(doc, null, highlight, 'T')
  expect((await library.getDocument('doc'))!.notes).toBe('new\n\nold')
  expect(library.toasts).toEqual(['GPT added to document note'])
})

// Only the first row shows the notebook. The last has the very sheet that generateHighlights
// opens, but with a highlight focused it holds that one's note and counts as in use.
test.each<[string, { focus: string | null; mark?: string; sheet?: SubMenu }, boolean]>([
  ['in the document', { focus: 'doc' }, true],
  ['with the note of another document', { focus: 'other' }, false],
  ['in a list', { focus: null }, false],
  ['writing in another sheet', { focus: 'doc', sheet: SubMenu.FeatureRequest }, false],
  ['writing on a highlight', { focus: 'doc', mark: 'mark', sheet: SubMenu.HighlightNote }, false],
])('a late answer finds the person %s', async (_, { focus, sheet, mark = null }, isShown) => {
  // Runs after the action has opened its own sheet, so the state set here is what it finds when it
  // goes on.
  const goOn = async () => {
    globalState.setState({ focusedDocumentId: focus })
    setFocusedHighlightId(mark)
    await (sheet && setMobileSubmenuOpen(sheet, true))
    // One answer serves both actions: the note takes gpt3, the highlights parse prompt as a list.
    return Response.json({ gpt3: 'new', prompt: '["one"]' })
  }
  serve(goOn)
  const showPanel = vi.fn()
  appEventEmitter.on('document-sidebar:setVisiblePanel', showPanel)
  for (const act of [() => addGptOutputToNote(doc, null, null, 'T'), actions.highlights]) {
    // Without this, a call made by the first action would count for the second.
    showPanel.mockClear()
    await act()
    expect(showPanel.mock.calls.length > 0).toBe(isShown)
    expect(globalState.getState().cmdPalette.openSubmenus).toEqual(
      sheet ? [sheet] : expect.anything(),
    )
  }
  appEventEmitter.off('document-sidebar:setVisiblePanel', showPanel)
  expect((await library.getDocument('doc'))!.notes).toBe('new\n\nold')
})

test('the notebook shows the new highlights also to who had chosen one before', async () => {
  serve(() => Response.json({ prompt: '["one"]' }))
  globalState.setState({ focusedDocumentId: 'doc' })
  // Were this one still focused at the end, the HighlightNote sheet would count as another one and
  // the notebook would stay hidden. generateHighlights unsets it at its start.
  setFocusedHighlightId('mark')
  const showPanel = vi.fn()
  appEventEmitter.once('document-sidebar:setVisiblePanel', showPanel)
  await generateHighlights(doc, prompt)
  expect(showPanel).toHaveBeenCalledWith(VisiblePanel.Notebook)
})

test.each([
  ['shows the note of the document', 'doc', [SubMenu.DocNote]],
  ['does not show that of another document, opened meanwhile', 'other', []],
])('"View" %s', async (_, focusedDocumentId, sheets) => {
  serve(() => Response.json({ gpt3: 'new', prompt: '' }))
  globalState.setState({ focusedDocumentId: 'doc' })
  await addGptOutputToNote(doc, null, null, 'T')
  // The button goes by the focus at the time of the press, not by that at the making of the toast.
  globalState.setState({ focusedDocumentId })
  await library.pressToastButton()
  // The button's handler does not wait for the sheet to open, so the check is repeated until it
  // holds.
  await expect.poll(() => globalState.getState().cmdPalette.openSubmenus).toEqual(sheets)
})

// Up to 1000 characters are kept whole. A longer text ends up with 1001, so one of exactly 1001
// keeps its length but is still announced as truncated.
test.each([
  [1000, 1000, 'Document summary generated'],
  [1001, 1001, 'Document summary generated but truncated (longer than 1000 characters)'],
  [5000, 1001, 'Document summary generated but truncated (longer than 1000 characters)'],
])('a summary of %i characters replaces the own one, until undone', async (length, kept, toast) => {
  serve(() => Response.json({ gpt3: 'x'.repeat(length) }))
  await generateSummary(doc, prompt)
  const stored = (await library.getDocument('doc'))!
  // An override hides the generated summary, so the own one has to go for the new one to be seen.
  expect([stored.generated_summary!.length, stored.overrides, library.toasts]).toEqual([
    kept,
    {},
    [toast],
  ])
  await library.pressToastButton()
  expect((await library.getDocument('doc'))!.overrides).toEqual({ generated_summary: 'Mine' })
})

test('a summary that was written while one was awaited stays in front', async () => {
  serve(async () => {
    // generateSummary read 'Mine' before it asked. The override differs from that now, so it is
    // not removed.
    await overrideDocProps('doc', { generated_summary: 'Written since' }, BY_TAP)
    return Response.json({ gpt3: 'new' })
  })
  await generateSummary(doc, prompt)
  expect(await library.getDocument('doc')).toMatchObject({
    generated_summary: 'new',
    overrides: { generated_summary: 'Written since' },
  })
})

test('only highlights that were made are announced', async () => {
  serve(() => Response.json({ prompt: '["one", "two", "not in the text"]' }))
  // The page first finds two of the three passages, then answers null; the third run has no
  // listener at all.
  highlightInPage.mockResolvedValueOnce(['a', 'b']).mockResolvedValueOnce(null)
  await generateHighlights(doc, prompt)
  await generateHighlights(doc, prompt)
  appEventEmitter.off('highlightMatchingTextBlocks', highlightInPage)
  await generateHighlights(doc, prompt)
  const failure = 'Failed extracting highlights'
  // The count is that of the ids the page gave, 2, not of the 3 passages it was asked for.
  expect(library.toasts).toEqual(['Generated 2 highlights', failure, failure])
})

/**
 * Functions, so that setPrompt runs when the action starts and not when the module loads. The
 * prompt it prepares must be gone at the end.
 */
const actions = {
  note: () => addGptOutputToNote(doc, null, highlight, setPrompt('T')),
  summary: () => generateSummary(doc, prompt),
  highlights: () => generateHighlights(doc, prompt),
  tags: () => generateTags(doc, prompt),
}
/**
 * Makes a new Response at each call, as a body can be read only once.
 */
const json =
  (body: object, status = 200) =>
  () =>
    Response.json(body, { status })
/**
 * The state is set before the throw because reportFailure looks at isOnline to choose its words.
 */
const offline = () => {
  globalState.setState({ isOnline: false })
  throw new TypeError('Failed to fetch')
}

// An HTML page holds no message to quote, so the action's own is shown. '"no list"' is valid JSON
// but a string, which is refused, while '[]' is a list that merely yields nothing. In the last row
// the refused name keeps 'fine' from being added too, and the pattern accepts a toast that does
// not begin with "Extracted".
test.each<[keyof typeof actions, string | RegExp, () => Response]>([
  ['note', 'Too slow.', json({ error: 'Too slow.' }, 502)],
  ['note', 'Failed to create document note', json({ gpt3: ' ' })],
  ['note', 'Whisperkind does not work offline', offline],
  ['summary', 'Failed to generate summary', json({ gpt3: '' })],
  ['summary', 'Failed to generate summary', () => new Response('<html>', { status: 504 })],
  ['highlights', 'Failed extracting highlights', json({ prompt: '"no list"' })],
  ['highlights', "Couldn't find any meaningful highlights", json({ prompt: '[]' })],
  ['tags', 'Could not find any meaningful tags', json({})],
  ['tags', /^(?!Extracted)/, json({ tags: ['fine', 'not "fine"'] })],
])('%s: nothing changes, and the one toast is %s', async (action, toast, answer) => {
  serve(answer)
  // What the set-up sent is dropped, so that only the action's own changes could appear below.
  library.sentEvents.length = 0
  await actions[action]()
  // An array of one also proves that no second toast came.
  expect(library.toasts).toEqual([expect.stringMatching(toast)])
  expect(library.changesSentTo('')).toEqual([])
  expect(globalState.getState()).toMatchObject({
    gptPrompt: null,
    gptPromptLoading: false,
    isDocumentSummaryGenerating: false,
  })
})
