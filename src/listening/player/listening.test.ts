/*
 * Drives ttsController through its methods and through the events of a fake audio player, then
 * checks what the app says is playing. The fake keeps its state in the shared object player, which
 * tests change directly to imitate sound that comes late, runs out or fails. Its listeners are
 * kept there by name, so emit can stand in for headphones or the system. Before a test, library,
 * state and session are set up and then init runs; after it, the controller is stopped. As state
 * changes are emitted without waiting, many expectations are retried by vi.waitFor.
 */
import { omit } from 'lodash-es'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { TransientDocumentData } from '#/foundations/documents/documentTypes'
import { networkDetector } from '#/foundations/network/networkDetector'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { init } from '#/listening/player/trackPlayer'
import type { TtsTrack } from '#/listening/player/tracks'
import { ttsController } from '#/listening/player/ttsController'
import { getTtsSettings } from '#/listening/preferences'
import { getTrackPlayerState } from '#/listening/trackPlayerState'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { shownAlerts } from '#/platform/alerts/index.node'
import { audioPlayer } from '#/platform/audioPlayer'
import type { AudioEvents, AudioPlayer, PlaybackState } from '#/platform/audioPlayer/types'
import { captureException } from '#/platform/crashReporter'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { fetchDocumentContent } from '#/store/syncingCalls'

const player = vi.hoisted(() => ({
  track: undefined as TtsTrack | undefined,
  state: 'none' as PlaybackState,
  position: 0,
  /** Of every track; 0 for a stream that brings nothing. */
  length: 100,
  buffered: 0,
  listeners: {} as Record<string, (event: unknown) => Promise<void>>,
}))

const emit = <Name extends keyof AudioEvents>(name: Name, event?: AudioEvents[Name]) =>
  player.listeners[name]?.(event)

/**
 * Tells the listener of a change, and nothing if the state stays the same. It isn't awaited, so
 * its effects may come after the caller has gone on.
 */
function become(state: PlaybackState): void {
  if (player.state !== state) {
    player.state = state
    void emit('state', { state })
  }
}

vi.mock('#/platform/audioPlayer', () => ({
  audioPlayer: {
    setUp: async () => {},
    setRate: async () => {},
    // A new track starts at 0, whatever the last position was. With a length of 0 it stays at
    // loading, which is how tests hold a start open until they raise the length.
    async load(track) {
      Object.assign(player, { track, position: 0 })
      become(player.length > 0 ? 'ready' : 'loading')
    },
    play: async () => void (player.length > 0 && become('playing')),
    pause: async () => void (player.track && become('paused')),
    async rest() {},
    // The position is left as it was, which is why remote-stop at 20 s is expected to end with 20.
    async reset() {
      player.track = undefined
      become('none')
    },
    seekTo: async (position) => void Object.assign(player, { position }),
    getActiveTrack: async () => player.track,
    getProgress: async () => ({
      position: player.position,
      duration: player.length,
      buffered: player.buffered,
    }),
    getState: async () => player.state,
    on: (name, listener) => void Object.assign(player.listeners, { [name]: listener }),
  } satisfies AudioPlayer,
}))
vi.mock('#/foundations/network/serverBaseUrl', () => ({
  getServerBaseUrl: () => 'http://127.0.0.1',
}))
vi.mock('#/platform/crashReporter', { spy: true })
vi.mock('#/page-channel/contentFrameChannel', () => ({
  contentFrame: {
    mobileCreateHighlightAtTtsPosition: vi.fn(async () => {}),
    setTtsWordBoundariesForVoice: vi.fn(async () => {}),
    mobilePlayTtsFromCurrentScrollPosition: vi.fn(async () => {}),
  },
}))
// Two chunks of 100 words make depths easy to reckon: halfway through chunk two is (100 + 50) /
// 200 = 0.75.
vi.mock('#/documents/chunks', () => ({
  getSpineForDoc: () => ['one', 'two'],
  getAllWebviewChunksForDocId: async () => [
    { id: 'one', word_count: 100 },
    { id: 'two', word_count: 100 },
  ],
}))

