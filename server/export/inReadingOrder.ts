import type { Document } from '../library/documentTypes'

/** An offset in a chunked book counts only the chapters that the app had loaded. */
export function inReadingOrder(highlights: Document[], document: Document): Document[] {
  const getPlace = document.source_specific_data?.epub?.is_chunked
    ? getStart
    : ({ offset = 0 }: Document) => [offset]
  return [...highlights].sort((a, b) => compare(getPlace(a), getPlace(b)))
}

/** "3/0/12:40,..." starts at offset 40 in child 3 of child 0 of top-level node 12. */
export function getStart({ location = '' }: Pick<Document, 'location'>): number[] {
  const [path = '', offset = ''] = location.split(',')[0]!.split(':')
  return [...path.split('/').reverse(), offset].map((part) => Number.parseInt(part, 10) || 0)
}

function compare(a: number[], b: number[]): number {
  const index = a.findIndex((value, at) => value !== b[at])
  return index < 0 ? a.length - b.length : a[index]! - (b[index] ?? -1)
}
