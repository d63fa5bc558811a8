/** Deleted highlights and notes have no location, and go unlisted. */
export const TRASH_SELECTOR = {
  _deleted: true,
  'localOnly.indexFields.triage_status_exists': 1,
}

/**
 * No document has the token as its id. Emptying the trash changes no record that a count listens to,
 * so a new token asks for it again.
 */
export const makeTrashCountQuery = (token: string) => ({
  selector: { ...TRASH_SELECTOR, id: { $ne: token } },
})
