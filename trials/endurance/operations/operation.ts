import { claimBulkRun, endBulkRun } from '#/documents/bulk/bulkRunner'
import type { Attempt } from '../protocol'
import type { Random } from '../random'

export interface Options {
  userInteraction: string
  correlationId: string
}

/** Something that people do, with what the library must hold afterwards, and what it need not any more. */
export interface Operation extends Partial<Omit<Attempt, 'id' | 'name'>> {
  act(options: Options): unknown
}

/** Nothing where the library offers no occasion for it. */
export type Prepare = (
  random: Random,
  name: string,
  earlierAttempts: Map<string, Attempt>,
) => Promise<Operation | undefined>

/** Some writes return before they are stored, and a change counts as made only then. */
export const STORING_MS = 50

/** The app turns a bulk action away while another goes on, and says so in a toast only. */
export const inBulk =
  (act: Operation['act']): Operation['act'] =>
  async (options) => {
    const run = claimBulkRun()
    if (!run) {
      throw new Error('Another bulk action is going on')
    }
    endBulkRun(run)
    await act(options)
  }
