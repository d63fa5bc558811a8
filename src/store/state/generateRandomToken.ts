/** A text that begins with "1."; for values that only have to differ from the one before. */
export function generateRandomToken(): string {
  return (Math.random() + 1).toString(36)
}
