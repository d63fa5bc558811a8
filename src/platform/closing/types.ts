/** Whether a browser asks before it closes the app: something would be lost that nothing can take up again. */
export type AskBeforeClosing = (isNeeded: boolean) => void

/** Whether the app is on its way out: a browser then breaks off all requests, which says nothing of the server. */
export type IsClosing = () => boolean
