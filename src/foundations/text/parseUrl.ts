/**
 * Nothing for what is no address. `URL.canParse` of Node 20 refuses hosts and bases with accents once the code around
 * it has run often.
 */
export function parseUrl(address: string, base?: string | URL): URL | undefined {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}
