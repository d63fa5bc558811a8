import { deburr } from 'lodash-es'
import type { Speaker } from '../voices'
import { runFlite } from './runFlite'
import type { Speech } from './stretch'

const VOICES = { female: 'slt', male: 'rms' }
const PAUSE = 'pau'
const WAV_HEADER_BYTES = 44

/** English. Flite tells when each sound ends, but not to which word it belongs. */
export function speakWithFlite(words: string[], gender: Speaker['gender']): Speech {
  const said = words
    .map((_, index) => ({ text: toAscii(sayMoney(words, index)), index }))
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
    texts.join(' '),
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

/** What Flite would leave out, in words that it knows. Behind a longer word, a raised number is that of a note. */
const SAID: [RegExp, string][] = [
  // One and a half, not eleven halves.
  [/(?<=\d)(?=[¼-¾⅐-⅞]|[⁰¹²³⁴-⁹]+[/⁄])/g, ' '],
  [/(?<=[\d)]|\b[a-z]{1,2})²(?![⁰¹²³⁴-⁹/⁄])/gi, ' squared'],
  [/(?<=[\d)]|\b[a-z]{1,2})³(?![⁰¹²³⁴-⁹/⁄])/gi, ' cubed'],
  [/(?<=[\d)]|\b[a-z]{1,2})(?=⁻?[⁰¹²³⁴-⁹]+(?![⁰¹²³⁴-⁹/⁄]))/gi, ' to the '],
  [/(?<=\d\.\d+)(?=[a-z])/gi, ' '],
  [/(?<=\d\.\d+)\/(?=\d)/g, ' out of '],
  [/€/g, ' euros'],
  [/°/g, ' degrees '],
  [/×/g, ' times '],
  // It would say these in one with the name.
  [/\bMr\b\.?/g, 'mister'],
  [/\bMrs\b\.?/g, 'missus'],
]

const CURRENCIES: Record<string, string> = { '£': 'pounds', '€': 'euros' }
const SCALES: Record<string, string> = {
  k: 'thousand',
  m: 'million',
  bn: 'billion',
  tn: 'trillion',
}
const SCALE = /^(thousand|million|billion|trillion)/i

/** "£3 million" and "£3m" are three million pounds; Flite itself knows only dollars. */
function sayMoney(words: string[], index: number): string {
  const [, signBefore] = /([£€])[\d.,]*\d$/.exec(words[index - 1] ?? '') ?? []
  const word = words[index]!
  return signBefore && SCALE.test(word)
    ? word.replace(SCALE, `$& ${CURRENCIES[signBefore]}`)
    : word
        .replace(/(?<=[$£€][\d.,]*\d)(k|m|bn|tn)(?![a-z])/i, (it) => ` ${SCALES[it.toLowerCase()]}`)
        .replace(/([£€])([\d.,]*\d(?: [a-z]+)?)/, (_, sign, sum) =>
          SCALE.test(words[index + 1] ?? '') ? sum : `${sum} ${CURRENCIES[sign]}`,
        )
        .replace(/^(\W*1 (?:pound|euro))s/, '$1')
}

/** Empty for a word of which Flite can say nothing. */
function toAscii(word: string): string {
  const said = SAID.reduce((text, [signs, words]) => text.replace(signs, words), word)
  const text = deburr(said.normalize('NFKD'))
    .replace(/[‘’]/g, "'")
    .replace(/[—–]$/, ',')
    .replace(/[–‐‑−]/g, '-')
    .replace(/⁄/g, '/')
    .replace(/^&$/, 'and')
    .replace(/[^\w .,;:!?'$%&/+=@-]|_/g, '')
    .trim()
  return /\w/.test(text) ? text : ''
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
