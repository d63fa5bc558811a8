import { fieldToCode } from './fieldToCode'
import { textToPage } from './textToPage'

/** A form has its conditions in one. */
const FIELD =
  'textarea[readonly]:not(form *, [hidden], [aria-hidden="true"], [style*="display"], [style*="opacity"])'
/** What shows the page on another site, or its address alone. */
const FOR_SITES = /^\s*(<\/?[a-z]|\[(img|url)\b|https?:\S+\s*$|$)/i

/** Programs show a file in one that can be searched, below its coloured lines. */
const FILE = 'textarea[aria-readonly="true"][aria-multiline="true"]'

/** Such as a letter to one's landlord. Apps show no fields. */
export function showTextsToCopy(document: Document): void {
  for (const field of document.querySelectorAll(FILE)) {
    fieldToCode(field)
  }
  for (const field of document.querySelectorAll(FIELD)) {
    const text = fieldToCode(field)
    if (FOR_SITES.test(text.textContent!)) {
      text.remove()
    } else {
      const letter = document.createElement('blockquote')
      letter.innerHTML = textToPage(text.textContent!).replace(/^<title>.*?<\/title>/s, '')
      text.replaceWith(letter)
    }
  }
}