const SESSION = 'secret-session'
/**
 * Chunk one gets no table. The word in the entry for chunk two shows which voice's table was used.
 */
const table = (word: string) => ({ two: [[0, 0, word, 0, 0]] })
let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments(
    { id: 'doc', language: 'en' },
    { id: 'long', language: 'de', word_count: 40_001 },
  )
  const tts = {
    af_sky: { word_boundaries_v3_chunked: table('English') },
    'de-DE-KatjaNeural': { word_boundaries_v2_chunked: table('Deutsch') },
  }
  globalState.setState({
    transientDocumentsData: { doc: { tts } as unknown as TransientDocumentData },
  })
  fetchDocumentContent.register(async () => {})
  await sessionIdStore.set(SESSION)
  // No test passes 40 as a position, so a voice that starts there got its time from this answer.
  vi.stubGlobal('fetch', async () => Response.json({ start_timestamp: 40 }))
  // Tests change these two, and a stop doesn't restore them. The alerts are emptied in place, as
  // the array belongs to the alert module.
  Object.assign(player, { length: 100, buffered: 0 })
  shownAlerts.length = 0
  await init()
})
afterEach(async () => {
  await ttsController.stop()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const where = async () => [
  globalState.getState().tts?.playingChunkId,
  player.position,
  await getTrackPlayerState(),
]
const pressButtonOfAlert = () => shownAlerts.at(-1)!.buttons[0]!.onPress!()

// Jumps go by 15 s: 20 becomes 5 or 35, and 3 stops at 0 in the first chunk. Back over the start
// of chunk two leads to 95, five seconds before the end of chunk one; forward from 90 leads to 0
// of the next chunk, or to 100 in the last. A pause with 1.4 s left stays in its chunk, but with
// 1.2 s left the voice moves on to the next one, unless there is none.
test.each([
  ['one', 20, 'remote-jump-backward', ['one', 5, 'playing']],
  ['one', 3, 'remote-jump-backward', ['one', 0, 'playing']],
  ['two', 3, 'remote-previous', ['one', 95, 'playing']],
  ['one', 20, 'remote-next', ['one', 35, 'playing']],
  ['one', 90, 'remote-jump-forward', ['two', 0, 'playing']],
  ['two', 90, 'remote-jump-forward', ['two', 100, 'playing']],
  ['one', 98.6, 'remote-pause', ['one', 98.6, 'paused']],
  ['one', 98.8, 'remote-pause', ['two', 0, 'playing']],
  ['two', 99, 'remote-play-pause', ['two', 99, 'paused']],
  ['one', 20, 'remote-stop', [undefined, 20, 'off']],
] as const)('in chunk %s at %d s, %s leads to %j', async (chunkId, position, key, expected) => {
  await ttsController.playDocument('doc', chunkId, position)
  await emit(key)
  await vi.waitFor(async () => expect(await where()).toEqual(expected))
})

test.each([
  [50, ['one', 50, 'playing']],
  [100, ['two', 0, 'playing']],
])(
  'a voice that loses its connection at %d s goes on there at the next "play"',
  async (position, expected) => {
    await ttsController.playDocument('doc', 'one', 30)
    // At 50 the seek stays in chunk one. At 100 it goes to 101, past the end of the chunk, and 100
    // % 100 puts the player at 0 of chunk two, where it has to go on.
    await ttsController.seek(position + 1)
    player.position = position % 100
    const fail = async () => {
      player.state = 'error'
      await emit('error', { isUnanswered: true })
    }
    await fail()
    // The player may tell of the same failure once more.
    await emit('error', {})
    expect(shownAlerts).toHaveLength(1)
    become('error')
    // A lost connection shows as paused, so that play can take the voice up again, even after a
    // second failure.
    expect(await getTrackPlayerState()).toBe('paused')
    await emit('remote-play')
    await fail()
    await emit('remote-play')
    await vi.waitFor(async () => expect(await where()).toEqual(expected))
  },
)

// In the table above, remote-previous from the same place ends at 95 in chunk one. Here another
// chunk couldn't be loaded, so the jump goes to the start of the one at hand.
test('without a connection, a jump back from the start of a chapter stays in it', async () => {
  await ttsController.playDocument('doc', 'two', 3)
  player.length = 0
  vi.spyOn(audioPlayer, 'getState').mockResolvedValue('error')
  await emit('remote-jump-backward')
  expect(player).toMatchObject({ track: { chunkId: 'two' }, position: 0 })
})

test('buttons play, pause or stop what is being read aloud, and start what is not', async () => {
  const button = { docId: 'doc', chunkId: 'two', startingPosition: 7 }
  const press = async (action: Promise<void>) => {
    await action
    return [globalState.getState().tts?.playingChunkId, await getTrackPlayerState()]
  }
  const c = ttsController
  const playOrPauseAny = (...args: string[]) =>
    press(c.playOrPauseCurrentlyPlayingDocumentOrPlayNewDocument(...args))

  await expect(c.resumeOrPauseCurrentlyPlayingDocument()).rejects.toThrow('no playing document')
  expect(await playOrPauseAny()).toEqual([undefined, 'off'])
  expect(await playOrPauseAny('two', 'doc')).toEqual(['two', 'playing'])
  // While something plays, the arguments don't matter: the chunk being heard is paused, and the
  // long document isn't started.
  expect(await playOrPauseAny('one', 'long')).toEqual(['two', 'paused'])
  expect(await press(c.playOrPauseDocument('doc', 'two'))).toEqual(['two', 'playing'])
  expect(await press(c.playOrStopDocument(button))).toEqual([undefined, 'off'])
  expect(await press(c.playOrStopDocument(button))).toEqual(['two', 'playing'])
  expect(player.position).toBe(7)
  await c.pause()
  const play = { ...button, shouldPlayIfPaused: true }
  expect(await press(c.playOrStopDocument(play))).toEqual(['two', 'playing'])
  await c.setTrackPlayerInfo({ position: 9 })
  expect(globalState.getState().tts?.trackPlayerInfo).toEqual({ isPlaying: false, position: 9 })
})

test('a chunk shorter than half a second is simply played', async () => {
  player.length = 0.4
  await ttsController.playDocument('doc', 'two')
  expect(await where()).toEqual(['two', 0, 'playing'])
})

test('a stream that brings nothing skips no chunk at a pause, and ends in an alert once no more arrives', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  player.length = 0
  void ttsController.playDocument('doc', 'one')
  await vi.waitUntil(() => player.track)
  await vi.advanceTimersByTimeAsync(6000)
  // Position and length are both 0 here, so a bare comparison would take this for a pause at the
  // end and move on to chunk two.
  await ttsController.pause()
  await vi.advanceTimersByTimeAsync(11_000)
  expect(player.track?.chunkId).toBe('one')

  become('buffering')
  await vi.advanceTimersByTimeAsync(19_000)
  // New sound after 19 s starts the wait afresh, so the voice is still loading 20 s later. The
  // drop from 5 to 3 does so too: what counts is that the amount changes. Another 20 s are borne,
  // and the second after them ends the voice.
  player.buffered = 5
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await getTrackPlayerState()).toBe('loading')
  // After a jump back, it has to fetch an earlier part.
  player.buffered = 3
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await getTrackPlayerState()).toBe('loading')
  await vi.advanceTimersByTimeAsync(1000)
  await vi.waitFor(async () => expect(await getTrackPlayerState()).toBe('off'))
  expect(shownAlerts.map(({ title }) => title)).toEqual(['⚠️ Text-to-speech failed'])
})

