import { makeLogger } from '#/foundations/logger'

const printedMethods: readonly string[] = ['error', 'info', 'warn']

/** The database says too much at its lower levels to print them. */
export const databaseLogger = makeLogger('database', {
  shouldLog: (methodName) => printedMethods.includes(methodName),
})
