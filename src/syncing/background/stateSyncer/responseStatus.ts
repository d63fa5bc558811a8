/** The status with which the server refused a request; an error that crossed a portal keeps it. */
export const getResponseStatus = (error: unknown): number | undefined =>
  (error as { response?: { status?: number } } | null | undefined)?.response?.status