test('after a lookup the player can be paused at once', async () => {
  await ttsController.playDocument('doc', 'one')
  // The 7 gives way to the 40 of the server's answer. The toggle right after has to find the voice
  // playing, or it would start it instead of pausing.
  await ttsController.playFromElement('doc', { chunkId: 'two', elementIndex: 3, position: 7 })
  await ttsController.toggleIsPlaying()
  expect(await where()).toEqual(['two', 40, 'paused'])
})

test('a stop during the lookup keeps the player off', async () => {
  vi.stubGlobal('fetch', async () => {
    await ttsController.stop()
    return Response.json({ start_timestamp: 40 })
  })
  await ttsController.playFromElement('doc', { chunkId: 'one', elementIndex: 3, position: 7 })
  expect([player.track, await getTrackPlayerState()]).toEqual([undefined, 'off'])
})

test.each([
  ['come too late', () => {}, ['one', 40, 'playing']],
  ['are still awaited at a stop', () => ttsController.stop(), [undefined, 0, 'off']],
])(
  'the voice begins no later than with its paragraph, when its words %s',
  async (_, act, expected) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // A reset keeps the position, so one left by an earlier test would spoil the 0 expected after
    // a stop.
    player.position = 0
    vi.spyOn(networkDetector, 'isOnline', 'get').mockReturnValue(true)
    // Settles once the content is asked for, while the request itself never ends. So act runs in
    // the midst of the wait for the words, which no answer will cut short.
    const isAsked = new Promise<void>((resolve) => {
      fetchDocumentContent.register(() => {
        resolve()
        return new Promise(() => {})
      })
    })
    void ttsController.playFromElement('doc', { chunkId: 'one', elementIndex: 3, position: 0 })
    await isAsked
    await act()
    await vi.advanceTimersByTimeAsync(1500)
    await vi.waitFor(async () => expect(await where()).toEqual(expected))
  },
)

