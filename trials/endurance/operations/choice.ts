import { choiceClaim } from '../claims'

/** One value takes the place of another, be that what the person saw or what another device has chosen since. */
export function describeChoice(kind: string, id: string, before: unknown, after: unknown) {
  const [old, chosen] = [before, after].map((value) => choiceClaim(kind, id, value))
  return {
    adds: [chosen!],
    removes: old === chosen ? [] : [old!],
    mayRemove: [`${kind} ${id}`],
  }
}
