import type { Document } from '../../server/library/documentTypes'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'

interface Thing {
  name: string
  /** What takes it along when it is deleted. */
  holder?: string
  /** A touch that names this may take it too. */
  mayGoWith?: string
}

/** Touches that may delete anything, by their names. */
const DELETION = /delete|undo|remove tag|edit tag|subscription\? > (remove|ok)/i
const OF_SEVERAL = /\ball\b|documents|items|tag|subscription/i
/** With a connection, it has come to the server by then. */
const STEPS_TO_SERVER = 30

function listThings(documents: Record<string, Document>): Map<string, Thing> {
  const things = new Map<string, Thing>()
  for (const document of Object.values(documents)) {
    const { id, category, parent, title, content, notes, children, tags = {} } = document
    const name = `${category} "${(title || content || id).slice(0, 60)}"`
    // A highlight that was made to hold a note goes when there is none after all.
    const isBare = category === 'highlight' && !children?.length && Object.keys(tags).length === 0
    // A note that is changed becomes a new one on the same highlight.
    const key = category === 'note' ? `${parent} note` : id
    things.set(key, { name, holder: parent, ...(isBare && { mayGoWith: 'Note' }) })
    if (notes) things.set(`${id} note`, { name: `note on ${name}`, holder: id })
    for (const { name: tag } of Object.values(tags)) {
      // A place in disguise: buttons take documents off it, and another configuration makes a location of it.
      if (tag === 'shortlist') continue
      things.set(`${id} tag ${tag}`, { name: `tag ${tag} on ${name}`, holder: id, mayGoWith: tag })
    }
  }
  return things
}

/** What the server has of the library, and what the finger may have taken from it. */
export class Shelf {
  private readonly client: TestClient
  private things = new Map<string, Thing>()
  private touches: { touched: string; stepsLeft: number }[] = []

  constructor(server: RunningServer) {
    this.client = new TestClient(server)
  }

  noteTouch(touched: string, isOnline: boolean): void {
    this.touches.push({ touched, stepsLeft: STEPS_TO_SERVER })
    if (isOnline) for (const touch of this.touches) touch.stepsLeft--
    this.touches = this.touches.filter(({ stepsLeft }) => stepsLeft > 0)
  }

  /** What has gone since the last look without a touch that asked for it. */
  async findLosses(): Promise<string[]> {
    const before = this.things
    this.things = listThings((await this.client.pull()).documents)
    const lost = [...before]
      .filter(([id, { holder }]) => !this.things.has(id) && (!holder || this.things.has(holder)))
      .filter(([_, thing]) => !this.wasAsked(thing))
    return lost.map(([_, { name }]) => `Lost without a deletion: ${name}`)
  }

  /** One deletion accounts for one loss. */
  private wasAsked({ mayGoWith }: Thing): boolean {
    const index = this.touches.findIndex(
      ({ touched }) => DELETION.test(touched) || (mayGoWith && touched.includes(mayGoWith)),
    )
    if (index < 0) return false
    if (!OF_SEVERAL.test(this.touches[index]!.touched)) this.touches.splice(index, 1)
    return true
  }
}
