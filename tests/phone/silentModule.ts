/** Takes every call and gives nothing of use back: for what the tests of the phone don't look at. */
export function makeSilentModule(): object {
  const members = new Map<string, unknown>()
  return new Proxy(function silent() {}, {
    get(target, name) {
      if (name === Symbol.toPrimitive || name === 'toString' || name === 'toJSON') return () => ''
      if (name === 'prototype') return target.prototype
      // Else it would pass for a promise, or for a module in need of unwrapping.
      if (typeof name === 'symbol' || name === 'then' || name.startsWith('__')) return undefined
      if (name.endsWith('Async')) return async () => null
      if (!members.has(name)) members.set(name, makeSilentModule())
      return members.get(name)
    },
    set(_target, name, value) {
      members.set(String(name), value)
      return true
    },
    apply: makeSilentModule,
    construct: makeSilentModule,
  })
}
