/** Starts the app anew, as if it had been closed and opened. */
export type RestartApp = () => Promise<void>

/** Whether code that is still to be loaded has gone with its build: only a restart brings it. */
export type IsBuildGone = () => Promise<boolean>
