/** Starts the app anew, as if it had been closed and opened. */
export type RestartApp = () => Promise<void>
