/** Deleted highlights and notes have no location, and go unlisted. */
export const TRASH_SELECTOR = {
  _deleted: true,
  'localOnly.indexFields.triage_status_exists': 1,
}

/**
 * No document has the token as its id. Deleted records go without a change that a query listens to,
 * so a new token asks for them again.
 */
export const makeTrashQuery = (token: string) => ({
  selector: { ...TRASH_SELECTOR, id: { $ne: token } },
})
