import type { Attempt, Claim, Library } from './protocol'

interface Entry extends Attempt {
  isDone: boolean
}

/** What clients set out to do and what they said was done, to be held against the library at the end. */
export class Ledger {
  private readonly entries = new Map<string, Entry>()
  readonly queuedEventIds = new Set<string>()

  attempt(attempt: Attempt): void {
    this.entries.set(attempt.id, { ...attempt, isDone: false })
  }

  done(id: string): void {
    this.entries.get(id)!.isDone = true
  }

  /** Refused means that nothing was to change. */
  refused(id: string): void {
    const entry = this.entries.get(id)
    if (entry) {
      entry.adds = []
    }
  }

  countDone(): number {
    return [...this.entries.values()].filter(({ isDone }) => isDone).length
  }

  private findRemovalsByUndo({ undoes = '' }: Entry): Claim[] {
    const added = this.entries.get(undoes)?.adds ?? []
    return added.flatMap((claim) => {
      const [kind, id = ''] = claim.split(' ')
      return kind === 'document' ? claimsOn(id) : []
    })
  }

  /** What was reported as done, was never taken back, and is not in the library. */
  findLosses(library: Library): string[] {
    const entries = [...this.entries.values()]
    const isHeld = (claim: Claim) => holds(library, claim)
    const undoneIds = new Set(entries.flatMap(({ undoes }) => undoes ?? []))
    const removals = entries.map((entry) => ({
      ...entry,
      removes: [...entry.removes, ...this.findRemovalsByUndo(entry)],
    }))
    const wasTakenBack = (claim: Claim, by: Entry): boolean =>
      by.removes.some((removed) =>
        removed.endsWith(' ') ? claim.startsWith(removed) : claim === removed,
      ) &&
      // What puts something in the place of the old must not end with neither.
      (by.isDone || by.adds.length === 0 || by.adds.every(isHeld))
    return entries.flatMap((entry) =>
      entry.isDone && !undoneIds.has(entry.id)
        ? entry.adds
            .filter((claim) => !isHeld(claim))
            .filter(
              (claim) =>
                !removals.some((other) => other.id !== entry.id && wasTakenBack(claim, other)),
            )
            .map((claim) => `${entry.name} ${entry.id}: ${claim}`)
        : [],
    )
  }
}

/** What hangs on a document goes with it. */
export const claimsOn = (documentId: string): Claim[] =>
  ['child', 'tag', 'text'].map((kind) => `${kind} ${documentId} `)

function holds({ documents, filteredViews }: Library, claim: Claim): boolean {
  const [kind, id = '', name = ''] = claim.split(' ')
  const document = documents[id]
  const children = (document?.children ?? []) as string[]
  switch (kind) {
    case 'document':
      return document !== undefined
    case 'child':
      return children.includes(name)
    case 'tag':
      return Object.hasOwn((document?.tags ?? {}) as object, name)
    case 'text':
      return children.some((childId) =>
        String(documents[childId]?.content).split(/\W+/).includes(name),
      )
    case 'view':
      return Object.values((filteredViews ?? {}) as Record<string, { name: string }>).some(
        (view) => view.name === id,
      )
    default:
      throw new Error(`Nobody knows what "${claim}" means`)
  }
}
