const LETTERS = /\p{L}/gu
const RIGHT_TO_LEFT_LETTERS =
  /[\p{sc=Arabic}\p{sc=Hebrew}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Adlam}]/gu
/** Enough to tell what a long list is written in. */
const SAMPLE_LENGTH = 2000

const count = (text: string, letters: RegExp): number => text.match(letters)?.length ?? 0

/**
 * Where most letters run from the right, so do the bullets, lines and columns around them. Styles can only turn
 * the words themselves.
 */
export function setDirections(container: HTMLElement): void {
  for (const element of container.querySelectorAll('ul, ol, dl, blockquote, table')) {
    const text = element.textContent.slice(0, SAMPLE_LENGTH)
    if (
      !element.closest('[dir]') &&
      count(text, RIGHT_TO_LEFT_LETTERS) > count(text, LETTERS) / 2
    ) {
      element.setAttribute('dir', 'rtl')
    }
  }
}
