// @vitest-environment happy-dom
import { cleanup, render, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { KnownHighlight, PageEvents, SelectionInfo } from '#/content-frame/messages'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { deleteHighlight, updateHighlight } from '#/documents/highlights/highlights'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Highlight } from '#/foundations/documents/documentTypes'
import {
  BaseContentFramePuppeteer,
  type ContentFramePuppeteerProps,
} from '#/reading/puppeteer/BaseContentFramePuppeteer'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'
import { onContentFrameCrashed } from '#/reading/puppeteer/contentFrameStatus'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import { setFocusedHighlightId } from '#/store/transientState'

/** A page that draws everything, and in which the test selects. */
function makePage() {
  // What the page holds, by id. Tests read it as the drawn state, and `destroy` empties it.
  const known = new Map<string, KnownHighlight>()
  // One listener for each event name: a second registration replaces the first, and removal goes
  // by the name alone.
  const listeners = new Map<string, (payload: unknown) => void>()
  // Answers with the ids that could not be drawn, here none. Setting an id that is already known
  // keeps its place in the map, so enlarging changes the content but not the order of the keys.
  const add = async (highlights: Highlight[]): Promise<string[]> => {
    for (const { id, content, html, location = '' } of highlights) {
      const renderedData = { content, html }
      known.set(id, { id, content, html, location, status: 'rendered', renderedData })
    }
    return []
  }
  const page = {
    /** What is selected, and the ids of the highlights that it touches. */
    selection: undefined as SelectionInfo | undefined,
    touched: [] as string[],
    known,
    // Calls the listener directly and throws when there is none, so a component has to be mounted
    // before a test tells it anything.
    tell: <Name extends keyof PageEvents>(name: Name, payload?: PageEvents[Name]) =>
      listeners.get(name)!(payload),
  }
  // Both getters read `page` when they are called, so a test can change the selection or the
  // touched ids after mounting.
  const getSelectionInfo = async () => page.selection
  const getTouched = async () => page.touched
  const operations = {
    init: vi.fn(async () => {}),
    destroy: vi.fn(async () => known.clear()),
    addHighlights: vi.fn(add),
    enlargeHighlights: vi.fn(async (highlights: Highlight[]) => void (await add(highlights))),
    removeHighlights: vi.fn(async (ids: string[] | 'all') => {
      // Deleting from a map while walking its keys is well defined in JavaScript: the keys that
      // remain are still visited.
      for (const id of ids === 'all' ? known.keys() : ids) {
        known.delete(id)
      }
    }),
    getKnownHighlights: async () => Object.fromEntries(known),
    // Looks at content and location alone. A highlight that failed to draw thus still counts as
    // equal, and is not added again and again.
    areHighlightsEqual: (highlight, { content, location }) =>
      highlight.content === content && highlight.location === location,
    getLocationStringFromHighlight: ({ location }) => location,
    getCurrentSelectionInfo: getSelectionInfo,
    getSelectionInfoFromSelector: getSelectionInfo,
    getHighlightIdsInSelection: vi.fn(getTouched),
    getHighlightIdsInSelector: getTouched,
    // Comes back as `paragraph_index` in the highlight that a test stores.
    getFocusableElementIndexForSelection: async () => 4,
    onHighlightActivated: vi.fn(async () => {}),
    onHighlightDeactivated: vi.fn(async () => {}),
    updateIcons: vi.fn(async () => {}),
    addContentFrameEventListener: (name, listener) => void listeners.set(name, listener as never),
    removeContentFrameEventListener: (name) => void listeners.delete(name),
    readingPage: {
      getSelectionInfoForResizingHighlight: getSelectionInfo,
      resetHighlightResizeStateIfWaitingForRender: vi.fn(async () => {}),
      onResizeHighlightUserInteractionFinished: vi.fn(async () => {}),
      selectMatchingText: vi.fn(async () => {}),
      clearSelection: vi.fn(async () => {}),
      updateChunkedContent: vi.fn(async () => {}),
    },
  } satisfies ContentFrameOperations
  // `Object.assign` returns the same object that the getters close over; a copy would leave them
  // blind to what a test sets on it.
  return Object.assign(page, { operations })
}

/**
 * The default location serves tests in which the place does not matter. The resizing tests pass
 * their own, because there it decides between an update and no change.
 */
const select = (text: string, location = '0/1:0,0/1:9'): SelectionInfo => ({
  ...{ html: text, markdown: text, text, location, offset: 3 },
  isHighlightableRangeResult: { isValid: true },
})

