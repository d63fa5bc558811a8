/** In place; every order is as likely as any other. */
export function shuffle<T>(list: T[]): T[] {
  for (let count = list.length; count > 0; count--) {
    const picked = Math.floor(Math.random() * count)
    ;[list[picked], list[count - 1]] = [list[count - 1]!, list[picked]!]
  }
  return list
}
