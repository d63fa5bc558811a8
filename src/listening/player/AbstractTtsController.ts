import { clamp } from 'lodash-es'
import type { PageEvents } from '#/content-frame/messages'
import { getAllWebviewChunksForDocId, getSpineForDoc } from '#/documents/chunks'
import { overrideLanguage } from '#/documents/overrides'
import { getDocument } from '#/documents/stateGetters'
import { delay } from '#/foundations/delay'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { requestWithAuth } from '#/foundations/network/requests'
import type {
  StateUpdateOptionsWithoutEventName as Options,
  UserInteraction,
} from '#/foundations/stateTypes'
import { logFailure } from '#/listening/logFailure'
import { describeTrack, getSpeechUrl, type TtsTrack } from '#/listening/player/tracks'
import {
  beginTtsState,
  changeTtsState,
  endTtsState,
  getTtsState,
  setTtsFetchingTimestamp,
  setTtsLoading,
} from '#/listening/player/ttsState'
import {
  ensureDefaultPreferences,
  getTtsSettings,
  PlaybackRates,
  storePreference,
  storeVoiceForLanguage,
  textToSpeechDefaultPlaybackRate,
  textToSpeechDefaultVolume,
} from '#/listening/preferences'
import { livePlayback, TrackPlayerState } from '#/listening/trackPlayerState'
import { FINLEY, isV3Voice, REY, TextToSpeechGenderByVoice } from '#/listening/voices/catalogue'
import {
  getCurrentTTSLanguageForDoc,
  getDefaultVoiceForLanguageAndGender,
  getVoiceForDocument,
} from '#/listening/voices/voiceForDocument'
import { captureException } from '#/platform/crashReporter'
import { createToast } from '#/store/toasts'

export const JUMP_SECONDS = 15
/** A jump back over a chunk's beginning goes at most this far into the one before. */
const STEP_BACK_SECONDS = 5
const END_TOLERANCE_SECONDS = 1.3
const SEEK_TOLERANCE_SECONDS = 2
const SEEK_RETRY_MS = 20
const LAST_SEEK_ATTEMPT = 500
const SEEK_PATIENCE_MS = 10_000
const LOOKUP_PATIENCE_MS = 20_000
/** Then the voice begins with the paragraph. */
const WORD_PATIENCE_MS = 1500
/** The player shows as loading from a lookup until the start that follows it, but no longer than this. */
const LOOKUP_AFTERMATH_MS = 10_000
const VOLUME_AFTER_SILENCE = 0.3
const VOLUME_STEP = 0.1

const showVoiceToast = () => createToast({ content: 'Voice updated', category: 'success' })

/** Listening, as far as it does not hang on the device: one track for each chunk of a document. */
export abstract class AbstractTtsController {
  private _startingToPlay = false
  /** Grows when listening ends or begins anew: what was under way before must not go on. */
  private run = 0
  private startingChunkId: string | undefined
  /** By the person, their headphones or a call, maybe while the voice is still on its way. */
  protected isPaused = false

  protected abstract _getCurrentTrackIndex(): number
  /** In seconds; 0 while it is not known. */
  protected abstract _getCurrentTrackLength(): Promise<number>
  protected abstract _skipToTrackByChunkId(chunkId: string): Promise<void>
  protected abstract _skipToTrackByIndex(index: number): Promise<void>
  protected abstract _setQueue(tracks: TtsTrack[]): void
  protected abstract _getAllActiveTracks(): TtsTrack[]
  protected abstract _getTrackPlayerPosition(): Promise<number>
  protected abstract _getTrackPlayerState(): Promise<TrackPlayerState>
  protected abstract _pauseTrackPlayer(): Promise<void>
  protected abstract _resetTrackPlayer(): Promise<void>
  protected abstract _seekTrackPlayerWithinChunk(seconds: number): Promise<void>
  protected abstract _startPlayingTrackPlayer(): Promise<void>
  protected abstract _preloadNextTrack(): Promise<void>
  /** Asks the page once more where it can name the word, and tells whether it does. */
  protected abstract _letPageFindWord(
    docId: string,
    chunkId: string,
    patienceMs: number,
    isCurrent: () => boolean,
  ): Promise<boolean>

  // ---- Starting and stopping ----

  async playDocument(docId: string, chunkId?: string, startPosition?: number): Promise<void> {
    if (this._startingToPlay) {
      return
    }
    this._startingToPlay = true
    void setTtsLoading(true)
    try {
      await this.start(docId, chunkId, startPosition)
    } finally {
      this._startingToPlay = false
      void setTtsLoading(false)
      void setTtsFetchingTimestamp(false)
    }
  }