let library: TestLibrary
let page: ReturnType<typeof makePage>
// The library has to be running before anything is mounted, and each test gets its own page, so
// neither drawn highlights nor call counts carry over.
beforeEach(async () => {
  library = await startTestLibrary()
  convertHtmlToText.register(async (html) => html)
  onContentFrameCrashed()
  page = makePage()
})

afterEach(cleanup)

/**
 * Later spreads win: `changes` over `props`, and `props` over the defaults. `change` starts from
 * the first props each time, so an earlier change is lost unless it is passed again, as the first
 * test does with `chunks`.
 */
function mount(props: Partial<ContentFramePuppeteerProps> = {}) {
  const element = (changes: Partial<ContentFramePuppeteerProps>) => (
    <BaseContentFramePuppeteer
      operations={page.operations}
      docId="doc"
      containerNodeSelector="#text"
      isActive
      {...props}
      {...changes}
    />
  )
  const view = render(element({}))
  return {
    change: (changes: Partial<ContentFramePuppeteerProps>) => view.rerender(element(changes)),
    close: view.unmount,
  }
}

const getHighlightIds = async () => (await library.getDocument('doc'))?.children

/**
 * Resolves once the page holds both highlights, so the calls made while opening are already on the
 * mocks when a test goes on. Highlight `a` has a note, which lets tests follow what becomes of it.
 */
async function openWithHighlights(props?: Partial<ContentFramePuppeteerProps>) {
  const highlight = { category: 'highlight', parent: 'doc', saved_at: Date.now() } as const
  await library.addDocuments(
    { id: 'doc', children: ['a', 'b'] },
    {
      id: 'a',
      ...highlight,
      content: 'one',
      html: 'one',
      location: '0/1:0,0/1:3',
      children: ['n'],
    },
    { id: 'b', ...highlight, content: 'two', html: 'two', location: '0/1:4,0/1:7' },
    { id: 'n', category: 'note', parent: 'a', content: 'A note' },
  )
  const view = mount(props)
  // Sorted, because the order in which the two were drawn is of no concern here.
  await waitFor(() => expect([...page.known.keys()].sort()).toEqual(['a', 'b']))
  return view
}

const CHUNK = {
  index: 0,
  filename: '',
  html_child_node_count: 0,
  word_count: 1,
  content: '<p></p>',
}
const SPLIT_BOOK = {
  document: [
    { ...CHUNK, id: 'x' },
    { ...CHUNK, id: 'y' },
  ],
  style: [],
}

describe('opening', () => {
  test('waits for the text and its styles, and closes before another document opens', async () => {
    const { document } = SPLIT_BOOK
    const style = { id: 's', filename: '', content: null }
    const chunks = { document, style: [style] }
    const view = mount({ chunks, shouldManageChunkedContent: true, sourceUrl: 'http://a.test/' })
    // A call that must not happen can't be waited for, so it gets 20 ms in which it would show.
    // The chunks of text are there by now, but the content of the style is still null.
    await new Promise((resolve) => setTimeout(resolve, 20))
    expect(page.operations.init).not.toHaveBeenCalled()

    const fetched = { document, style: [{ ...style, content: '' }] }
    view.change({ chunks: fetched })
    await waitFor(() =>
      expect(page.operations.init).toHaveBeenCalledExactlyOnceWith(
        expect.objectContaining({ docId: 'doc', documentUrl: 'http://a.test/', chunks: fetched }),
      ),
    )
    // `destroy` is checked without waiting once the second `init` has been seen, so the first
    // document has to be closing by then.
    view.change({ chunks: fetched, docId: 'other' })
    await waitFor(() => expect(page.operations.init).toHaveBeenCalledTimes(2))
    expect(page.operations.destroy).toHaveBeenCalledOnce()
    view.close()
    await waitFor(() => expect(page.operations.destroy).toHaveBeenCalledTimes(2))
  })

  test('brings no text of the next document into the one that is still open', async () => {
    const options = { shouldManageChunkedContent: true, sanitizationOptions: {} as never }
    const view = mount({ ...options, chunks: SPLIT_BOOK })
    const update = page.operations.readingPage.updateChunkedContent
    await waitFor(() => expect(update).toHaveBeenCalledOnce())
    const document = [{ ...CHUNK, id: 'z' }]
    view.change({ ...options, docId: 'other', chunks: { document, style: [] } })
    // Checked at once after the rerender, when the new props are in but the old document is still
    // open. Chunk `z` may reach the page only after the second opening.
    expect(update).toHaveBeenCalledOnce()
    await waitFor(() => expect(update).toHaveBeenLastCalledWith(document, {}))
    expect(page.operations.init).toHaveBeenCalledTimes(2)
  })

  test('begins anew for a document that was left while the page was opening it', async () => {
    const { init, destroy } = page.operations
    // Replaced by the promise's own `resolve` when `init` is called. The test therefore waits for
    // that call first; finishing earlier would do nothing and leave the opening hanging.
    let finishOpening = () => {}
    init.mockImplementationOnce(() => new Promise<void>((resolve) => (finishOpening = resolve)))
    const view = mount()
    await waitFor(() => expect(init).toHaveBeenCalledOnce())
    view.close()
    finishOpening()
    await waitFor(() => expect(destroy).toHaveBeenCalledOnce())
    // The first opening did finish, but after its view had gone. A second `init` shows that the
    // new view does not take that page for an open one.
    mount()
    await waitFor(() => expect(init).toHaveBeenCalledTimes(2))
  })

  test('is given up after three failures', async () => {
    page.operations.init.mockRejectedValue(new Error('broken'))
    const onOpeningFailed = vi.fn()
    mount({ onOpeningFailed })
    await waitFor(() => expect(onOpeningFailed).toHaveBeenCalledOnce())
    // Leaves time for a fourth try to show itself after the failure has been reported.
    await new Promise((resolve) => setTimeout(resolve, 600))
    expect(page.operations.init).toHaveBeenCalledTimes(3)
  })
})

