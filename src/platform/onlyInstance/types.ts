/**
 * Resolves once this is the only running instance of the app: two would write into the same
 * database. `onWait` is called when another one keeps us waiting.
 */
export type BecomeOnlyInstance = (onWait: () => void) => Promise<void>
