/*
 * Plays pairs of tag changes on two devices that haven't synced in between, then compares the tags
 * on the server and on both devices with a small model. The same `acts` feed both sides: `perform`
 * carries them out on a client, `imagineTags` and `listNames` work out what should be left. A
 * prefix keeps the documents and tags of each pair apart, so one case tries its act against the
 * whole table at once. The phone has to sync first, as the model lets its renaming hold.
 */
import { difference, keyBy, omit, uniq, uniqBy } from 'lodash-es'
import { expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { TestClient } from '#/syncing/testClient.node'
import {
  add,
  edit,
  makeDocument,
  readServerLibrary,
  server,
  setUpDevices,
  signIn,
  syncInTurn,
} from '#/syncing/testDevices.node'

setUpDevices({ documents: 5 })

/** Documents by the letters of their tags. */
const shelf = ['ab', 'a', 'b', '']

interface Act {
  /** What the same device has done before. */
  after?: Act
  rename?: [before: string, after: string]
  /**
   * Each letter is a tag of its own. Documents in `from` whose name lacks the letter are passed
   * over, so the whole shelf may be given.
   */
  takeOff?: [letters: string, from: string[]]
  putOn?: [letter: string, onto: string]
  isUndone?: boolean
}

const acts: Record<string, Act> = {
  'merges a into b': { rename: ['a', 'b'] },
  'merges b into a': { rename: ['b', 'a'] },
  'renames a': { rename: ['a', 'c'] },
  'takes a off one': { takeOff: ['a', ['ab']] },
  'takes b off one': { takeOff: ['b', ['ab']] },
  'takes both off one': { takeOff: ['ba', ['ab']] },
  'takes a off all': { takeOff: ['a', shelf] },
  'puts a on another': { putOn: ['a', ''] },
  'takes b off one, then renames a': { after: { takeOff: ['b', ['ab']] }, rename: ['a', 'c'] },
  'takes b off one, then merges a into b': {
    after: { takeOff: ['b', ['ab']] },
    rename: ['a', 'b'],
  },
  'takes b off one, then merges b into a': {
    after: { takeOff: ['b', ['ab']] },
    rename: ['b', 'a'],
  },
  'merges a into b, and undoes it': { rename: ['a', 'b'], isUndone: true },
  'takes b off one, and undoes it': { takeOff: ['b', ['ab']], isUndone: true },
}

/**
 * Counts on from one case to the next, so that their ids never meet: 13 acts take `0-` to `12-`,
 * and the next case starts at `13-`.
 */
let sceneCount = 0

const listActs = (act: Act): Act[] => [...(act.after ? listActs(act.after) : []), act]

/** `scene` sets the documents and tags of one pair of acts apart. */
async function perform(client: TestClient, scene: string, act: Act) {
  if (act.after) {
    await perform(client, scene, act.after)
  }
  const { rename, takeOff: [letters, from] = ['', []], putOn: [letter, onto] = [] } = act
  // Reads the tags afresh for each edit, which writes them as a whole. Taking `ba` off `ab` needs
  // that: with the tags as they were at first, the second edit would put b back.
  const changeTags = async (name: string, change: (tags: Document['tags']) => Document['tags']) => {
    vi.setSystemTime(Date.now() + 1000)
    const { id, tags } = (await client.documents.findOne<Document>(scene + name))!
    await edit(client, id, { tags: change(tags)! })
  }
  if (rename) {
    const [prevTagName, newTagName] = rename.map((it) => scene + it) as [string, string]
    await client.renameTag({ prevTagName, newTagName, options: { userInteraction: 'tap' } })
  }
  for (const takenOff of letters) {
    for (const name of from.filter((it) => it.includes(takenOff))) {
      await changeTags(name, (tags) => omit(tags, scene + takenOff))
    }
  }
  if (letter) {
    await changeTags(onto!, (tags) => ({ ...tags, ...makeTags(scene, letter) }))
  }
  // Undoes the last event alone, so an undone act may make only one, while the model drops the act
  // entirely.
  if (act.isUndone) {
    await client.undo.undoDocumentAction(client.lastEvent()!, 'tap')
  }
}

const makeTags = (scene: string, letters: string) =>
  keyBy(
    [...letters].map((it) => ({ name: scene + it, created: Date.now() })),
    'name',
  )

/**
 * Whatever two devices do to tags without knowing of each other: no document loses a tag that nobody has taken off it,
 * none has one that somebody has, tags that became one are one, and what was undone leaves no trace.
 */
function imagineTags(name: string, [first, second]: [Act, Act]): string[] {
  const done = [first, second].flatMap(listActs).filter((it) => !it.isUndone)
  // Goes by the letters a document started with. Where b is taken off `ab` and a is then merged
  // into b, a is left here, and `listNames` makes `ab` of it.
  const takenOff = done.flatMap(({ takeOff: [letters, from] = ['', []] }) =>
    [...letters].filter((it) => from.includes(name) && name.includes(it)),
  )
  const putOn = done.flatMap((it) => (it.putOn?.[1] === name ? it.putOn[0] : []))
  return difference([...name, ...putOn], takenOff)
}

/** All names of what a tag has become one with. Of two new names for one tag, the first holds. */
function listNames(tag: string, pair: [Act, Act]): string {
  const done = pair
    .flatMap(listActs)
    .flatMap(({ rename, isUndone }) => (rename && !isUndone ? [rename] : []))
  const renamings = uniqBy(done, ([before]) => before)
  const names = [tag]
  // Twice, as a link may come before the one that leads to it. With a to c and then b to a, the
  // tag b finds only a in the first pass, and c in the second.
  for (const renaming of [...renamings, ...renamings]) {
    if (renaming.some((it) => names.includes(it))) {
      names.push(...renaming)
    }
  }
  return uniq(names).sort().join('')
}

/** Where these sync first, a tag that the other device takes off may stay: in doubt, none is lost. */
const isSequence = (name: string) => acts[name]!.after !== undefined

// A sequence is still tried as what the tablet does.
test.each(Object.keys(acts).filter((it) => !isSequence(it)))(
  'one device %s, and another changes tags unaware of it',
  async (name) => {
    server.controls.setPageSize(1000)
    const [phone, tablet] = [await signIn(), await signIn()]
    const scenes = Object.entries(acts).map(([other, act]) => ({
      other,
      pair: [acts[name]!, act] as [Act, Act],
      scene: `${sceneCount++}-`,
    }))
    const documents = scenes.flatMap(({ scene }) =>
      shelf.map((it) => ({ ...makeDocument(scene + it), tags: makeTags(scene, it) })),
    )
    const sync = async (client: TestClient) => {
      await client.syncer.pusher.pushUntilFailure()
      await client.sync(3)
    }
    await phone.documents.bulkInsert(documents, { eventName: 'added', userInteraction: 'tap' })
    await sync(phone)
    await sync(tablet)
    // Nothing is synced within this loop, else the second device would know what the first has
    // done.
    for (const { scene, pair } of scenes) {
      await perform(phone, scene, pair[0])
      await perform(tablet, scene, pair[1])
    }
    // The second round brings the phone what the tablet sent after the phone's first turn.
    for (const client of [phone, tablet, phone, tablet]) {
      await sync(client)
    }

    const libraries = [
      (await readServerLibrary()).documents,
      keyBy(await phone.documents.findAll<Document>(), 'id'),
      keyBy(await tablet.documents.findAll<Document>(), 'id'),
    ]
    const describe = (listTags: (id: string, name: string) => string[]) =>
      scenes.flatMap(({ other, scene, pair }) =>
        shelf.map((it) => {
          const tags = listTags(scene + it, it).map((tag) =>
            listNames(tag.replace(scene, ''), pair),
          )
          return `${other}, "${it}": ${tags.sort()}`
        }),
      )
    const expected = describe((id, it) => {
      const { pair } = scenes.find(({ scene }) => id === scene + it)!
      // Tags that became one count once. If a document still had both a and b after their merge,
      // its library would show `ab,ab` against the `ab` expected here.
      return Object.values(keyBy(imagineTags(it, pair), (tag) => listNames(tag, pair)))
    })
    for (const library of libraries) {
      expect(describe((id) => Object.keys(library[id].tags ?? {}))).toEqual(expected)
    }
  },
)

test('a tag that was put on since the last pull can be taken off again though others have taken off another', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [old, late] = ['old', 'late'].map((name) => ({ [name]: { name, created: Date.now() } }))
  await add(phone, { ...makeDocument('doc'), tags: old! })
  await syncInTurn(phone, tablet)
  await edit(tablet, 'doc', { tags: {} })
  await tablet.syncer.pusher.pushUntilFailure()
  // The phone hasn't pulled since the tablet took `old` off, so both of its edits still write that
  // tag. It must not come back through them.
  await edit(phone, 'doc', { tags: { ...old, ...late } })
  await phone.syncer.pusher.pushUntilFailure()
  await edit(phone, 'doc', { tags: old! })
  await syncInTurn(phone, tablet)
  expect((await readServerLibrary()).documents['doc'].tags).toEqual({})
})