test('the page follows the library', async () => {
  const { operations, known } = page
  await openWithHighlights()
  // Each highlight is reported once, in the order of the document's children; the note comes from
  // `n`, the child of `a`.
  expect(operations.updateIcons.mock.calls).toEqual([
    ['a', { note: true, tag: false }],
    ['b', { note: false, tag: false }],
  ])
  expect(operations.addHighlights).toHaveBeenCalledOnce()

  // Growing from 3 to 12 characters at a new location, while drawn, makes this an enlargement. The
  // cut to 2 characters further down goes through removing and adding instead.
  await updateHighlight('a', { content: 'one and more', location: '0/1:0,0/1:12' })
  await waitFor(() => expect(known.get('a')?.content).toBe('one and more'))
  expect(operations.enlargeHighlights).toHaveBeenCalledOnce()

  await updateHighlight('a', { content: 'on', location: '0/1:0,0/1:2' })
  await waitFor(() => expect(known.get('a')?.content).toBe('on'))
  expect(operations.removeHighlights).toHaveBeenLastCalledWith(['a'])

  await deleteHighlight('b', { userInteraction: 'tap' })
  await waitFor(() => expect([...known.keys()]).toEqual(['a']))
  // The button takes the deletion back.
  await library.pressToastButton()
  // No sorting is needed: `a` is the one key left in the map, so `b` is put in behind it.
  await waitFor(() => expect([...known.keys()]).toEqual(['a', 'b']))
})

test('what the reader misses in the page is told for as long as the library has it', async () => {
  const { operations, known } = page
  // This page knows the highlights but could draw none of them, and says so by returning all their
  // ids.
  operations.addHighlights.mockImplementation(async (highlights) => {
    for (const { id, content, html, location = '' } of highlights) {
      const status = 'deserialization-failed'
      known.set(id, { id, content: content!, html: html!, location, status, renderedData: null })
    }
    return highlights.map(({ id }) => id)
  })
  const onFailed = vi.fn()
  await openWithHighlights({
    docCategory: 'pdf',
    onFailedExtensionOrYouTubeHighlightIdsUpdated: onFailed,
  })
  await waitFor(() => expect(onFailed).toHaveBeenLastCalledWith(['a', 'b']))
  // Deleting one has to bring a new report without it, although the page draws nothing in between.
  await deleteHighlight('b', { userInteraction: 'tap' })
  await waitFor(() => expect(onFailed).toHaveBeenLastCalledWith(['a']))
})

