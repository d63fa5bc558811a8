/** One sign or several, such as a flag. */
const SMILEY =
  /^(?=.*[\p{Extended_Pictographic}\p{RI}])[\p{Extended_Pictographic}\p{Emoji_Component}]+$/u

/** Sites show them as pictures, which would stand in a text as large as photos. */
export function keepSmileys(document: ParentNode): void {
  for (const picture of document.querySelectorAll('img[alt]')) {
    const sign = picture.getAttribute('alt')!
    if (SMILEY.test(sign)) {
      picture.replaceWith(sign)
    }
  }
}
