import { collectionsWithoutSideEffects } from '#/database/writes/writeSideEffects'
import { delay as wait } from '#/foundations/delay'
import { ulid } from '#/foundations/ulid'

export const defaultBatchSize = 100

interface Batch<Item> {
  batchIndex: number
  batchItems: Item[]
  batchSize: number
  numberOfBatches: number
}

interface BatchedUpdate<Item, Args extends unknown[], Result> {
  /** The arguments of one call of `func`: first all items, last the write's options. */
  args: [items: readonly Item[], ...rest: Args]
  batchSize?: number
  collectionName: string
  /** Milliseconds between two batches. */
  delay?: number
  func: (...args: [items: Item[], ...rest: Args]) => Promise<Result>
  onBatchDone?: (batch: Batch<Item>) => void
  preBatchStart?: () => Promise<unknown>
}

/**
 * Runs a bulk write in parts, one after the other, so that others get their turn in between. All
 * parts count as one action for undo.
 */
export async function batchifyDatabaseUpdate<Item, Args extends unknown[], Result>({
  args,
  batchSize = defaultBatchSize,
  collectionName,
  delay,
  func,
  onBatchDone,
  preBatchStart,
}: BatchedUpdate<Item, Args, Result>): Promise<Result[]> {
  const [items, ...rest] = args
  const options = args.at(-1)
  if (!Array.isArray(items)) {
    throw new Error('args[0] must be an array')
  }
  if (args.length > 3) {
    throw new Error('args is expected to have at most 3 elements')
  }
  if (typeof options !== 'object' || options === null) {
    throw new Error('Expected last args element to be an object (options object)')
  }
  const needsCorrelationId =
    !collectionsWithoutSideEffects.includes(collectionName) && !('correlationId' in options)
  const sharedOptions = { ...options, ...(needsCorrelationId ? { correlationId: ulid() } : {}) }
  const sharedArgs = [...rest.slice(0, -1), sharedOptions] as Args

  const numberOfBatches = Math.ceil(items.length / batchSize)
  const results: Result[] = []
  for (let batchIndex = 0; batchIndex < numberOfBatches; batchIndex++) {
    if (batchIndex > 0 && delay !== undefined) {
      await wait(delay)
    }
    await preBatchStart?.()
    const batchItems = items.slice(batchIndex * batchSize, (batchIndex + 1) * batchSize) as Item[]
    results.push(await func(batchItems, ...sharedArgs))
    onBatchDone?.({ batchIndex, batchItems, batchSize, numberOfBatches })
  }
  return results
}
