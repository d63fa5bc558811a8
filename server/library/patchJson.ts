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

/** Their members are whole things, each under its id: a part of one is nothing without the rest. */
const COLLECTIONS = ['filteredViews', 'rssFeeds', 'jobs']
/** Their members may be called anything, also "2024". */
const RECORDS = [...COLLECTIONS, 'tags']
const LIST_POSITION = /^(\d+|-)$/

/**
 * Changes `root` in place, or not at all. Lenient where the outcome is clear: a missing record is made
 * for its first member, a missing member is replaced by adding it, and removing one that isn't there
 * does nothing.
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
  for (const [depth, key] of keys.slice(0, -1).entries()) {
    const child = ownMember(parent, key)
    if (isContainer(child)) {
      parent = child
    } else if (op === 'remove') {
      return
    } else if (child === undefined || child === null) {
      setMember(parent, key, makeParents(keys, depth, value))
      return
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

/** The value inside the records that are missing from `depth` on. */
function makeParents(keys: string[], depth: number, value: unknown): unknown {
  if (COLLECTIONS.includes(keys[0]!) && depth < 2 && keys.length > 2) {
    throw new PatchMisfit('what it belongs to is gone')
  }
  let made = value
  for (let at = keys.length - 1; at > depth; at--) {
    if (LIST_POSITION.test(keys[at]!) && !RECORDS.includes(keys[at - 1]!)) {
      throw new PatchMisfit('there is no such list')
    }
    made = { [keys[at]!]: made }
  }
  return made
}

function patchList(list: unknown[], key: string, op: string, value: unknown): void {
  const index = key === '-' ? list.length : Number(key)
  const lastIndex = op === 'add' ? list.length : list.length - 1
  if (!Number.isInteger(index) || index < 0 || index > lastIndex) {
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
