/** Whether a browser asks before it closes the app: something would be lost that nothing can take up again. */
export type AskBeforeClosing = (isNeeded: boolean) => void
