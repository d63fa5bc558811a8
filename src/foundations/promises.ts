/** Waits for every promise and never fails. */
export const promiseAllSettled = <T>(promises: Iterable<T>) => Promise.allSettled(promises)

/** Resolves at once: nothing in this app has to wait for a first tap, as audio does on a web page. */
export const onNextUserInteraction = (): Promise<void> => Promise.resolve()
