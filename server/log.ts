/** Lines for the person at the terminal. Never hand in passwords, session ids or people's texts. */
export const log = {
  info(message: string): void {
    console.log(message)
  },
  warn(message: string, details?: Record<string, unknown>): void {
    console.warn(`warning: ${message}`, ...(details ? [details] : []))
  },
  error(message: string, error: unknown): void {
    console.error(`error: ${message}`, error)
  },
}
