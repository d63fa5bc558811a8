import { choiceClaim } from '../claims'

/** One value takes the place of another, be that what the person saw or what another device has chosen since. */
export function describeChoice(kind: string, id: string, before: unknown, after: unknown) {
  const [old, chosen] = [choiceClaim(kind, id, before), choiceClaim(kind, id, after)]
  return {
    adds: [chosen],
    removes: before === undefined || old === chosen ? [] : [old],
    mayRemove: [`${kind} ${id}`],
  }
}
