import punycode from 'punycode/punycode.js'
import { getDomainFromUrl } from '#/foundations/text/urls'

/** As people write it, where `getDomainFromUrl` has "xn--caf-dma.example". */
export function getDomainToShow(url: string): string {
  const domain = getDomainFromUrl(url)
  try {
    return punycode.toUnicode(domain)
  } catch {
    // Some hosts only begin like one that stands for other letters.
    return domain
  }
}
