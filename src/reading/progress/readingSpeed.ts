/** After this long without a movement little is left of it. */
const SMOOTHING_SECONDS = 60

/**
 * Estimates how fast a text goes by, in words a minute. Movements add up with their direction, so
 * looking back and returning counts as nothing.
 */
export function getWordsPerMinuteCalculator(initialWords: number): (words: number) => number {
  let lastWords = initialWords
  let lastTick = performance.now()
  let lastMovement = lastTick
  let wordsPerSecond = 0

  return (words) => {
    const now = performance.now()
    wordsPerSecond *= Math.exp(-(now - lastTick) / 1000 / SMOOTHING_SECONDS)
    lastTick = now
    if (words !== lastWords) {
      const seconds = (now - lastMovement) / 1000
      const weight = Math.exp(-seconds / SMOOTHING_SECONDS)
      const speed = seconds > 0 ? (words - lastWords) / seconds : 0
      wordsPerSecond = wordsPerSecond * weight + speed * (1 - weight)
      lastWords = words
      lastMovement = now
    }
    return Math.abs(wordsPerSecond) * 60
  }
}
