import { parseHTML } from 'linkedom'
import { getLetters } from './findHeadline'
import { HEADINGS } from './partsOfSite'
import { readThings } from './readThings'

const HEAD = `${HEADINGS}, a, b, button, dt, span, strong`
/** To know an answer by, as the data may have it in other words further on. */
const ENOUGH_LETTERS = 30

/** Some pages make the answer to a question only when it is touched, but tell search engines all of them. */
export function addAnswers(document: Document): void {
  const questions = readThings(document)
    .filter((it) => String(it?.['@type']) === 'FAQPage')
    .flatMap((it) => it?.mainEntity ?? [])
  if (questions.length === 0) {
    return
  }
  const page = document.body.cloneNode(true) as Element
  for (const unseen of page.querySelectorAll('script, style')) {
    unseen.remove()
  }
  const words = getLetters(page.textContent)
  // The innermost of each.
  const heads = new Map(
    [...document.body.querySelectorAll('*')].map((it) => [getLetters(it.textContent), it]),
  )
  const names = questions.map((it) => getLetters(String(it?.name ?? '')))
  /** One that has an answer in other words, too, stands alone. */
  const isAmongOthers = (name: string) => {
    const place = words.lastIndexOf(name)
    const after = words.slice(place + name.length)
    return names.some((it) => it && (after.startsWith(it) || words.endsWith(it, place)))
  }
  for (const [index, question] of questions.entries()) {
    const name = names[index]!
    const text = parseAnswer(String(question?.acceptedAnswer?.text ?? ''))
    const start = getLetters(text.textContent).slice(0, ENOUGH_LETTERS)
    let head = heads.get(name)
    if (head && isAmongOthers(name) && !words.includes(start)) {
      while (head.parentElement!.matches(HEAD)) {
        head = head.parentElement!
      }
      head.after(text)
    }
  }
}

/** Some write their elements as "&lt;p>". */
function parseAnswer(html: string): Element {
  const answer = parseHTML(`<div>${html}</div>`).document.firstElementChild!
  const words = answer.textContent!
  return !html.includes('<') && words.includes('<') ? parseAnswer(words) : answer
}
