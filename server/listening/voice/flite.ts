import type { Speaker } from '../voices'
import { runFlite } from './runFlite'
import { sayLine } from './sayLine'
import type { Speech } from './stretch'

const VOICES = { female: 'slt', male: 'rms' }
const PAUSE = 'pau'
const WAV_HEADER_BYTES = 44
/** Between "11, 12". Without a gap before it, they would be parts of a telephone number, and said digit by digit. */
const COMMA_BETWEEN_NUMBERS = /(?<=(?<!\S)\d{1,3}),(?= \d)/g

/** English. Flite tells when each sound ends, but not to which word it belongs. */
export function speakWithFlite(words: string[], gender: Speaker['gender']): Speech {
  const said = sayLine(words)
    .map((text, index) => ({ text, index }))
    .filter(({ text }) => text)
  const starts: Speech['starts'] = words.map(() => undefined)
  if (said.length === 0) {
    return { samples: new Float32Array(), starts, end: 0 }
  }
  const texts = said.map(({ text }) => text)
  const { printed, file } = runFlite([
    '-voice',
    VOICES[gender],
    '-psdur',
    '-t',
    texts.join(' ').replace(COMMA_BETWEEN_NUMBERS, ' ,'),
    '-o',
    'line.wav',
  ])
  const sounds = [...printed.matchAll(/(\w+):([\d.]+)/g)]
    .map(([, name, end], index, all) => ({
      name: name!,
      start: Number(all[index - 1]?.[2] ?? 0),
      end: Number(end),
    }))
    .filter(({ name }) => name !== PAUSE)

  const soundsByWord = spellOut(texts)
  const places = align(
    soundsByWord.flat(),
    sounds.map(({ name }) => name),
  )
  let soundsBefore = 0
  // Where the words could not be told apart, the line is fitted as a whole.
  for (const [position, { index }] of said
    .slice(0, soundsByWord.length === said.length ? undefined : 1)
    .entries()) {
    starts[index] = sounds[places[soundsBefore] ?? 0]?.start
    soundsBefore += soundsByWord[position]?.length ?? 0
  }

  const samples = new Float32Array(Math.max(0, file.length - WAV_HEADER_BYTES) / 2)
  for (let index = 0; index < samples.length; index++) {
    samples[index] = file.readInt16LE(WAV_HEADER_BYTES + 2 * index) / 0x8000
  }
  return { samples, starts, end: sounds.at(-1)?.end ?? 0 }
}

/** The sounds of each word: the quickest voice says them with a pause after each. */
function spellOut(words: string[]): string[][] {
  const text = words.map((word) => `${word.replace(/[.,;:!?']+$/, '')},`).join('\n')
  return runFlite(['-voice', 'kal', '-ps', '-t', text, '-o', 'none'])
    .printed.split(PAUSE)
    .map((sounds) => sounds.match(/\w+/g) ?? [])
    .filter((sounds) => sounds.length > 0)
}

/** The place in `heard` of each sound of `expected`; in a sentence, "Dr." is not what it is alone. */
function align(expected: string[], heard: string[]): number[] {
  const width = heard.length + 1
  const common = new Uint16Array((expected.length + 1) * width)
  const commonFrom = (left: number, right: number) => common[left * width + right]!
  for (let left = expected.length - 1; left >= 0; left--) {
    for (let right = heard.length - 1; right >= 0; right--) {
      common[left * width + right] =
        expected[left] === heard[right]
          ? commonFrom(left + 1, right + 1) + 1
          : Math.max(commonFrom(left + 1, right), commonFrom(left, right + 1))
    }
  }
  const places: number[] = []
  let right = 0
  while (places.length < expected.length && right < heard.length) {
    const left = places.length
    if (
      expected[left] === heard[right] ||
      commonFrom(left + 1, right + 1) === commonFrom(left, right)
    ) {
      places.push(right++)
    } else if (commonFrom(left + 1, right) === commonFrom(left, right)) {
      places.push(right)
    } else {
      right++
    }
  }
  while (places.length < expected.length) {
    places.push(heard.length)
  }
  return places
}