  /** From a paragraph of the page; `position` is the page's own guess at its time. */
  async playFromElement(
    docId: string,
    { chunkId, elementIndex, position, isAskedAgain = false }: PageEvents['play-tts-from-element'],
  ): Promise<void> {
    let start: number | undefined
    await this.unlessStopped(async (isCurrent) => {
      // They decide on the voice, and so on the tables.
      await ensureDefaultPreferences()
      const timestamp =
        elementIndex < 0
          ? undefined
          : await this.fetchTimestampForElement(docId, chunkId, elementIndex)
      // Without the tables of the chunk's words the page knows no time.
      const isWordKnown = position > 0 || isAskedAgain
      const patience = timestamp === undefined ? LOOKUP_PATIENCE_MS : WORD_PATIENCE_MS
      const willPageAnswer =
        !isWordKnown &&
        isCurrent() &&
        (await this._letPageFindWord(docId, chunkId, patience, isCurrent))
      start = willPageAnswer || !isCurrent() ? undefined : timestamp || position
    })
    if (start !== undefined) {
      await this.playFrom(docId, chunkId, start)
    }
  }

  async playFrom(docId: string, chunkId: string, position: number): Promise<void> {
    if (getTtsState()?.playingDocId === docId) {
      // The lookup's flag would hide a player that has failed.
      await setTtsFetchingTimestamp(false)
    }
    if (
      getTtsState()?.playingDocId !== docId ||
      (await this._getTrackPlayerState()) === TrackPlayerState.Off
    ) {
      await this.playDocument(docId, chunkId, position)
      return
    }
    await this.unlessStopped(async () => {
      await this.pause()
      await this.playAfter(() => this.seek(position, chunkId))
      // Until the player has arrived, the page would follow it to where it was.
      setTimeout(() => void this.setIsAutoScrollingEnabled(true), 500)
    })
  }

  async stop(): Promise<void> {
    this.giveUp()
    await this._resetTrackPlayer()
    await endTtsState()
  }

  /** Whoever plays again, once there is a connection, goes on at the same place. */
  async breakOff(): Promise<void> {
    livePlayback.setState({ isBrokenOff: true })
    await this._pauseTrackPlayer()
  }

  async stopIfPaused(): Promise<void> {
    if ((await this._getTrackPlayerState()) === TrackPlayerState.Paused) {
      await this.stop()
    }
  }

  /** Whatever is being started or looked up will not play. */
  giveUp(): void {
    this.run++
    void setTtsLoading(false)
    void setTtsFetchingTimestamp(false)
  }

  async play(): Promise<void> {
    void setTtsLoading(false)
    void setTtsFetchingTimestamp(false)
    await this._setIsPlaying(true)
  }

  async pause(): Promise<void> {
    void setTtsLoading(false)
    await this._setIsPlaying(false)
  }

  async toggleIsPlaying(): Promise<void> {
    await this._setIsPlaying((await this._getTrackPlayerState()) !== TrackPlayerState.Playing)
  }

  async setIsAutoScrollingEnabled(autoScrolling: boolean): Promise<void> {
    await changeTtsState({ autoScrolling }, 'tts-auto-scrolling-set')
  }

  // ---- Moving ----

  jumpForward = (): Promise<void> => this._jump(JUMP_SECONDS)

  jumpBackward = (): Promise<void> => this._jump(-JUMP_SECONDS)

  /** A position before the chunk's beginning or beyond its end leads into its neighbour. */
  async seek(position: number, chunkId?: string): Promise<void> {
    const playingChunkId = getTtsState()?.playingChunkId
    if (!playingChunkId && !chunkId) {
      throw new Error('Seek: There is no playing chunk Id')
    }
    if (chunkId && chunkId !== playingChunkId) {
      await this._skipToTrackByChunkId(chunkId)
    }
    const index = this._getCurrentTrackIndex()
    let target = position
    if (position < 0 && index > 0) {
      await this._skipToTrackByIndex(index - 1)
      const length = await this._getCurrentTrackLength()
      if (length > 0) {
        target = length - Math.min(STEP_BACK_SECONDS, -position)
      } else {
        // Without a connection its end is unknown, and its beginning may be an hour away.
        await this._skipToTrackByIndex(index)
      }
    } else if (position > ((await this._getCurrentTrackLength()) || Number.POSITIVE_INFINITY)) {
      await this._skipToTrackByIndex(this.hasNextTrack() ? index + 1 : index)
      target = 0
    }
    await this.seekWithinChunkAndRetryUntilSuccessful(Math.max(0, target))
  }

