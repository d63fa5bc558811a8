/** Left, bottom, right, top, in the points of the PDF's page: the same at every zoom and rotation. */
export type Box = [number, number, number, number]

/** Pages count from 1. */
export interface PdfPlace {
  page: number
  /** One for each line. */
  boxes: Box[]
}

export const getBounds = (boxes: Box[]): Box => [
  Math.min(...boxes.map((box) => box[0])),
  Math.min(...boxes.map((box) => box[1])),
  Math.max(...boxes.map((box) => box[2])),
  Math.max(...boxes.map((box) => box[3])),
]

/** By the middle of each line: screens differ in the edges of a word, and lines overlap. */
export const liesWithin = (inner: PdfPlace, outer: PdfPlace): boolean =>
  inner.page === outer.page &&
  inner.boxes.length > 0 &&
  inner.boxes.every(([left, bottom, right, top]) => {
    const [x, y] = [(left + right) / 2, (bottom + top) / 2]
    return outer.boxes.some((box) => box[0] <= x && x <= box[2] && box[1] <= y && y <= box[3])
  })
