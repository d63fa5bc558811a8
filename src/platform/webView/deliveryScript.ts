/** For web views that take nothing but scripts. */
export const getDeliveryScript = (message: object): string =>
  `void window.portalGateToForeground.handleIncomingMessage(${JSON.stringify(message)})`
