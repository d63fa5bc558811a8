/** Scripts that put no spaces between words. Long runs are slow to part, so they come in pieces. */
const UNSPACED =
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}ー\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]{1,200}/gu

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })

export function countWords(text: string): number {
  let count = 0
  const spaced = text.replace(UNSPACED, (run) => {
    count += [...segmenter.segment(run)].filter(({ isWordLike }) => isWordLike).length
    return ' '
  })
  return count + (spaced.match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*/gu)?.length ?? 0)
}
