import { Thread } from '../threads/Thread'
import { RecentResults } from './RecentResults'
import type { recordLine } from './voice/recordLine'
import { speakerOf } from './voices'

/** Some four hours of speech. */
const KEPT_BYTES = 60_000_000

const thread = new Thread<typeof recordLine>('server/listening/voice/voiceThread.ts')
const sounds = new RecentResults<Uint8Array>(KEPT_BYTES, (sound) => sound.length)

/**
 * A sentence as MP3, exactly `timeLine(line).frames` frames long. `due` is the time of day at which
 * it is needed; what is needed first is spoken first.
 */
export function speakLine(line: string, voice: string, due?: number): Promise<Uint8Array> {
  const speaker = speakerOf(voice)
  return sounds.get(`${speaker.language} ${speaker.gender} ${line}`, () =>
    thread.call({ line, speaker }, due),
  )
}
