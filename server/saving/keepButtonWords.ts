import { HEADINGS } from './partsOfSite'

const CONTROL =
  /^(close|copy|download|edit|follow|hide|like|listen|menu|pause|play|print|save|share|show|subscribe|abspielen|kopieren|teilen|copier|partager|copiar|compartir)( [^\s?]+){0,3}$/i

/**
 * Readability drops every button, also the questions that open an answer, the words that a page explains at a
 * tap and the headings that sort a table.
 */
export function keepButtonWords(document: Document): void {
  for (const button of document.querySelectorAll('button')) {
    const holder = button.closest(`${HEADINGS}, p, li, dt, th, summary`)
    if (holder ? isPartOfWords(button, holder) : isQuestion(button)) {
      document.getElementById(button.getAttribute('aria-controls') ?? '')?.removeAttribute('hidden')
      for (const sign of button.querySelectorAll('svg, img')) {
        sign.remove()
      }
      const words = document.createElement(holder ? 'span' : 'h3')
      words.append(...button.childNodes)
      button.replaceWith(words)
    }
  }
}

/** Controls stand alone in a paragraph or at the end of the words. */
function isPartOfWords(button: Element, holder: Element): boolean {
  const words = button.textContent!.trim()
  const all = holder.textContent!.trim()
  if (words === all) {
    return holder.localName === 'th' || (!holder.matches('p, li') && !CONTROL.test(words))
  }
  return !all.endsWith(words) && !CONTROL.test(words)
}

const isQuestion = (button: Element): boolean =>
  button.hasAttribute('aria-expanded') &&
  button.textContent!.trim().endsWith('?') &&
  !!button.nextElementSibling?.querySelector('p')
