/**
 * Native code that takes every call and gives nothing of use back, except for the members handed in:
 * what a test doesn't look at needn't work.
 */
export function makeSilentModule(given: object = {}): object {
  const members = new Map<PropertyKey, unknown>(Object.entries(given))
  return new Proxy(function silent() {}, {
    get(target, name) {
      if (members.has(name)) return members.get(name)
      if (name === Symbol.toPrimitive || name === 'toString' || name === 'toJSON') return () => ''
      if (name === 'prototype') return target.prototype
      // Else it would pass for a promise, or for a module in need of unwrapping.
      if (typeof name === 'symbol' || name === 'then' || name.startsWith('__')) return undefined
      members.set(name, name.endsWith('Async') ? async () => null : makeSilentModule())
      return members.get(name)
    },
    set(_target, name, value) {
      members.set(name, value)
      return true
    },
    apply: () => makeSilentModule(),
  })
}
