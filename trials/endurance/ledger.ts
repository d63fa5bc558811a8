import { documentClaim, getOwner, listClaims } from './claims'
import type { Attempt, Claim, Library } from './protocol'

interface Entry extends Attempt {
  isDone: boolean
  /** How many events the server had accepted when the operation began. */
  begunAt: number
  /** The places of its own among the accepted events. */
  arrivals: number[]
}

/**
 * What clients set out to do and what they said was done, to be held against the library at the end.
 * Of two changes that contradict each other, the one that reached the server last holds.
 */
export class Ledger {
  private readonly entries = new Map<string, Entry>()
  private readonly queuedEventIds = new Set<string>()
  private readonly acceptedEventIds = new Set<string>()

  /** What is there from the start has to stay, too. */
  begin(library: Library): void {
    const adds = [...listClaims(library)]
    this.attempt({ id: 'start', name: 'library at the', adds, removes: [], mayRemove: [] })
    this.done('start')
  }

  attempt(attempt: Attempt): void {
    const begunAt = this.acceptedEventIds.size
    this.entries.set(attempt.id, { ...attempt, isDone: false, begunAt, arrivals: [] })
  }

  done(id: string): void {
    this.entries.get(id)!.isDone = true
  }

  queued(eventId: string): void {
    this.queuedEventIds.add(eventId)
  }

  /** An event that comes again keeps the place of its first time. */
  accepted(eventId: string, operationId: string): void {
    if (!this.acceptedEventIds.has(eventId)) {
      this.acceptedEventIds.add(eventId)
      this.entries.get(operationId)?.arrivals.push(this.acceptedEventIds.size)
    }
  }

  /** In words. */
  findLosses(library: Library): string[] {
    const held = listClaims(library)
    const entries = [...this.entries.values()]
    const findLater = (entry: Entry): Entry[] => {
      const place = entry.arrivals[0] ?? entry.begunAt
      return entries.filter((other) => other !== entry && (other.arrivals.at(-1) ?? 0) > place)
    }

    const isMissing = (claim: Claim, entry: Entry, askers: Entry[] = []): boolean => {
      const owner = getOwner(claim)
      // What hangs on a document goes with it; whether that may be gone is a claim of its own.
      if (held.has(claim) || (owner && !held.has(documentClaim(owner)))) {
        return false
      }
      return !findLater(entry).some(
        (other) =>
          takesAway(other, claim) &&
          // Killed while it put something in the place of the old, it must not end with neither.
          (other.isDone ||
            askers.includes(other) ||
            !other.adds.some((added) => isMissing(added, other, [...askers, other]))),
      )
    }
    const isBack = (claim: Claim, entry: Entry): boolean => {
      const [kind, , childId = ''] = claim.split(' ')
      // A merge elsewhere may have copied a word. A child that is back is listed again; whether it
      // may be back is a claim of its own.
      const isHarmless = kind === 'word' || (kind === 'child' && held.has(documentClaim(childId)))
      return (
        held.has(claim) && !isHarmless && !findLater(entry).some(({ adds }) => adds.includes(claim))
      )
    }

    return [
      ...[...this.queuedEventIds]
        .filter((id) => !this.acceptedEventIds.has(id))
        .map((id) => `The server never accepted the event ${id}`),
      ...entries
        .filter(({ isDone }) => isDone)
        .flatMap((entry) =>
          [
            ...entry.adds.filter((it) => isMissing(it, entry)).map((it) => `${it} is missing`),
            ...entry.removes.filter((it) => isBack(it, entry)).map((it) => `${it} is still there`),
          ].map((loss) => `${entry.name} ${entry.id}: ${loss}`),
        ),
    ]
  }
}

const takesAway = ({ removes, mayRemove }: Attempt, claim: Claim): boolean =>
  removes.includes(claim) || mayRemove.some((start) => `${claim} `.startsWith(`${start} `))