test.each([
  ['with a time', 55],
  ['without one', 0],
])(
  'a page without tables gets those of the voice that will speak, and answers again %s',
  async (_, position) => {
    await library.addDocuments({ id: 'german', language: 'de' })
    const { transientDocumentsData: data, persistent } = globalState.getState()
    // The new document gets the tables of both voices but no chosen voice, so the German one has
    // to follow from its language.
    globalState.setState({
      transientDocumentsData: { german: data['doc']! },
      persistent: { ...persistent, settings: omit(persistent.settings, 'tts_v2') },
    })
    ttsController.setShownDocument('german')
    const unknown = { chunkId: 'two', elementIndex: 3, position: 0 }
    // The first page is closed before it answers.
    await ttsController.playFromElement('german', unknown)
    ttsController.setShownDocument(undefined)
    ttsController.setShownDocument('german')
    vi.mocked(contentFrame.mobilePlayTtsFromCurrentScrollPosition).mockImplementationOnce(
      async (isAskedAgain) => {
        // Handing isAskedAgain back marks this as the page's reply, so a position of 0 is taken as
        // it is and not asked about once more.
        const answer = { chunkId: 'two', elementIndex: -1, position, isAskedAgain }
        void ttsController.playFromElement('german', answer)
      },
    )
    await ttsController.playFromElement('german', unknown)
    await vi.waitFor(async () => expect(await where()).toEqual(['two', position, 'playing']))
    expect(contentFrame.setTtsWordBoundariesForVoice).toHaveBeenCalledWith(table('Deutsch'))
  },
)

test('a start that fails leaves nothing playing, and reports no session', async () => {
  await expect(ttsController.playDocument('doc', 'unknown')).rejects.toThrow('no active track')
  expect([globalState.getState().tts, await getTrackPlayerState()]).toEqual([null, 'off'])
  // Looking for tts_stream first makes sure that the report tells of the stream at all; otherwise
  // the missing session would prove nothing.
  const report = JSON.stringify(vi.mocked(captureException).mock.lastCall)
  expect(report).toContain('tts_stream')
  expect(report).not.toContain(SESSION)
})

