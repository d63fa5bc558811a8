import { syncedValues, type Travel } from '#/syncing/values/syncedValues'

interface Node {
  travel?: Travel
  members: Map<string, Node>
}

const root: Node = { members: new Map() }
for (const [path, travel] of Object.entries<Travel>(syncedValues)) {
  let node = root
  for (const key of path.slice(1).split('/')) {
    const member = node.members.get(key) ?? { members: new Map() }
    node.members.set(key, member)
    node = member
  }
  node.travel = travel
}

/** The row of the table that holds for a path, and the path of the value that it speaks of. */
export function findTravel(path: string): { travel?: Travel; valuePath: string } {
  const keys = path.slice(1).split('/')
  let found: { travel?: Travel; valuePath: string } = { valuePath: path }
  let node: Node | undefined = root
  for (const [index, key] of keys.entries()) {
    node = node.members.get(key) ?? node.members.get('*')
    if (!node) {
      break
    }
    if (node.travel) {
      found = { travel: node.travel, valuePath: `/${keys.slice(0, index + 1).join('/')}` }
    }
  }
  return found
}
