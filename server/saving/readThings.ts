/** Parts of what a page tells programs of itself, of which nothing is certain. */
export type Data = { [name: string]: Data } | null | undefined

export const readThings = (document: Document): Data[] =>
  [...document.querySelectorAll('script[type="application/ld+json"]')]
    .flatMap((it) => parseData(it.textContent))
    .flatMap((it) => it?.['@graph'] ?? it)

function parseData(text: string): Data | Data[] {
  try {
    return JSON.parse(text)
  } catch {
    // Left out, as by other programs.
    return null
  }
}
