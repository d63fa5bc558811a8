import { SECONDS_PER_FRAME } from './mp3Frames'

/** When the words of a line are spoken, in seconds from its beginning. */
export interface LineTimes {
  words: string[]
  starts: number[]
  /** Where the last word ends and the closing silence begins. */
  end: number
  frames: number
}

const SILENCE_BEFORE = 0.1
const SILENCE_AFTER = 0.3
const PAUSE = 0.15
/** A point within a sentence stands for the rest of a word, as in "Jan.", and "<" before a number for two. */
const SECONDS_LEFT_OUT = 0.25
const SECONDS_PER_WORD = 0.04
const SECONDS_PER_LETTER = 0.058

/** What takes longer to say than a letter of ours. */
const SLOW_SIGNS: [RegExp, number][] = [
  [/[¼¾⅐-⅞°§±≤≥≠÷]|[<>](?=[\d.])/gu, 0.6],
  [/(?:(?<=\d)(?:,0|:)|^0)00(?!\d)/gu, 0.2],
  // "Number", "minus", "about", "feet", "dot".
  [/#(?=\d)|(?<![\p{L}\d])[-~](?=\p{Sc}?\d)|[−≈]|(?<=\d)["'′″”]|(?<=\w)\.(?=[a-z]{2})/gu, 0.3],
  [/\p{N}|[%&\p{Sc}+=@×]|(?<!^)[/_]|[/_](?!$)/gu, 0.3],
  [/\p{Script=Han}/gu, 0.3],
  [/\p{Script=Hangul}|\p{Script=Ethiopic}/gu, 0.2],
  [/\p{Script=Hiragana}|\p{Script=Katakana}/gu, 0.15],
  [/(?=\p{L})[\p{Script=Arabic}\p{Script=Hebrew}]/gu, 0.093],
  [/\p{Lu}(?=\p{Lu}?\p{Lu}?\P{L}*$)(?<=^\P{L}*\p{Lu}{2,4})/gu, 0.2],
  // Letters as in "U.S.", and units as "kg".
  [/(?<!\p{L})\p{L}(?=\.)/gu, 0.2],
  [/(?<![\p{L}\p{N}'’])[b-df-hj-np-qstvxz]{2,3}(?!\p{L})/gu, 0.35],
]

function secondsOf(word: string): number {
  let seconds = SECONDS_PER_WORD
  let rest = word
  if (!/^[A-Z]?[a-z]*[aeiouy][a-z]+[.,]?$/.test(word)) {
    for (const [signs, each] of SLOW_SIGNS) {
      seconds += each * (rest.match(signs)?.length ?? 0)
      rest = rest.replace(signs, '')
    }
  }
  return seconds + SECONDS_PER_LETTER * (rest.match(/[\p{L}\p{M}]/gu)?.length ?? 0)
}

/**
 * A player needs the length of a text at once, long before it has been spoken. So the times follow
 * from the text alone, the same for all voices, and the sound is made to obey them.
 */
export function timeLine(line: string): LineTimes {
  const words = line.match(/\S+/g) ?? []
  let end = SILENCE_BEFORE
  const starts = words.map((word, index) => {
    const start = end + (/(?:[,;:—–،、，]|^-)["'”’»)]*$/.test(words[index - 1] ?? '') ? PAUSE : 0)
    const next = words[index + 1]
    const isShortened =
      next && (word.endsWith('.') || (/^[<>~]$/.test(word) && /^[\d.]/.test(next)))
    end = start + secondsOf(word) + (isShortened ? SECONDS_LEFT_OUT : 0)
    return start
  })
  return { words, starts, end, frames: Math.ceil((end + SILENCE_AFTER) / SECONDS_PER_FRAME) }
}
