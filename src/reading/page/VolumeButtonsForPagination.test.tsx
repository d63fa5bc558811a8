// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document } from '#/foundations/documents/documentTypes'
import { livePlayback } from '#/listening/trackPlayerState'
import type { VolumeButton } from '#/platform/volumeKeys/types'
import { VolumeButtonsForPagination } from '#/reading/page/VolumeButtonsForPagination'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import type { TtsState } from '#/store/state/stateTree'

/**
 * Vitest moves `vi.mock` calls above the imports, so the arrays their factories use must be
 * hoisted too. Both are changed in place and never replaced, as the mocks hold on to them.
 */
const { listeners, calls } = vi.hoisted(() => ({
  listeners: [] as ((button: VolumeButton) => void)[],
  calls: [] as string[],
}))
vi.mock('#/platform/volumeKeys', () => ({
  addVolumeKeyListener: (listener: () => void) => listeners.push(listener),
  removeAllVolumeKeyListeners: () => void listeners.splice(0),
}))
vi.mock('#/page-channel/contentFrameChannel', () => ({
  contentFrame: new Proxy(
    {},
    {
      // Any method name yields a function that notes its name and values, so
      // `mobileScrollApproxOnePage('up')` is recorded as `mobileScrollApproxOnePage up`. It then
      // rejects, which the component has to catch, or Vitest reports an unhandled rejection.
      get:
        (_, method: string) =>
        async (...values: string[]) => {
          calls.push([method, ...values].join(' '))
          throw new Error('The text is still loading')
        },
    },
  ),
}))
// Events of the app land in the same array as calls to the page, so one expectation covers both
// ways of turning.
appEventEmitter.onAny((name) => void calls.push(String(name)))

/**
 * The setting is stored before rendering, so the first effect already sees it.
 */
function show(fields: Partial<Document>, { isPdf = false, isWanted = true } = {}) {
  const { client } = globalState.getState()
  globalState.setState({
    client: { ...client, mobileShouldUseVolumeButtonsToScrollPages: isWanted },
  })
  const doc = { category: 'article', url: 'https://a.example/', ...fields } as Document
  render(<VolumeButtonsForPagination doc={doc} isPdf={isPdf} />)
}

/**
 * Needs no waiting: an async function runs synchronously up to its first await, so the mock has
 * recorded the call before its promise rejects.
 */
function pressUpAndDown(): string[] {
  calls.length = 0
  for (const button of ['up', 'down'] as const) for (const hear of listeners) hear(button)
  return calls
}

beforeEach(() => void resetGlobalState())
// Unmounting runs the effect's cleanup, which empties `listeners` for the next test.
afterEach(cleanup)

test.each([
  [
    'pages',
    { isPaginatedMode: true },
    {},
    ['mobileScrollToPreviousPage', 'mobileScrollToNextPage'],
  ],
  ['the PDF view', { category: 'pdf' }, { isPdf: true }, ['GoToPrevPdfPage', 'GoToNextPdfPage']],
  [
    'a PDF as text',
    { category: 'pdf' },
    {},
    ['mobileScrollApproxOnePage up', 'mobileScrollApproxOnePage down'],
  ],
  ['a video', { category: 'video' }, {}, []],
  ['a link to a video', { url: 'https://youtu.be/1' }, {}, []],
  ['a text, with the setting off', {}, { isWanted: false }, []],
] as const)('the keys in %s', (_, fields, options, expected) => {
  show(fields, options)
  expect(pressUpAndDown()).toEqual(expected)
})

test('the keys set the volume for as long as something is read aloud', () => {
  show({})
  globalState.setState({ tts: { playingDocId: 'doc' } as TtsState })
  act(() => livePlayback.setState({ state: 'playing' }))
  expect(listeners).toHaveLength(0)
  // Exactly one listener afterwards shows that the keys are taken up again, and not twice.
  act(() => livePlayback.setState({ state: 'none' }))
  expect(listeners).toHaveLength(1)
})
