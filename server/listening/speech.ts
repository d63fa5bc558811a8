import { paragraphsOf, parseFragment } from '../content/contentDom'

/** `[start, textPos, word, paraTextPos, paraIndex]`, with `start` in seconds. */
export type SpokenWord = [number, number, string, number, number]

/** The pace of somebody who reads aloud without hurry. */
const SECONDS_PER_WORD = 0.375

/** Every voice of this server speaks at the same even pace, so one table serves them all. */
export function speak(html: string): SpokenWord[] {
  const words: SpokenWord[] = []
  let textBefore = 0
  paragraphsOf(parseFragment(html)).forEach((paragraph, index) => {
    const text = paragraph.textContent ?? ''
    for (const match of text.matchAll(/\S+/g)) {
      const start = Math.round(words.length * SECONDS_PER_WORD * 1000) / 1000
      words.push([start, textBefore + match.index, match[0], match.index, index])
    }
    textBefore += text.length
  })
  return words
}

export function speechLength(words: SpokenWord[]): number {
  return words.length * SECONDS_PER_WORD
}

/** 24 milliseconds of silence: MPEG-2 layer III, 24 kHz, one channel, 8 kbit/s. */
const SILENT_FRAME = Buffer.alloc(24)
SILENT_FRAME.set([0xff, 0xf3, 0x14, 0xc4])
const SECONDS_PER_FRAME = 0.024

/**
 * This server has no voice: a document is read in silence, word by word, and the apps can follow.
 * Lengths are exact, since players work them out from the size.
 */
export function makeSilentMp3(seconds: number): Buffer {
  const frames = Math.max(1, Math.ceil(seconds / SECONDS_PER_FRAME))
  return Buffer.alloc(frames * SILENT_FRAME.length, SILENT_FRAME)
}
