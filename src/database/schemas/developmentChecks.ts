/** The platform's own checks load a page from the network in a browser; they run in Node tests only. */
export function addDevelopmentChecks(): void {}
