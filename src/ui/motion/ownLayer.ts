/** A browser would paint a screen that slides anew for each step. A phone passes this over. */
export const OWN_LAYER = { willChange: 'transform, opacity' } as object
