import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { IpadicFeatures, Tokenizer } from 'kuromoji'

const KANJI = /\p{sc=Han}/u
const WIDTH = '０'.charCodeAt(0) - '0'.charCodeAt(0)

let dictionary: Promise<Tokenizer<IpadicFeatures>> | undefined

/** A Japanese line as it sounds: its voice knows no kanji. Each word has the readings of what begins in it. */
export async function readKanji(line: string[]): Promise<string[]> {
  if (!line.some((it) => KANJI.test(it))) {
    return line
  }
  // A sentence has no blanks but between foreign words, and is only understood as a whole.
  const words = line.map((it, at) =>
    /\w$/.test(it) && /^\w/.test(line[at + 1] ?? '') ? `${it} ` : widenDigits(it),
  )
  dictionary ??= loadDictionary()
  const parts = (await dictionary).tokenize(words.join(''))
  const said = words.map(() => '')
  let [start, word, end] = [0, 0, words[0]!.length]
  for (const { surface_form: written, pronunciation } of parts) {
    while (start >= end) {
      word++
      end += words[word]!.length
    }
    // The voice itself says several as one number.
    said[word] += /^[０-９]$/.test(written) ? written.normalize('NFKC') : (pronunciation ?? written)
    start += written.length
  }
  return said.map((it) => it.trim())
}

/** The dictionary has "１２月", but not "12月". */
const widenDigits = (text: string): string =>
  text.replace(/\d/g, (digit) => String.fromCharCode(digit.charCodeAt(0) + WIDTH))

async function loadDictionary(): Promise<Tokenizer<IpadicFeatures>> {
  const { default: kuromoji } = await import('kuromoji')
  const dicPath = join(dirname(createRequire(import.meta.url).resolve('kuromoji')), '../dict')
  return new Promise((resolve, reject) =>
    kuromoji.builder({ dicPath }).build((error, tokenizer) => {
      // The type has no error that is missing.
      if (error) {
        reject(error)
      } else {
        resolve(tokenizer)
      }
    }),
  )
}
