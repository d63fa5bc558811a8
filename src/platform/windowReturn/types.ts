/**
 * Calls when somebody comes back from another window while this one stayed in view: the app's state doesn't change
 * then. Returns the function that ends it.
 */
export type OnWindowReturn = (listener: () => void) => () => void
