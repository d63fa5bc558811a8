export interface PatchOperation {
  op: 'add' | 'remove' | 'replace' | 'test'
  path: string
  value?: unknown
}

/** "/tags/a~1b" names the member "a/b" of "tags". */
export function parsePointer(path: string): string[] {
  return path
    .split('/')
    .slice(1)
    .map((key) => key.replaceAll('~1', '/').replaceAll('~0', '~'))
}

export class PatchMisfit extends Error {}

/**
 * Changes `root` in place. Lenient where the outcome is clear: missing parents are made, a missing
 * member is replaced by adding it, and removing one that isn't there does nothing.
 */
export function patchJson(
  root: Record<string, unknown>,
  keys: string[],
  { op, value }: Pick<PatchOperation, 'op' | 'value'>,
): void {
  if (keys.length === 0 || keys.includes('__proto__')) {
    throw new PatchMisfit('the path names no member')
  }
  const last = keys[keys.length - 1]!
  let parent: object = root
  for (const key of keys.slice(0, -1)) {
    const child = ownMember(parent, key)
    if (isContainer(child)) {
      parent = child
    } else if (op === 'remove') {
      return
    } else if (child === undefined || child === null) {
      const made = {}
      setMember(parent, key, made)
      parent = made
    } else {
      throw new PatchMisfit('the path leads through a plain value')
    }
  }
  if (Array.isArray(parent)) {
    patchList(parent, last, op, value)
  } else if (op === 'remove') {
    delete (parent as Record<string, unknown>)[last]
  } else {
    setMember(parent, last, value)
  }
}

function patchList(list: unknown[], key: string, op: string, value: unknown): void {
  const index = key === '-' ? list.length : Number(key)
  if (!Number.isInteger(index) || index < 0) {
    throw new PatchMisfit('a list has no such place')
  }
  if (op === 'remove') {
    list.splice(index, 1)
  } else {
    list.splice(index, op === 'replace' ? 1 : 0, value)
  }
}

function isContainer(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

function ownMember(parent: object, key: string): unknown {
  return Object.hasOwn(parent, key) ? (parent as Record<string, unknown>)[key] : undefined
}

function setMember(parent: object, key: string, value: unknown): void {
  if (Array.isArray(parent)) {
    throw new PatchMisfit('a list has no such place')
  }
  ;(parent as Record<string, unknown>)[key] = value
}