describe('a selection', () => {
  // Every listener's answer is in the list, and the first truthy one is the id. When `highlight`
  // gives null, nothing is found and the result is undefined.
  const pressHighlight = async (payload?: object) =>
    (await appEventEmitter.emitAsync('highlight', payload)).find(Boolean)

  test('becomes a highlight of the document, drawn before it is stored', async () => {
    await openWithHighlights({ chunks: SPLIT_BOOK })
    const id = await pressHighlight({ selectionInfo: select('some new words') })
    // The id is made before anything is stored, so the drawing and the stored document can be
    // matched by it.
    expect(page.operations.addHighlights).toHaveBeenLastCalledWith(
      [expect.objectContaining({ id })],
      true,
    )
    // The index 4 and the offset 3 come from the page and from `select`; the schema version is
    // there because the document has two chunks.
    expect(await library.getDocument(id!)).toMatchObject({
      parent: 'doc',
      content: 'some new words',
      location: '0/1:0,0/1:9',
      offset: 3,
      source_specific_data: { paragraph_index: 4, locationSchema: { version: 2 } },
    })
    // The new highlight is already drawn with the content and location that were stored, so
    // comparing the page with the library finds nothing to replace.
    await waitFor(() => expect(page.known.size).toBe(3))
    expect(page.operations.removeHighlights).not.toHaveBeenCalled()
  })

  test('is kept when the reader leaves before it is drawn', async () => {
    await openWithHighlights()
    // Stands for a page that has closed by the time of drawing. `highlight` catches this and goes
    // on to store the record.
    page.operations.addHighlights.mockRejectedValueOnce(new Error('Not initialized'))
    const id = await pressHighlight({ selectionInfo: select('last words') })
    expect(await getHighlightIds()).toEqual(['a', 'b', id])
  })

  test('is kept when the reader leaves before the page has said what is selected', async () => {
    const { close } = await openWithHighlights()
    let answer = () => {}
    // Holds the answer back so that the view can close in the middle of making the highlight.
    // `answer` gets its real function when the page is asked, so pressing has to reach the page
    // before `answer` is called.
    page.operations.getHighlightIdsInSelection.mockImplementationOnce(
      () => new Promise((resolve) => (answer = () => resolve([]))),
    )
    // Closing takes the selection away, as in a real page. If it did not wait for the highlight
    // under way, there would be no selection left to read and making it would fail.
    page.operations.destroy.mockImplementationOnce(async () => void (page.selection = undefined))
    page.selection = select('last words')
    const making = pressHighlight()
    close()
    answer()
    const id = await making
    expect(await getHighlightIds()).toEqual(['a', 'b', id])
    await waitFor(() => expect(page.operations.destroy).toHaveBeenCalled())
  })

  test('takes up the highlights that it touches, with their notes', async () => {
    await openWithHighlights()
    // The first id survives, here `b`, though `a` comes first in the document. The note of `a` has
    // to move over to it.
    page.touched = ['b', 'a']
    expect(await pressHighlight({ selectionInfo: select('one two') })).toBe('b')
    expect(await getHighlightIds()).toEqual(['b'])
    const { content, children } = (await library.getDocument('b'))!
    expect(content).toBe('one two')
    expect((await library.getDocument(children![0]!))?.content).toBe('A note')
  })

  test('of 10,000 characters is refused in words', async () => {
    await openWithHighlights()
    // The page's verdict is what counts, so the short text will do: the reason `too-long` leads to
    // the toast and to null before a record is made.
    const isHighlightableRangeResult = { isValid: false, reason: 'too-long' } as const
    const selectionInfo = { ...select('much'), isHighlightableRangeResult }
    expect(await pressHighlight({ selectionInfo })).toBeUndefined()
    expect(library.toasts).toEqual(['Highlights must be under 10,000 characters in length'])
    expect(await getHighlightIds()).toHaveLength(2)
  })

  test('that can not be stored does not stay in the page', async () => {
    await openWithHighlights()
    // A string where a number belongs makes the database refuse the record after it has been
    // drawn.
    const selectionInfo = { ...select('lost words'), offset: 'refused by the database' }
    // Puts the new highlight in focus before it is stored, so that there is a focus to clear when
    // storing fails. It has to listen before the pressing, during which the event is sent.
    appEventEmitter.once('content-frame:highlight-about-to-be-created', ({ id }) =>
      setFocusedHighlightId(id),
    )
    expect(await pressHighlight({ selectionInfo })).toBeUndefined()
    expect(focusedHighlightIdState.getState().focusedHighlightId).toBeNull()
    // Removal from the page is started but not awaited by `store`, so it may come after the
    // answer.
    await waitFor(() => expect([...page.known.keys()].sort()).toEqual(['a', 'b']))
    expect(await getHighlightIds()).toHaveLength(2)
  })

  // Alt turns the setting round: a third highlight is made when exactly one of the two is true,
  // and the two from the opening remain otherwise.
  test.each([
    ...[[true, false, 3] as const, [true, true, 2] as const],
    ...[[false, false, 2] as const, [false, true, 3] as const],
  ])(
    'with automatic highlighting %s and Alt %s leaves %i highlights',
    async (isOn, isAltPressed, count) => {
      await openWithHighlights({ isAutoHighlightingEnabled: isOn })
      page.tell('valid-selection-completed', {
        finalEventName: 'pointerup',
        isAltPressed,
        selectionInfoExpandedToHighlightBounds: select('three whole words'),
      })
      // Two of the rows expect that nothing happens, which can't be waited for. The 100 ms also
      // cover the wait of up to 50 ms for the drawing.
      await new Promise((resolve) => setTimeout(resolve, 100))
      expect(await getHighlightIds()).toHaveLength(count)
    },
  )
})

