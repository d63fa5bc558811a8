import { parseUrl } from './parseUrl'

/**
 * The same text for addresses that are certain to lead to one feed: people type them without their scheme, and sites
 * and lists may name an older one.
 */
export function identifyFeed(address: string): string {
  const bare = address.trim().replace(/^(?:feed:(?!\d)(?:\/\/)?)?(?:https?:\/\/)?/i, '')
  return parseUrl(`https://${bare}`)?.href ?? bare
}
