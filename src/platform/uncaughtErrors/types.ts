/** Tells of what the app threw or rejected and nobody caught. The device then does as it would have. */
export type ListenForUncaughtErrors = (listener: (error: unknown) => void) => void