describe('a highlight whose edge was dragged', () => {
  // Opens the document, starts a resize of `a` from its end and lets go. The selection and touched
  // ids are set beforehand, because letting go makes the component read them from the page.
  const drag = async (selection: SelectionInfo, touched: string[]) => {
    await openWithHighlights({ isAutoHighlightingEnabled: true })
    page.selection = selection
    page.touched = touched
    page.tell('highlight-resize-state-updated', {
      status: 'actively-resizing',
      edgeResizeStartedFrom: 'end',
      highlightBeingResizedHasAlternativeColor: false,
      idOfHighlightBeingResized: 'a',
      idsOfHighlightsWithResizeHandlesShown: ['a'],
    })
    // The resize has to be in the global state before the selection is completed. With automatic
    // highlighting on, letting go could otherwise be taken for a new selection.
    await waitFor(() =>
      expect(globalState.getState().highlightResizeState.status).toBe('actively-resizing'),
    )
    page.tell('valid-selection-completed', { finalEventName: 'touchend' })
  }

  test('keeps its id and its note', async () => {
    // `a` touches just itself, which leaves no others to merge, so it is updated in place and its
    // children stay.
    await drag(select('one tw', '0/1:0,0/1:6'), ['a'])
    await waitFor(async () => expect((await library.getDocument('a'))?.content).toBe('one tw'))
    expect(await library.getDocument('a')).toMatchObject({
      location: '0/1:0,0/1:6',
      children: ['n'],
    })
    expect(await getHighlightIds()).toEqual(['a', 'b'])
  })

  test('takes up the one that it reaches', async () => {
    // `a` survives because it is the one being dragged, not because it is first in the list; `b`
    // is merged into it.
    await drag(select('one two', '0/1:0,0/1:7'), ['a', 'b'])
    await waitFor(async () => expect((await library.getDocument('a'))?.content).toBe('one two'))
    expect(await getHighlightIds()).toEqual(['a'])
  })

  test('holds up no swipe once its text is closed', async () => {
    await drag(select('one tw', '0/1:0,0/1:6'), ['a'])
    // Unmounts in the middle of the resize. The global state outlives the component, so the
    // handles would stay listed there if closing did not clear them.
    cleanup()
    await waitFor(() =>
      expect(
        globalState.getState().highlightResizeState.idsOfHighlightsWithResizeHandlesShown,
      ).toEqual([]),
    )
  })

  test('is left alone when it ends where it was', async () => {
    // This is the stored location of `a`, so `resizeHighlight` resets the page's resize state and
    // returns before it updates anything.
    await drag(select('one', '0/1:0,0/1:3'), ['a'])
    const { resetHighlightResizeStateIfWaitingForRender } = page.operations.readingPage
    await waitFor(() =>
      expect(resetHighlightResizeStateIfWaitingForRender).toHaveBeenCalledWith('a'),
    )
    expect(library.sentEvents).toEqual([])
  })
})

test('texts that something else has picked out become highlights', async () => {
  await openWithHighlights()
  page.selection = select('a passage')
  // The first text, `gone`, is not found. It is skipped, and the second still becomes a highlight,
  // so the answer holds one id.
  page.operations.readingPage.selectMatchingText.mockRejectedValueOnce(new Error('not found'))
  const tags = { ai: { name: 'ai', created: Date.now() } }
  const answers = await appEventEmitter.emitAsync('highlightMatchingTextBlocks', {
    highlights: ['gone', 'a passage'],
    tags,
  })
  const ids = await getHighlightIds()
  expect(ids).toHaveLength(3)
  expect(answers.find(Boolean)).toEqual([ids![2]])
  expect(await library.getDocument(ids![2]!)).toMatchObject({
    tags,
    source_specific_data: { generated: true },
  })

  const before = await library.getDocument('a')
  // The passage now touches `a`, which the reader made, and the generated highlight. One that is
  // not generated is enough to leave everything as it is.
  page.touched = ['a', ids![2]!]
  const answer = await appEventEmitter.emitAsync('highlightMatchingTextBlocks', {
    highlights: ['one, which the reader has marked, and a passage'],
  })
  // An empty array is truthy, so `find` returns it; undefined would mean that nobody had answered.
  expect(answer.find(Boolean)).toEqual([])
  expect(await library.getDocument('a')).toEqual(before)
  expect(await getHighlightIds()).toEqual(ids)
})
