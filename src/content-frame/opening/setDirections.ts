import { UNCHUNKED_DOCUMENT_CHUNK_ID } from '#/foundations/documents/documentTypes'

const LETTERS = /\p{L}/gu
const RIGHT_TO_LEFT_LETTERS =
  /[\p{sc=Arabic}\p{sc=Hebrew}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Adlam}]/gu
/** Enough to tell what a long text is written in, whatever it quotes. */
const SAMPLE_LENGTH = 10_000

/** Its pages follow each other to the left. */
export const RIGHT_TO_LEFT_ATTRIBUTE = 'data-qv-rtl'

const count = (text: string, letters: RegExp): number => text.match(letters)?.length ?? 0

function isFromTheRight(element: Element): boolean {
  const text = element.textContent.slice(0, SAMPLE_LENGTH)
  return count(text, RIGHT_TO_LEFT_LETTERS) > count(text, LETTERS) / 2
}

/**
 * Where most letters run from the right, so do the bullets, lines and columns around them. Styles can only turn
 * the words themselves. All chapters of a book are turned the same way, which the book says.
 */
export function setDirections(container: HTMLElement): void {
  const isArticle = container.dataset['chunkId'] === UNCHUNKED_DOCUMENT_CHUNK_ID
  container.toggleAttribute(RIGHT_TO_LEFT_ATTRIBUTE, isArticle && isFromTheRight(container))
  for (const element of container.querySelectorAll('ul, ol, dl, blockquote, table')) {
    if (!element.closest('[dir]') && isFromTheRight(element)) {
      element.setAttribute('dir', 'rtl')
    }
  }
}
