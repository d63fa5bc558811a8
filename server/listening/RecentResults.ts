/** Makes a thing once, and forgets those that were wanted longest ago when all grow too large. */
export class RecentResults<Result> {
  private readonly entries = new Map<string, { result: Promise<Result>; size: number }>()
  private size = 0

  constructor(
    private readonly sizeLimit: number,
    private readonly sizeOf: (result: Result) => number,
  ) {}

  get(key: string, make: () => Promise<Result>): Promise<Result> {
    const entry = this.entries.get(key) ?? this.add(key, make())
    this.entries.delete(key)
    this.entries.set(key, entry)
    return entry.result
  }

  private add(key: string, result: Promise<Result>) {
    const entry = { result, size: 0 }
    result.then(
      (value) => {
        if (this.entries.get(key) === entry) {
          entry.size = this.sizeOf(value)
          this.size += entry.size
          this.shrink()
        }
      },
      // The caller hears of the failure; the next one tries again.
      () => this.entries.get(key) === entry && this.entries.delete(key),
    )
    return entry
  }

  private shrink(): void {
    for (const [key, { size }] of this.entries) {
      if (this.size <= this.sizeLimit || this.entries.size === 1) {
        return
      }
      this.entries.delete(key)
      this.size -= size
    }
  }
}
