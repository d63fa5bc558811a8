/** Work in a thread that took too much time or memory. */
export class EndedWorkError extends Error {
  override message = 'It takes too much time or memory.'
}
