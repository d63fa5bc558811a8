import { uniq } from 'lodash-es'
import { mostCommon } from '../../src/foundations/text/mostCommon'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'

export const CHORD =
  /^[A-H][#b♯♭]?(?:(?:maj|min|m|M|dim|aug|sus|add|[°ø+-])?\d{0,2}){0,3}(?:\/[A-H][#b♯♭]?)?$/
/** Fewer may be the names of anything. */
const MIN_CHORDS = 4
/** In letters. What tells of chords has whole paragraphs beside them. */
const LONGEST_LINE = 250

/**
 * Sheets of songs have the chords above their syllables, each with a box of its own. In text they stand in brackets
 * before them, as people who play from it write them, and a line stays one.
 */
export function writeChords(document: Document): void {
  const chords = [
    ...document.querySelectorAll(
      ':is([class*="chord" i], [class*="chord" i] *):not(pre *, :has(*))',
    ),
  ].filter((it) => CHORD.test(it.textContent!.trim()))
  if (chords.length < MIN_CHORDS) {
    return
  }
  const isShared = (box: Element | null) => chords.filter((it) => box?.contains(it)).length > 1
  const countLevels = (chord: Element) => {
    let levels = 1
    for (let box = chord.parentElement; box && !isShared(box); box = box.parentElement) {
      levels++
    }
    return levels
  }
  // A line may have one chord only, so most of them tell where the lines are.
  const levels = mostCommon(chords.map(countLevels))
  const getLine = (chord: Element) => {
    let line = chord
    for (let level = 0; level < levels; level++) {
      line = line.parentElement ?? line
    }
    return line
  }
  const lines = uniq(chords.map(getLine)).filter(isLine)
  for (const line of lines) {
    for (const chord of chords.filter((it) => line.contains(it))) {
      if (!/\[\s*$/.test(chord.previousSibling?.textContent ?? '')) {
        chord.textContent = `[${chord.textContent!.trim()}]`
      }
    }
    for (const box of [...line.querySelectorAll('div, p')].reverse()) {
      renameElement(box, 'span')
    }
  }
}

/** Or a verse of them. */
const isLine = (box: Element): boolean =>
  getLength(box) <= LONGEST_LINE ||
  (!box.querySelector('div, p') &&
    box.innerHTML
      .split(/<br\b[^>]*>/)
      .every((it) => it.replace(/<[^>]*>/g, '').length <= LONGEST_LINE))
