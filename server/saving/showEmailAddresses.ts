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
}
