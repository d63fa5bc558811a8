import { accountNote, useAccountOfNotes } from '#/store/accountNote'
import { makeStore } from '#/store/state/makeStore'

/** A link that the server doesn't have yet. */
export interface UnsavedLink {
  url: string
  source: string
  askedAt: number
  /** The person has been told, and finds it where links are added. */
  hasFailed?: boolean
  /** By the server: another try is up to the person. */
  wasRefused?: boolean
}

/** By address, oldest first. */
type UnsavedLinks = Record<string, UnsavedLink>

const getNote = () => accountNote<UnsavedLinks>('unsavedLinks')

/** The note itself tells no screen of a change. */
const changes = makeStore({ count: 0 })

function write(links: UnsavedLinks | null): void {
  getNote().write(links)
  changes.setState({ count: changes.getState().count + 1 })
}

export const listUnsavedLinks = (): UnsavedLink[] => Object.values(getNote().read() ?? {})

export function useUnsavedLinks(): UnsavedLink[] {
  useAccountOfNotes()
  changes(({ count }) => count)
  return listUnsavedLinks()
}

/** Before it is saved: the app or the session may end meanwhile, and the next start then goes on with it. */
export function noteLink(link: UnsavedLink): void {
  forgetLink(link.url)
  write({ ...getNote().read(), [link.url]: link })
}

export function forgetLink(url: string): void {
  const { [url]: forgotten, ...others } = getNote().read() ?? {}
  if (forgotten) {
    write(others)
  }
}

/** What has been forgotten meanwhile, as when the person signed out, stays so. */
export function markLinkAsFailed(
  url: string,
  { wasRefused }: Required<Pick<UnsavedLink, 'wasRefused'>>,
): void {
  const links = getNote().read()
  const link = links?.[url]
  if (link) {
    write({ ...links, [url]: { ...link, hasFailed: true, wasRefused } })
  }
}

export const forgetAllLinks = (): void => write(null)
