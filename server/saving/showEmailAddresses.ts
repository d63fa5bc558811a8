import { parseFragment } from '../content/contentDom'

const PROTECTED = '/cdn-cgi/l/email-protection'

/** Many sites hide the addresses on their pages from robots; a script writes them as the page opens. */
export function showEmailAddresses(document: ParentNode): void {
  for (const element of document.querySelectorAll(`[data-cfemail], a[href*="${PROTECTED}#"]`)) {
    const code =
      element.getAttribute('data-cfemail') ?? element.getAttribute('href')!.split('#')[1]!
    // The first byte is the key of the others.
    const [key = 0, ...bytes] = Buffer.from(code, 'hex')
    const address = Buffer.from(bytes.map((byte) => byte ^ key)).toString()
    if (!address.includes('@')) {
      continue
    }
    if (element.matches('[data-cfemail]')) {
      element.textContent = address
    }
    element.closest(`a[href*="${PROTECTED}"]`)?.setAttribute('href', `mailto:${address}`)
  }
  for (const notice of document.querySelectorAll('joomla-hidden-mail, [id^="cloak"]')) {
    const [address = '', words] = notice.matches('[id]')
      ? readScript(notice.nextElementSibling?.textContent ?? '')
      : readParts(notice)
    if (address.includes('@')) {
      const link = notice.ownerDocument.createElement('a')
      link.setAttribute('href', `mailto:${address}`)
      link.textContent = words || address
      notice.replaceWith(link)
    }
  }
}

/** Both give an address, and the words that lead to it. */
function readParts(notice: Element): string[] {
  const [first, last, words] = ['first', 'last', 'text'].map((name) =>
    Buffer.from(notice.getAttribute(name) ?? '', 'base64').toString(),
  )
  return [`${first}@${last}`, words!]
}

/** As in "var addy1 = '&#105;nf' + '&#111;&#64;'; addy1 = addy1 + 'a.example';". */
const readScript = (script: string): string[] =>
  ['addy(?!_)', 'addy_text'].map((name) => {
    const assignments = new RegExp(`\\b${name}\\w* = [^';]*('[^']*'( \\+ )?)+`, 'g')
    const values =
      script
        .match(assignments)
        ?.join('')
        .matchAll(/'([^']*)'/g) ?? []
    return parseFragment([...values].map(([, value]) => value).join('')).textContent!
  })