  /** A player that is still loading may drop a seek. */
  async seekWithinChunkAndRetryUntilSuccessful(target: number): Promise<void> {
    const { run } = this
    const deadline = performance.now() + SEEK_PATIENCE_MS
    for (
      let attempt = 0;
      attempt <= LAST_SEEK_ATTEMPT && performance.now() < deadline && run === this.run;
      attempt++
    ) {
      await this._seekTrackPlayerWithinChunk(target)
      if (Math.abs((await this._getTrackPlayerPosition()) - target) < SEEK_TOLERANCE_SECONDS) {
        return
      }
      await delay(SEEK_RETRY_MS)
    }
  }

  async trySeekingToNextTrackIfAtTheEnd(): Promise<boolean> {
    const index = this._getCurrentTrackIndex()
    const length = await this._getCurrentTrackLength()
    const position = await this._getTrackPlayerPosition()
    // The player may tell of one end twice, as a pause and as an end.
    const isSameTrack = index === this._getCurrentTrackIndex()
    const isAtEnd = length > 0 && Math.abs(length - position) <= END_TOLERANCE_SECONDS
    if (isSameTrack && isAtEnd && this.hasNextTrack()) {
      await this.playAfter(() => this._skipToTrackByIndex(index + 1))
      return true
    }
    return !isSameTrack
  }

  /** When a paragraph begins, in seconds; only the "v3" voices can tell. */
  async fetchTimestampForElement(
    docId: string,
    chunkId: string,
    elementIndex: number,
  ): Promise<number | undefined> {
    const document = await getDocument(docId)
    if (!document) {
      throw new Error(`fetchTimestampForElement: can't find document with id ${docId}`)
    }
    const voice = getVoiceForDocument(document)
    if (!isV3Voice(voice)) {
      return undefined
    }
    await setTtsFetchingTimestamp(true)
    const request = new AbortController()
    const timer = setTimeout(() => request.abort(), LOOKUP_PATIENCE_MS)
    try {
      const response = await requestWithAuth(
        getSpeechUrl(docId, '_element_to_timestamp', { voice, elementIndex, chunkId }),
        { credentials: 'include', signal: request.signal },
      )
      const { start_timestamp } = await response.json()
      this._endLookupSoon()
      return start_timestamp
    } catch (error) {
      await setTtsFetchingTimestamp(false)
      throw error
    } finally {
      clearTimeout(timer)
      request.abort()
    }
  }

  async getWebviewDocumentChunksForCurrentPlayingDocument(): Promise<
    WebviewDocumentChunk[] | null
  > {
    const docId = getTtsState()?.playingDocId
    return docId ? await getAllWebviewChunksForDocId(docId) : null
  }

  // ---- Rate, volume and voice ----

  setPlaybackRatePreference = (rate: number, options: Options = {}): Promise<void> =>
    storePreference('playbackRate', rate, {
      eventName: 'settings-tts-playback-rate-set',
      ...options,
    })

  /** The loudness is the device's own; the stored volume only pauses at 0. */
  async setVolumePreference(volume: number, options: Options = {}): Promise<void> {
    const clamped = clamp(volume, 0, 1)
    await storePreference('volume', clamped, { eventName: 'settings-tts-volume-set', ...options })
    if (clamped === 0) {
      this.pause().catch(logFailure)
    }
  }

  async getCurrentTTSLanguageForDocId(docId: string | undefined): Promise<string | undefined> {
    const document = docId ? await getDocument(docId) : null
    return document ? getCurrentTTSLanguageForDoc(document) : undefined
  }

  /** A voice of another language says that the document is in that language. */
  async setVoicePreferenceAndLanguage({
    documentId,
    language,
    userInteraction = null,
    voice,
  }: {
    documentId: string
    language: string
    userInteraction?: UserInteraction
    voice: string
  }): Promise<void> {
    await storeVoiceForLanguage(language, voice)
    if (language === (await this.getCurrentTTSLanguageForDocId(documentId))) {
      showVoiceToast()
    } else {
      await overrideLanguage(documentId, { language }, { userInteraction })
    }
    await this._reloadTracks()
  }

  async switchVoiceToV2(given?: Document, userInteraction?: UserInteraction): Promise<void> {
    const docId = getTtsState()?.playingDocId
    const document = given ?? (docId ? await getDocument(docId) : null)
    const voice = getVoiceForDocument(document)
    if (document && isV3Voice(voice)) {
      await this.switchToEnglishVoice(
        document,
        TextToSpeechGenderByVoice[voice] === 'male' ? FINLEY : REY,
        userInteraction,
      )
    }
  }

