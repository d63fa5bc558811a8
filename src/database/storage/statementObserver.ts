/*
 * Wraps the running of statements: failures are reported and passed on, and a development or test
 * build can also log how long a statement took and how SQLite looks things up. The choice is made
 * once, when the module loads.
 */
import type { SqlStatement, StatementObserver } from '#/database/storage/connection'
import { isDevOrTest, shouldPrintSqlQueryPlans } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import { captureException } from '#/platform/crashReporter'

const logger = makeLogger('sqliteStatements', { shouldLog: true })

/** The values of a statement are people's texts and tokens: only their kinds leave the device. */
const describe = ({ query, method, params = [] }: SqlStatement) => ({
  query,
  method,
  paramTypes: params.map((value) => (value === null ? 'null' : typeof value)),
})

export const reportFailures: StatementObserver = async (statement, run) => {
  try {
    // The `await` is needed here: a promise returned as it is would reject outside this `try`,
    // unreported.
    return await run(statement)
  } catch (error) {
    captureException(error, describe(statement))
    throw error
  }
}

const logQueryPlans: StatementObserver = async (statement, run) => {
  const start = performance.now()
  const rows = await run(statement)
  const duration = (performance.now() - start).toFixed(3)
  // Explaining does not carry the statement out again, and it comes after the clock has stopped.
  // The parameters go along for the placeholders.
  const plan = await run<{ detail?: string }>({
    ...statement,
    query: `EXPLAIN QUERY PLAN ${statement.query}`,
  })
  logger.debug(
    `--- SQLITE QUERY TOOK ${duration}ms
||| SQL: '${statement.query}'
||| PARAMS: ${JSON.stringify(statement.params)}
||| QUERY PLAN:
${plan.map(({ detail }) => detail).join('\n')}
---

`,
  )
  return rows
}

export const observeStatements: StatementObserver =
  shouldPrintSqlQueryPlans && isDevOrTest
    ? (statement, run) =>
        reportFailures(statement, (observed) => logQueryPlans(observed, run) as Promise<never>)
    : reportFailures
