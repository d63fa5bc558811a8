/*
 * Drives the audio player for spoken documents, holding a queue of chunk tracks of which only the
 * active one is loaded. Skipping loads a track, copies its ids into the listening state and
 * fetches the beginning of the next. Progress reports come back the other way: the position in a
 * chunk becomes a word and a reading depth, which are written to the document. Word tables link
 * sound to text, so highlights, written progress and starting from the page's scroll position
 * depend on them. Marks made while another text is shown are stored, and drawn once their document
 * is open.
 */
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import { updateDocumentTTSPosition } from '#/documents/reading/readingProgress'
import { getDocument } from '#/documents/stateGetters'
import { delay } from '#/foundations/delay'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { networkDetector } from '#/foundations/network/networkDetector'
import { requestWithAuth } from '#/foundations/network/requests'
import { logFailure } from '#/listening/logFailure'
import { AbstractTtsController, JUMP_SECONDS } from '#/listening/player/AbstractTtsController'
import { showLongDocumentTTSAlert } from '#/listening/player/alerts'
import { findDepthInPdf } from '#/listening/player/findDepthInPdf'
import { forgetMark, getMarks, markForLater } from '#/listening/player/markedByEar'
import { getAuthHeaders, getSpeechUrl, type TtsTrack } from '#/listening/player/tracks'
import { changeTtsState, getTtsState, setTtsFetchingTimestamp } from '#/listening/player/ttsState'
import { getTtsSettings } from '#/listening/preferences'
import { getTrackPlayerState } from '#/listening/trackPlayerState'
import { isV3Voice } from '#/listening/voices/catalogue'
import { getVoiceForDocument, hasV3Voice } from '#/listening/voices/voiceForDocument'
import {
  findWordBoundaryForTrackPosition,
  getWordBoundaries,
  loadWordBoundaries,
} from '#/listening/wordBoundaries'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { audioPlayer } from '#/platform/audioPlayer'
import type { Progress } from '#/platform/audioPlayer/types'
import { HEARD_ON_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('ttsController')

const MOST_WORDS_FOR_V2 = 40_000
const LENGTH_READINGS = 100
const LENGTH_POLL_MS = 50
const RATE_DELAY_MS = 100
/** With less than this left, playing would end at once. */
const NOTHING_LEFT_SECONDS = 0.5
/** By then the page has drawn the highlights of a text, which a new one may touch. */
const DRAWING_MS = 1000
const WARM_UP_RANGE = 'bytes=0-90000'

/**
 * A document without a word count passes as short. Exactly 40,000 words is still within the limit;
 * 40,001 is not, unless the voice is a v3 one.
 */
const isLongForV2 = ({ word_count }: Document, voice: string) =>
  (word_count ?? 0) > MOST_WORDS_FOR_V2 && !isV3Voice(voice)

/** Players forget the rate when they seek or begin. */
export function updatePlaybackRate(): void {
  // The setting is read inside the timer, so a rate changed during these 100 ms is the one
  // applied.
  setTimeout(() => {
    const rate = getTtsSettings()?.playbackRate
    if (rate) {
      audioPlayer.setRate(rate).catch(logFailure)
    }
  }, RATE_DELAY_MS)
}

/** Hands the audio player one track at a time, and writes down how far the voice has come. */
class MobileTtsController extends AbstractTtsController {
  private shownDocumentId: string | undefined
  private markingTimer: ReturnType<typeof setTimeout> | undefined
  private queue: TtsTrack[] = []
  private activeTrackIndex = 0
  /**
   * Kept between progress reports, so that the chunk list is not fetched for each one. A null list
   * is asked for again at the next report, and a new queue empties the cache.
   */
  private playingChunks: { docId: string; chunks: WebviewDocumentChunk[] | null } | undefined

  /** Tells which document the reading page shows. */
  setShownDocument(docId: string | undefined): void {
    // The old timer is cleared even when no document follows, or marks would be sent for a text
    // that has just been closed.
    this.shownDocumentId = docId
    clearTimeout(this.markingTimer)
    if (docId) {
      this.markingTimer = setTimeout(() => this.highlightMarks(docId), DRAWING_MS)
    }
  }

  private async highlightMarks(docId: string): Promise<void> {
    for (const place of getMarks(docId)) {
      // Looked at before each mark, because the reader may turn to another document while the page
      // is drawing the last one. What is left stays stored.
      if (this.shownDocumentId !== docId) {
        return
      }
      try {
        await contentFrame.mobileCreateHighlightAtTtsPosition(place)
        // Forgotten only after the page has answered. When drawing fails the mark is kept for the
        // next time the document is shown, and the loop goes on with the others.
        forgetMark(docId, place)
      } catch (error) {
        logFailure(error)
      }
    }
  }

  /** Takes the paragraph being spoken, at once or as soon as the page shows that document. */
  async createHighlight(): Promise<void> {
    const tts = getTtsState()
    const position = tts && (await this._getTrackPlayerPosition())
    if (!tts || !position) {
      return
    }
    // Tables are needed even for a mark that waits, since what is stored is the place in the text
    // and not the time in the track.
    const document = await getDocument(tts.playingDocId)
    const tables = document && getWordBoundaries(document)
    if (!tables) {
      logger.error('Cannot create TTS highlight: no word boundaries', { docId: tts.playingDocId })
      return
    }
    const chunkId = tts.playingChunkId
    const word = findWordBoundaryForTrackPosition(position, tables[chunkId] ?? [])
    if (!word) {
      logger.warn('CANNOT createHighlightAtTtsPosition, no word boundary for track position', {
        position,
      })
    } else if (this.shownDocumentId !== tts.playingDocId) {
      // A second mark in the same paragraph takes the place of the first, as markForLater filters
      // by chunk and paragraph.
      markForLater(tts.playingDocId, { ...word, chunkId })
    } else {
      contentFrame.mobileCreateHighlightAtTtsPosition({ ...word, chunkId }).catch(logFailure)
    }
  }

  /**
   * Called while the voice goes on, and once more at the end of the text with position equal to
   * duration. Without tables, or when the chunk is not in the document's list, nothing is written.
   */
  async handleBackgroundProgressUpdate(
    document: Document,
    chunkId: string,
    position: number,
    duration: number,
  ): Promise<void> {
    const tables = getWordBoundaries(document)
    if (!tables) {
      return
    }
    if (this.playingChunks?.docId !== document.id || !this.playingChunks.chunks) {
      this.playingChunks = {
        docId: document.id,
        chunks: await this.getWebviewDocumentChunksForCurrentPlayingDocument(),
      }
    }
    const chunks = this.playingChunks.chunks ?? []
    const index = chunks.findLastIndex(({ id }) => id === chunkId)
    if (index < 0) {
      return
    }
    const word = findWordBoundaryForTrackPosition(position, tables[chunkId] ?? [])
    // At 30 of 120 seconds the share is 0.25, and the depth found in a PDF is preferred to the
    // estimate from the chunks. At 120 of 120 it is 1 and the PDF lookup is passed over. A
    // duration of 0 makes the division meaningless, so the reading position is then left
    // undefined.
    const share = Math.min(position / duration, 1)
    const readingPosition =
      duration > 0
        ? {
            scrollDepth:
              (share < 1 ? findDepthInPdf(document, word) : undefined) ??
              calculateDocumentReadingProgress(chunks, index, share).relativeProgress,
            serializedPosition: null,
          }
        : undefined
    await updateDocumentTTSPosition(document.id, chunkId, word, readingPosition, {
      eventName: HEARD_ON_EVENT_NAME,
      userInteraction: null,
      isUndoable: false,
    })
  }

  /**
   * Asks the player rather than the queue, so the state names what is really loaded. Calling it
   * again for the same track changes nothing, as changeTtsState cancels.
   */
  async updateCurrentPlayingTrackInState(): Promise<void> {
    const track = (await audioPlayer.getActiveTrack()) as TtsTrack | undefined
    if (track) {
      await changeTtsState(
        { playingDocId: track.docId, playingChunkId: track.chunkId },
        'tts-update-current-playing-track',
      )
    }
  }

  /** Waits a few seconds for the player to know the length. */
  async getProgress(): Promise<Progress> {
    // At most 100 readings with 50 ms between them, so about five seconds plus the time of the
    // calls. The last reading is returned even if its duration is still 0, and callers must allow
    // for that. An error state ends the wait early; a missing track throws.
    for (let reading = 1; ; reading++) {
      if (!(await audioPlayer.getActiveTrack())) {
        throw new Error('Progress: no active track')
      }
      const progress = await audioPlayer.getProgress()
      if (
        progress.duration > 0 ||
        reading >= LENGTH_READINGS ||
        (await audioPlayer.getState()) === 'error'
      ) {
        return progress
      }
      await delay(LENGTH_POLL_MS)
    }
  }

  protected _getCurrentTrackIndex = () => this.activeTrackIndex
  protected _getAllActiveTracks = () => this.queue
  protected _getCurrentTrackLength = async () => (await this.getProgress()).duration
  /**
   * Goes through getProgress too, so asking for the position can also wait for the length, and
   * throws when no track is loaded.
   */
  protected _getTrackPlayerPosition = async () => (await this.getProgress()).position
  protected _getTrackPlayerState = getTrackPlayerState
  protected _pauseTrackPlayer = () => audioPlayer.pause()
  protected _resetTrackPlayer = () => audioPlayer.reset()

  /**
   * A queue with tracks leaves the index as it was until a skip sets it. An empty one puts it at
   * -1, which matches no track.
   */
  protected _setQueue(tracks: TtsTrack[]): void {
    this.queue = tracks
    this.playingChunks = undefined
    if (tracks.length === 0) {
      this.activeTrackIndex = -1
    }
  }

  protected _skipToTrackByChunkId(chunkId: string): Promise<void> {
    // An unknown chunk gives -1, for which the queue has no track, so the skip ends without
    // touching the player.
    return this._skipToTrackByIndex(this.queue.findLastIndex((track) => track.chunkId === chunkId))
  }

  protected async _skipToTrackByIndex(index: number): Promise<void> {
    const track = this.queue[index]
    if (!track) {
      return
    }
    // Set before the load is awaited, so that whoever asks for the current index meanwhile gets
    // the new track.
    this.activeTrackIndex = index
    await audioPlayer.load({ ...track, artwork: track.artwork || 'placeholderURL' })
    await this.updateCurrentPlayingTrackInState()
    // Not awaited, since playing need not wait for the next track. warmUp swallows its own
    // failures, so nothing is left unhandled.
    void this._preloadNextTrack()
  }

  protected async _seekTrackPlayerWithinChunk(seconds: number): Promise<void> {
    await audioPlayer.seekTo(seconds)
    updatePlaybackRate()
  }

  /**
   * At 119.8 of 120 seconds only 0.2 are left, so it first goes back by JUMP_SECONDS. The check on
   * the position spares a very short track that stands at its start.
   */
  protected async _startPlayingTrackPlayer(): Promise<void> {
    const { position, duration } = await this.getProgress()
    if (
      duration > 0 &&
      position > NOTHING_LEFT_SECONDS &&
      duration - position < NOTHING_LEFT_SECONDS
    ) {
      await this.seek(position - JUMP_SECONDS)
    }
    await this.updateCurrentPlayingTrackInState()
    // Read after the waits above, which may take seconds, so that a change made during them still
    // counts.
    if (!this.isPaused) {
      await audioPlayer.play()
    }
  }

  protected async _preloadNextTrack(): Promise<void> {
    const next = this.queue[this.activeTrackIndex + 1]
    if (next) {
      await this.warmUp(next.url, WARM_UP_RANGE)
    }
  }

  private async warmUp(url: string, range: string): Promise<void> {
    try {
      // A 206 answer holds just the range asked for and is read to its end. Any other may carry
      // far more, so its body is cancelled.
      const response = await requestWithAuth(url, { headers: { range } })
      // The server speaks only what is taken from it.
      await (response.status === 206 ? response.arrayBuffer() : response.body?.cancel())
    } catch {
      // The track then begins a moment later, or tells of its own failure.
    }
  }

  /** Only the tables tell the page where a word is spoken, and contents that came all at once have none. */
  protected async _letPageFindWord(
    docId: string,
    chunkId: string,
    patienceMs: number,
    isCurrent: () => boolean,
  ): Promise<boolean> {
    const document = await getDocument(docId)
    const getTables = () => (document ? getWordBoundaries(document) : undefined)
    if (!getTables()?.[chunkId] && networkDetector.isOnline) {
      await setTtsFetchingTimestamp(true)
      // Running out of patience does not stop the load; it only ends the waiting here.
      await Promise.race([this.loadTables(docId, chunkId), delay(patienceMs)])
      this._endLookupSoon()
    }
    const tables = getTables()
    // All of this is checked after the wait, during which the reader may have left the document or
    // started something else. False tells the caller that the page was not asked to play.
    if (!tables?.[chunkId] || this.shownDocumentId !== docId || !isCurrent()) {
      return false
    }
    await contentFrame.setTtsWordBoundariesForVoice(tables)
    await contentFrame.mobilePlayTtsFromCurrentScrollPosition(true)
    return true
  }

  private async loadTables(docId: string, chunkId: string): Promise<void> {
    const document = await getDocument(docId)
    const voice = getVoiceForDocument(document)
    // Of a long text only what is being heard has tables, and no lookup has begun this voice.
    if (document && isLongForV2(document, voice)) {
      // One byte is requested, and awaited before the tables are asked for, because it is this
      // request that makes the server begin the chunk in this voice.
      await this.warmUp(getSpeechUrl(docId, '.mp3', { voice, chunkId }), 'bytes=0-0')
    }
    await loadWordBoundaries(docId)
  }

  protected override async _buildTracks(docId: string): Promise<TtsTrack[] | undefined> {
    const tracks = await super._buildTracks(docId)
    const headers = await getAuthHeaders()
    // The player fetches the stream itself, so each track carries the session header. Log tracks
    // through describeTrack, which leaves it out.
    return tracks?.map((track) => ({ ...track, headers, initialTime: 0, pitchAlgorithm: 'speech' }))
  }

  protected override _buildTrackUrl(
    document: Document,
    voice: string,
    chunkId: string,
  ): string | undefined {
    // With 50,000 words and a v2 voice, the person is offered the switch and gets no URL, provided
    // the document has a v3 voice. Without one the usual URL is built.
    if (isLongForV2(document, voice) && hasV3Voice(document)) {
      showLongDocumentTTSAlert(() => this.switchVoiceToV3(document).catch(logFailure))
      return undefined
    }
    return `${super._buildTrackUrl(document, voice, chunkId)}&limitStream=true`
  }
}

export const ttsController = new MobileTtsController()
