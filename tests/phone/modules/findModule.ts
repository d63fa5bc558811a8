import { makeSilentModule } from './silentModule'

interface Modules {
  /** Those that work. A member that they lack is missing for the app too. */
  madeUp: Record<string, object>
  /** Those that take every call and do nothing, by names with spaces between, and why that will do. */
  silent: Record<string, string>
  /** Those that libraries ask for and a phone doesn't have either. */
  absent: RegExp
  /** Where the lists stand. */
  file: string
}

/** Looks a native module up as the app does. One that stands in none of the lists is an error. */
export function findModule(
  { madeUp, silent, absent, file }: Modules,
  onError: (error: unknown) => void,
): (name: string) => object | undefined {
  const silentNames = Object.keys(silent).flatMap((names) => names.split(/\s+/))
  const modules = new Map([
    ...silentNames.map((name) => [name, makeSilentModule()] as const),
    ...Object.entries(madeUp),
  ])
  return (name) => {
    if (!modules.has(name) && !absent.test(name)) {
      onError(`The made-up phone doesn't know the native module "${name}": add it to ${file}.`)
      // So that the app goes on, and all that are missing show at once.
      modules.set(name, makeSilentModule())
    }
    return modules.get(name)
  }
}
