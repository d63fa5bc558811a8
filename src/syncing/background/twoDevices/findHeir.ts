import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { parseSerializedPosition } from '#/foundations/documents/serializedLocations'

const getLetters = (highlight: Document) =>
  (highlight as Highlight).content?.replace(/\s/g, '') ?? ''

/** The ways down to the elements in which it starts and ends; empty when it has no location. */
function getEdges(highlight: Document): [number[], number[]] {
  const [start = '', end = ''] = (highlight as Highlight).location?.split(',') ?? []
  const getPath = (position: string) =>
    parseSerializedPosition(position).nodeIndices.slice(1).reverse()
  return [getPath(start), getPath(end)]
}

/** Inside a paragraph, the count may be off by one with the highlights that stood in it. */
function isClearlyBefore(a: number[], b: number[]): boolean {
  const level = a.slice(0, b.length).findIndex((index, at) => index !== b[at])
  return level >= 0 && b[level]! - a[level]! > Math.min(level, 1)
}

/** The same words may be highlighted elsewhere in the document too. */
function mayCover(longer: Document, shorter: Document): boolean {
  const [start, end] = getEdges(longer)
  const [innerStart, innerEnd] = getEdges(shorter)
  return !isClearlyBefore(innerStart, start) && !isClearlyBefore(end, innerEnd)
}

/** The highlight that a deleted one was merged into. `changed`: what has changed on the server. */
export function findHeir(
  gone: Document | undefined,
  changed: Record<string, Document>,
): Document | undefined {
  const letters = gone?.deleted_at && gone.category === Category.Highlight && getLetters(gone)
  return letters
    ? Object.values(changed).find(
        (other) =>
          !other.deleted_at &&
          other.category === Category.Highlight &&
          other.parent === gone.parent &&
          getLetters(other).includes(letters) &&
          mayCover(other, gone),
      )
    : undefined
}
