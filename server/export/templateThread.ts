import { runInNewContext } from 'node:vm'
import { answerCalls } from '../threads/answerCalls'
import { textFilters } from '../whisperkind/textFilters'
import { type Filled, type Filling, fillTemplate } from './fillTemplate'

/** The clock runs here, so that a template ends even when the server has gone meanwhile. */
export const fillInTime = (filling: Filling & { patienceMs: number }): Filled =>
  runInNewContext(
    'fill()',
    { fill: () => fillTemplate(filling, textFilters) },
    { timeout: filling.patienceMs },
  )

answerCalls(fillInTime)
