/** Where the server's sign-in pages end: a link to the app with the new session. */
const COMPLETION_LINK = /^tallvane:\/\/--\/doneauth(?=$|[?/#])/

export interface LoggedInEvent {
  sessionid: string | null
  /** "False" for an account that has not been through onboarding. */
  hasOnboarded: string | null
}

/** The address as a whole counts: any page can carry the link's text somewhere in its own. */
export function readCompletionLink(url: string): LoggedInEvent | null {
  if (!COMPLETION_LINK.test(url)) {
    return null
  }
  const query = new URLSearchParams(/\?([^#]*)/.exec(url)?.[1])
  return { sessionid: query.get('sessionid'), hasOnboarded: query.get('hasOnboarded') }
}
