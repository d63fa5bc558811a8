// biome-ignore lint/suspicious/noExplicitAny: stands for a function of any shape
type AnyFunction = (...args: any[]) => any

export type LateBound<F extends AnyFunction> = F & {
  /** Called once at start-up by the module that provides the function. */
  register(implementation: F): void
}

/**
 * A function that lower rooms call and an upper room provides at start-up: imports only go down,
 * some calls have to go up.
 */
export function lateBound<F extends AnyFunction>(name: string): LateBound<F> {
  let implementation: F | undefined
  const call = ((...args: Parameters<F>): ReturnType<F> => {
    if (!implementation) {
      throw new Error(`${name} was called before it was registered`)
    }
    return implementation(...args)
  }) as LateBound<F>
  call.register = (provided) => {
    implementation = provided
  }
  return call
}