// The end of a call mustn't start a voice that was paused or off before it, so the state from
// before the call has to be kept.
test.each([
  ['playing', () => ttsController.playDocument('doc', 'one'), 'playing'],
  [
    'paused',
    () => ttsController.playDocument('doc', 'one').then(() => ttsController.pause()),
    'paused',
  ],
  ['off', async () => {}, 'off'],
])('after a call, a player that was %s is so again', async (_, prepare, expected) => {
  await prepare()
  await emit('remote-duck', { paused: true, permanent: false })
  expect(player.state).not.toBe('playing')
  await emit('remote-duck', { paused: false, permanent: false })
  expect(await getTrackPlayerState()).toBe(expected)
})

test.each([
  ['remote-pause', undefined],
  ['remote-duck', { paused: true, permanent: false }],
] as const)('a voice that is still being started stays silent after "%s"', async (name, event) => {
  player.length = 0
  const start = ttsController.playDocument('doc', 'one')
  await vi.waitUntil(() => player.track)
  await emit(name, event)
  // From here on play would succeed, so paused shows that the start heeded the event that came
  // between load and play.
  player.length = 100
  await start
  expect(player.state).toBe('paused')
  await emit('remote-play')
  expect(player.state).toBe('playing')
})

test('a jump into the next chapter stays silent after a call that came before it', async () => {
  await ttsController.playDocument('doc', 'one')
  player.position = 95
  // The length is still 100 from chunk one, so load itself sets it to 0 and keeps the jump waiting
  // until the call has come.
  const load = vi.spyOn(audioPlayer, 'load').mockImplementation(async (track) => {
    Object.assign(player, { track, position: 0, length: 0 })
  })
  const jump = ttsController.jumpForward()
  await vi.waitUntil(() => player.track?.chunkId === 'two')
  await emit('remote-duck', { paused: true, permanent: false })
  player.length = 100
  await jump
  load.mockRestore()
  expect(player.state).toBe('paused')
})

test('the place is written every five seconds, by the table of the voice that speaks now', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const hear = async (position: number, afterMs: number) => {
    vi.advanceTimersByTime(afterMs)
    await emit('progress', { position, duration: 100 })
    const { ttsPosition, readingPosition } = (await library.getDocument('doc'))!
    return [ttsPosition?.word, readingPosition?.scrollDepth]
  }
  await ttsController.playDocument('doc', 'two', 50)
  expect(await hear(50, 5000)).toEqual(['English', 0.75])
  // After 4.9 s nothing is written, or 60 s would give (100 + 60) / 200 = 0.8. The 100 ms further
  // down complete the five seconds.
  expect(await hear(60, 4900)).toEqual(['English', 0.75])
  await ttsController.setVoicePreferenceAndLanguage({
    documentId: 'doc',
    language: 'de',
    voice: 'de-DE-KatjaNeural',
  })
  expect(await where()).toEqual(['two', 50, 'playing'])
  expect(await hear(60, 100)).toEqual(['Deutsch', 0.8])
})

test('a text that is heard to its end counts as read', async () => {
  await ttsController.playDocument('doc', 'two', 97)
  player.position = 100
  // The start at 97 s is a depth of 0.985, so the 1 has to come from the end itself, with no
  // progress event to prompt it.
  become('ended')
  await vi.waitFor(async () =>
    expect((await library.getDocument('doc'))?.readingPosition?.scrollDepth).toBe(1),
  )
})

test('the voice ends when its document is gone', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  await ttsController.playDocument('doc', 'one')
  // With the side effects skipped, the voice has to find out by itself, at the progress event five
  // seconds on.
  await database.collections.documents.deleteAll({
    eventName: 'deleted-elsewhere',
    dangerouslySkipSideEffects: true,
  })
  vi.advanceTimersByTime(5000)
  await emit('progress', { position: 5, duration: 100 })
  expect([globalState.getState().tts, await getTrackPlayerState()]).toEqual([null, 'off'])
})

