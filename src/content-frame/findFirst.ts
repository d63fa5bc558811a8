/** The first index that passes a test which all later ones pass too; the length when none does. */
export function findFirst(length: number, test: (index: number) => boolean): number {
  let start = 0
  let end = length
  while (start < end) {
    const middle = Math.floor((start + end) / 2)
    if (test(middle)) {
      end = middle
    } else {
      start = middle + 1
    }
  }
  return start
}
