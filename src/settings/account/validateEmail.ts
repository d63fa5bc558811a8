/**
 * Checks email addresses and finds the first mistake in a new one, in a fixed order: empty, not
 * repeated alike, then malformed.
 */
const ATOM = /[^<>()[\]\\.,;:\s@"]+/.source
const LOCAL_PART = `${ATOM}(\\.${ATOM})*|".+"`
const DOMAIN = /\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}/.source
const ADDRESS = new RegExp(`^(${LOCAL_PART})@(${DOMAIN})$`)

/**
 * DOMAIN lists only lowercase letters, so the text is lowercased first.
 */
export const validateEmail = (text: string): boolean => ADDRESS.test(text.toLowerCase())

export function findMistakeInNewEmail(email: string, repeated: string): string | undefined {
  if (!email) {
    return 'Enter your new email'
  }
  if (email !== repeated) {
    return 'Email addresses must match'
  }
  return validateEmail(email) ? undefined : 'Enter correct email address'
}
