/** Only a browser has transitions that the app's own animation functions don't reach. */
export function useStillTransitions(): void {}
