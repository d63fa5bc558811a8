/** As in "va-accordion-item" or "sl-details". */
const WITH_HEADING = /-(accordion-item|additional-info|details|process-list-item|summary-box)$/
const TITLES = 'h1, h2, h3, h4, h5, h6, summary, [slot]'
/**
 * The order counts: of several attributes that have words, the first one here gives the heading.
 */
const HEADINGS = ['header', 'heading', 'headline-text', 'summary', 'details-title', 'trigger']

/** Some sites have elements of their own, whose script shows what only stands in their attributes. */
export function showWordsOfElements(document: Document): void {
  for (const part of document.querySelectorAll(HEADINGS.map((it) => `[${it}]`).join())) {
    const words = HEADINGS.map((it) => part.getAttribute(it)).find(Boolean)
    const titles = [...part.querySelectorAll(TITLES)].map((it) => it.textContent!.trim())
    // A part may already hold its heading, as an element or in a slot; the same words would then
    // stand there twice.
    if (words && WITH_HEADING.test(part.localName) && !titles.includes(words)) {
      const heading = document.createElement('h3')
      heading.textContent = words
      part.prepend(heading)
    }
  }
  // Just empty ones, as the replacement would drop whatever stood inside.
  for (const part of document.querySelectorAll('[href][text]:empty')) {
    const link = document.createElement('a')
    link.setAttribute('href', part.getAttribute('href')!)
    link.textContent = part.getAttribute('text')
    part.replaceWith(link)
  }
  for (const part of document.querySelectorAll('va-telephone[contact]:empty')) {
    // Exactly ten digits are grouped, so "8005550123" becomes "800-555-0123", while a short number
    // such as "911" stays as it is.
    const number = part.getAttribute('contact')!.replace(/^(\d{3})(\d{3})(\d{4})$/, '$1-$2-$3')
    part.replaceWith(part.hasAttribute('tty') ? `TTY: ${number}` : number)
  }
}
