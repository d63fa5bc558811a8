/** For web views that take nothing but scripts. */
export const getDeliveryScript = (message: object): string =>
  `void window.portalGateToForeground.handleIncomingMessage(${JSON.stringify(message)})`

/**
 * The script runs only in HTML of the app's own, which has no address: the app learns of a page in its place
 * when that is there already. No page can forge its `location`.
 */
export const forOwnPage = (script: string): string =>
  `if (location.protocol === 'about:' || location.protocol === 'data:') {\n${script}\n}`
