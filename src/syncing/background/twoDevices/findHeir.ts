import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { liesWithin } from '#/foundations/documents/pdfBoxes'
import { getPdfPlace } from '#/foundations/documents/pdfPlaces'
import { parseSerializedPosition } from '#/foundations/documents/serializedLocations'

const getLetters = (text: string | undefined): string => text?.replace(/\s/g, '') ?? ''

export const getText = (highlight: Document | undefined): string | undefined =>
  (highlight as Highlight | undefined)?.content

/** Blanks don't count: they depend on where a selection was cut. */
export const holdsText = (longer: string | undefined, shorter: string | undefined): boolean =>
  getLetters(longer).includes(getLetters(shorter))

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
export function mayCover(longer: Document, shorter: Document): boolean {
  const [place, innerPlace] = [getPdfPlace(longer), getPdfPlace(shorter)]
  if (place || innerPlace) {
    return Boolean(place && innerPlace && liesWithin(innerPlace, place))
  }
  const [start, end] = getEdges(longer)
  const [innerStart, innerEnd] = getEdges(shorter)
  return !isClearlyBefore(innerStart, start) && !isClearlyBefore(end, innerEnd)
}

/** The highlight that this one was merged into. */
export function findHeir(
  highlight: Document,
  candidates: Record<string, Document>,
): Document | undefined {
  const letters = getLetters(getText(highlight))
  return letters
    ? Object.values(candidates).find(
        (other) =>
          !other.deleted_at &&
          other.id !== highlight.id &&
          other.category === Category.Highlight &&
          other.parent === highlight.parent &&
          holdsText(getText(other), letters) &&
          mayCover(other, highlight),
      )
    : undefined
}