  async switchVoiceToV3(document: Document): Promise<void> {
    const voice = getVoiceForDocument(document)
    if (!isV3Voice(voice)) {
      await this.switchToEnglishVoice(
        document,
        getDefaultVoiceForLanguageAndGender('en', TextToSpeechGenderByVoice[voice])!,
        'todo',
      )
    }
  }

  // ---- Inside ----

  /** Nothing when the voice can't read the document; the person has been told then. */
  protected async _buildTracks(docId: string): Promise<TtsTrack[] | undefined> {
    const document = await getDocument(docId)
    if (!document) {
      throw new Error(`_buildTrack: can't find document with id ${docId}`)
    }
    const voice = getVoiceForDocument(document)
    const tracks: TtsTrack[] = []
    for (const chunkId of getSpineForDoc(docId)) {
      const url = this._buildTrackUrl(document, voice, chunkId)
      if (!url) {
        return undefined
      }
      tracks.push({
        url,
        title: document.title ?? '',
        artist: document.author ?? '',
        artwork: getDocumentOverrideOrReal(document, 'image_url') ?? '',
        docId,
        chunkId,
      })
    }
    return tracks
  }

  protected _endLookupSoon(): void {
    setTimeout(() => void setTtsFetchingTimestamp(false), LOOKUP_AFTERMATH_MS)
  }

  protected _buildTrackUrl(document: Document, voice: string, chunkId: string): string | undefined {
    return getSpeechUrl(document.id, '.mp3', { voice, chunkId })
  }

  private async start(docId: string, chunkId: string | undefined, position = 0): Promise<void> {
    this.run++
    this.isPaused = false
    livePlayback.setState({ isBrokenOff: false })
    await this.unlessStopped(async (isCurrent) => {
      await ensureDefaultPreferences()
      const tracks = await this._buildTracks(docId)
      if (!tracks || !isCurrent()) {
        return
      }
      try {
        await this._playTracks(tracks, chunkId ?? tracks[0]!.chunkId, position, isCurrent)
      } catch (error) {
        if (isCurrent()) {
          captureException(error, {
            chunkId,
            position,
            tracks: tracks.slice(0, 5).map(describeTrack),
          })
          await this._resetTrackPlayer()
          await endTtsState()
        }
        throw error
      }
    })
  }

  private async _playTracks(
    tracks: TtsTrack[],
    chunkId: string,
    position: number,
    isCurrent: () => boolean,
  ): Promise<void> {
    this.startingChunkId = chunkId
    const steps = [
      () => this._resetTrackPlayer(),
      () => this._setQueue(tracks),
      () => this._skipToTrackByChunkId(chunkId),
      () => beginTtsState(tracks[0]!.docId, chunkId, position),
      () => position !== 0 && this.seekWithinChunkAndRetryUntilSuccessful(position),
      () => this.isPaused || this.play(),
    ]
    for (const step of steps) {
      if (isCurrent()) {
        await step()
      }
    }
  }

  /** Goes on at the same second, in the voice that the settings now give. */
  private async _reloadTracks(): Promise<void> {
    const tts = getTtsState()
    if (tts) {
      // A stream that never began has no position of its own.
      const isFirstChunk = tts.playingChunkId === this.startingChunkId
      const position =
        (await this._getTrackPlayerPosition()) || (isFirstChunk ? tts.startingPositionInChunk : 0)
      // Keeps the bar on the screen while the player is empty.
      void setTtsLoading(true)
      await this.start(tts.playingDocId, tts.playingChunkId, position).finally(() =>
        setTtsLoading(false),
      )
    }
  }

  private async _setIsPlaying(isPlaying: boolean): Promise<void> {
    this.isPaused = !isPlaying
    const state = await this._getTrackPlayerState()
    if (!isPlaying) {
      if (state !== TrackPlayerState.Paused) {
        await this._pauseTrackPlayer()
      }
      return
    }
    if (getTtsSettings()?.volume === 0) {
      await this.setVolumePreference(VOLUME_AFTER_SILENCE)
    }
    if (livePlayback.getState().isBrokenOff) {
      await this._reloadTracks()
    } else if (state !== TrackPlayerState.Playing) {
      await this._startPlayingTrackPlayer()
    }
  }

  private async _jump(seconds: number): Promise<void> {
    const target = (await this._getTrackPlayerPosition()) + seconds
    const length = await this._getCurrentTrackLength()
    if (length > 0 && target >= length && !this.hasNextTrack()) {
      // To play from the very end would jump back again.
      await this.seek(length)
      return
    }
    await this.playAfter(() => this.seek(target))
  }