test('what the headphones mark is highlighted in the document that is read aloud, once its page is there', async () => {
  const highlight = vi.mocked(contentFrame.mobileCreateHighlightAtTtsPosition)
  const { client } = globalState.getState()
  globalState.setState({
    client: {
      ...client,
      headphoneGestures: { nextTrack: 'highlight', previousTrack: 'jump_backward' },
    },
  })
  await ttsController.playDocument('doc', 'two', 5)
  ttsController.setShownDocument('long')
  await emit('remote-next')
  await emit('remote-next')
  expect(highlight).not.toHaveBeenCalled()
  const passage = [expect.objectContaining({ chunkId: 'two', word: 'English' })]
  // The page may go while it is asked.
  highlight.mockRejectedValueOnce(new Error('Gone'))
  // The first showing leads to the call that fails, the second to a new one. The press after that
  // is handed on at once, as the page is there, which makes three calls in all.
  for (const calls of [1, 2]) {
    ttsController.setShownDocument('doc')
    await vi.waitFor(() => expect(highlight).toHaveBeenCalledTimes(calls), 5000)
  }
  await emit('remote-next')
  expect(highlight.mock.calls).toEqual([passage, passage, passage])
})

test('a text too long for its voice is refused once, with the offer of another', async () => {
  await ttsController.setVoicePreferenceAndLanguage({
    documentId: 'long',
    language: 'en',
    voice: 'en-US-GuyNeural',
  })
  await ttsController.playDocument('long', 'one')
  expect([shownAlerts.length, await getTrackPlayerState()]).toEqual([1, 'off'])
  pressButtonOfAlert()
  await vi.waitFor(() => expect(library.toasts).toContain('Voice updated'))
  expect(getTtsSettings()?.chosenVoiceForLanguage).toEqual({ en: 'am_michael' })
  await ttsController.playDocument('long', 'one')
  expect(await getTrackPlayerState()).toBe('playing')
})

test('a text of any length is read by the voice of its language, from the word that shows', async () => {
  vi.spyOn(networkDetector, 'isOnline', 'get').mockReturnValue(true)
  const data = globalState.getState().transientDocumentsData['doc']!
  const heard: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    heard.push(new URL(url).search)
    return new Response('sound', { status: 206 })
  })
  // The tables come no sooner than the sound of chunk two is asked for, so that request has to go
  // out while the words are still awaited.
  fetchDocumentContent.register(async () => {
    if (heard.some((query) => query.includes('chunkId=two'))) {
      globalState.setState({ transientDocumentsData: { long: data } })
    }
  })
  ttsController.setShownDocument('long')
  vi.mocked(contentFrame.mobilePlayTtsFromCurrentScrollPosition).mockImplementationOnce(
    async (isAskedAgain) => {
      const answer = { chunkId: 'two', elementIndex: -1, position: 55, isAskedAgain }
      void ttsController.playFromElement('long', answer)
    },
  )
  await ttsController.playFromElement('long', { chunkId: 'two', elementIndex: 3, position: 0 })
  await vi.waitFor(async () => expect(await where()).toEqual(['two', 55, 'playing']))
  // No alert comes in spite of the 40,001 words: the length that ruled out the voice in the test
  // above is no bar to this one.
  expect([player.track!.url, shownAlerts]).toEqual([
    expect.stringContaining('voice=de-DE-KatjaNeural'),
    [],
  ])
})

test('signing out ends the sound', async () => {
  await ttsController.playDocument('doc', 'one')
  // There is no wait before the check, so the reset has to reach the player within the same call.
  resetGlobalState()
  expect(player.state).toBe('none')
})

test('rate and volume go by steps; silence pauses, and playing ends it', async () => {
  await ttsController.playDocument('doc', 'one')
  await ttsController.increasePlaybackRatePreference()
  await ttsController.increasePlaybackRatePreference()
  await ttsController.decreasePlaybackRatePreference()
  await ttsController.setVolumePreference(0.1)
  // From 0.1, one step down is silence, which pauses. Playing then sets the volume to 0.3 and not
  // back to 0.1.
  await ttsController.modifyVolumePreference('decrease')
  await vi.waitFor(() => expect(player.state).toBe('paused'))
  await ttsController.play()
  expect(getTtsSettings()).toMatchObject({ playbackRate: 1.15, volume: 0.3 })
})
