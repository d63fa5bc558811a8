/** Midnight UTC of the day. */
export function startOfDay(date: string): number | null {
  const time = Date.parse(date)
  return Number.isNaN(time) ? null : Math.floor(time / 86_400_000) * 86_400_000
}