  /** A move can take seconds. Who pauses meanwhile, as a call does, is not to hear the voice at its end. */
  private async playAfter(move: () => Promise<void>): Promise<void> {
    this.isPaused = false
    await move()
    if (!this.isPaused) {
      await this.play()
    }
  }

  /** What fails because listening was stopped under it has not failed. */
  private async unlessStopped(work: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    const { run } = this
    try {
      await work(() => run === this.run)
    } catch (error) {
      if (run === this.run) {
        throw error
      }
    }
  }

  hasNextTrack(): boolean {
    return this._getCurrentTrackIndex() < this._getAllActiveTracks().length - 1
  }

  private async switchToEnglishVoice(
    { id }: Document,
    voice: string,
    userInteraction?: UserInteraction,
  ): Promise<void> {
    await this.setVoicePreferenceAndLanguage({
      documentId: id,
      language: 'en',
      voice,
      userInteraction,
    })
    showVoiceToast()
  }

  // ---- For other clients: nothing of this app calls it ----

  async playOrPauseDocument(docId: string, chunkId: string): Promise<void> {
    const state = await this.getStateFor(docId)
    if (state === TrackPlayerState.Off) {
      await this.playDocument(docId, chunkId)
    } else {
      await (state === TrackPlayerState.Paused ? this.play() : this.pause())
    }
  }

  async playOrStopDocument({
    docId,
    shouldPlayIfPaused,
    chunkId,
    startingPosition,
  }: {
    docId: string
    shouldPlayIfPaused?: boolean
    chunkId?: string
    startingPosition?: number
  }): Promise<void> {
    const state = await this.getStateFor(docId)
    if (state === TrackPlayerState.Off) {
      await this.playDocument(docId, chunkId, startingPosition)
    } else {
      await (state === TrackPlayerState.Paused && shouldPlayIfPaused ? this.play() : this.stop())
    }
  }

  async resumeOrPauseCurrentlyPlayingDocument(): Promise<void> {
    const tts = getTtsState()
    if (!tts) {
      throw new Error('There is no playing document')
    }
    await this.playOrPauseDocument(tts.playingDocId, tts.playingChunkId)
  }

  async playOrPauseCurrentlyPlayingDocumentOrPlayNewDocument(
    chunkId?: string,
    docId?: string,
  ): Promise<void> {
    if (getTtsState()) {
      await this.resumeOrPauseCurrentlyPlayingDocument()
    } else if (chunkId && docId) {
      await this.playDocument(docId, chunkId)
    }
  }

  private async getStateFor(docId: string): Promise<TrackPlayerState> {
    return getTtsState()?.playingDocId === docId
      ? await this._getTrackPlayerState()
      : TrackPlayerState.Off
  }

  async setTrackPlayerInfo(info: { isPlaying?: boolean; position?: number }): Promise<void> {
    const trackPlayerInfo = {
      isPlaying: false,
      position: 0,
      ...getTtsState()?.trackPlayerInfo,
      ...info,
    }
    await changeTtsState({ trackPlayerInfo }, 'tts-track-player-info-set')
  }

  increasePlaybackRatePreference = (options: Options = {}): Promise<void> =>
    this.stepRate((rate) => PlaybackRates.find((other) => other > rate), {
      ...options,
      eventName: 'settings-tts-playback-rate-increased',
    })

  decreasePlaybackRatePreference = (options: Options = {}): Promise<void> =>
    this.stepRate((rate) => PlaybackRates.findLast((other) => other < rate), {
      ...options,
      eventName: 'settings-tts-playback-rate-decreased',
    })

  private async stepRate(
    findNext: (rate: number) => number | undefined,
    options: Options,
  ): Promise<void> {
    const stored = getTtsSettings()?.playbackRate
    const rate = stored === undefined ? textToSpeechDefaultPlaybackRate : findNext(stored)
    if (rate !== undefined) {
      await this.setPlaybackRatePreference(rate, options)
    }
  }

  async modifyVolumePreference(
    direction: 'increase' | 'decrease',
    options: Options = {},
  ): Promise<void> {
    const stored = getTtsSettings()?.volume
    const volume =
      stored === undefined
        ? textToSpeechDefaultVolume
        : stored + (direction === 'decrease' ? -VOLUME_STEP : VOLUME_STEP)
    await this.setVolumePreference(volume < VOLUME_STEP / 2 ? 0 : volume, {
      ...options,
      eventName: `settings-tts-volume-${direction}d`,
    })
  }
}
