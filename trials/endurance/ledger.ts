import type { PatchOperation } from '../../server/library/patchJson'
import {
  commentClaim,
  documentClaim,
  getOwners,
  locationClaim,
  postClaim,
  savedClaim,
  tagClaim,
} from './claims'
import { listClaims } from './listClaims'
import type { Attempt, Claim, Library } from './protocol'

interface Entry extends Attempt {
  device: string
  /** Devices live side by side, though they report one after the other. */
  at: number
  isDone: boolean
  /** How many events the server had accepted when the operation began. */
  begunAt: number
  /** The places of its own among the accepted events. */
  arrivals: number[]
  /** Where one of them has come once more, as after a lost answer. */
  cameAgainAt: number
  /** Documents; a note gets its id only as it is written, so its operation could not name it. */
  madeIds: Set<string>
  /** Counted in reports of all clients. */
  startedAt: number
  endedAt: number
}

/** A merge elsewhere may have copied these. */
const COPIED_KINDS = ['remark', 'word', 'passage', 'comment', 'label']

/** All of them tell where a document is. */
const PLACE_KINDS = ['document', 'post', 'saved', 'location']

/** What people write on a document and its highlights. */
const WRITTEN_KINDS = ['remark', 'passage', 'comment', 'label']

/** Values of which no part may get into another, and progress that belongs to one digest. */
const WHOLE_KINDS = ['reached', 'scrolled', 'heard', 'page', 'finished']

/** That the server hears of while a clock is wrong by two minutes. */
const MOST_EVENTS_IN_LAG = 200

/**
 * What clients set out to do and what they said was done, to be held against the library at the end.
 * Of two changes that contradict each other, the one that reached the server last holds.
 */
export class Ledger {
  private readonly entries = new Map<string, Entry>()
  private readonly queuedEventIds = new Set<string>()
  private readonly acceptedEventIds = new Set<string>()
  private readonly heirs = new Set<Claim>()
  private readonly clockChanges: { device: string; place: number }[] = []
  private reports = 0

  /** What is there from the start has to stay, too. */
  begin(library: Library): void {
    const adds = [...listClaims(library)]
    this.attempt(
      { id: 'start', name: 'library at the', adds, removes: [], mayRemove: [] },
      'server',
    )
    this.done('start')
  }

  /** The server has taken back all that begins so; `mayAdd` may hold instead. */
  forget(start: Claim, mayAdd: Claim[] = []): void {
    const id = `${start} ${this.reports}`
    this.attempt(
      { id, name: 'forget', adds: [], mayAdd, removes: [], mayRemove: [start] },
      'server',
    )
    this.accepted(id, id)
    this.done(id)
  }

  attempt(attempt: Attempt, device: string, at = 0): void {
    const begunAt = this.acceptedEventIds.size
    this.entries.set(attempt.id, {
      ...attempt,
      device,
      at,
      isDone: false,
      begunAt,
      arrivals: [],
      cameAgainAt: 0,
      madeIds: new Set(),
      startedAt: this.reports++,
      endedAt: Number.POSITIVE_INFINITY,
    })
  }

  done(id: string): void {
    Object.assign(this.entries.get(id)!, { isDone: true, endedAt: this.reports++ })
  }

  clockSet(device: string): void {
    this.clockChanges.push({ device, place: this.acceptedEventIds.size })
  }

  /** What it had begun has ended, too. */
  died(device: string): void {
    for (const entry of this.entries.values()) {
      if (entry.device === device) {
        entry.endedAt = Math.min(entry.endedAt, this.reports)
      }
    }
  }

  queued(eventId: string): void {
    this.queuedEventIds.add(eventId)
  }

  /** An event that comes again keeps the place of its first time. */
  accepted(eventId: string, operationId: string, patch: PatchOperation[] = []): void {
    const entry = this.entries.get(operationId)
    if (this.acceptedEventIds.has(eventId)) {
      if (entry) {
        entry.cameAgainAt = this.acceptedEventIds.size
      }
      return
    }
    this.acceptedEventIds.add(eventId)
    entry?.arrivals.push(this.acceptedEventIds.size)
    for (const { op, path } of patch) {
      const [, id] = /^\/documents\/([^/]+)$/.exec(path) ?? []
      if (id && op === 'add') {
        entry?.madeIds.add(id)
      } else if (id && entry?.madeIds.has(id)) {
        // Others may have seen it meanwhile: a merge copies a note, and its undo takes the copy away.
        entry.mayRemove.push(documentClaim(id))
      }
    }
  }

  /** A note or a tag for a highlight that another one had taken up passes to that, and counts as put on it. */
  follow(patch: PatchOperation[]): void {
    for (const { path, value } of patch) {
      const [, id = '', field, tag = ''] =
        /^\/documents\/([^/]+)\/(parent|tags)(?:\/(.+))?$/.exec(path) ?? []
      const tagged = this.entries.get(tag)?.extends
      // Who merges two highlights knows the tags that the text takes along.
      const isKnown = patch.some((it) => it.path === `/documents/${id}/content`)
      if (field === 'parent') {
        this.heirs.add(documentClaim(String(value)))
      } else if (tagged && tagged !== documentClaim(id) && !isKnown) {
        this.heirs.add(documentClaim(id))
      }
    }
  }

  /** Where the Shortlist is a place, a device moves there by itself what is in Later with the Shortlist's tag. */
  followPlaces(patch: PatchOperation[]): void {
    for (const { path, value } of patch) {
      const [, id = ''] = /^\/documents\/([^/]+)\/triage_status$/.exec(path) ?? []
      if (id) {
        this.forget(`location ${id}`, [locationClaim(id, value)])
        this.forget(tagClaim(id, 'shortlist'))
      }
    }
  }

  /** Who did what to the thing that the claim is about, in the order in which the server heard of it. */
  private tellCourse(claim: Claim): string {
    const getSubject = (it: Claim) => {
      const [kind = '', id = ''] = it.split(' ')
      return `${PLACE_KINDS.includes(kind) ? 'location' : kind} ${id}`
    }
    const subject = getSubject(claim)
    return [...this.entries.values()]
      .filter(
        ({ id, arrivals, adds, removes, mayRemove }) =>
          id !== 'start' &&
          arrivals.length > 0 &&
          [...adds, ...removes, ...mayRemove].some((it) => matches(subject, getSubject(it))),
      )
      .sort((a, b) => a.arrivals[0]! - b.arrivals[0]!)
      .map(
        ({ device, name, id, begunAt, arrivals }) =>
          `\n      ${arrivals} (begun at ${begunAt}): ${device}, ${name} ${id}`,
      )
      .join('')
  }

  /** In words. */
  findLosses(library: Library): string[] {
    const held = listClaims(library)
    const entries = [...this.entries.values()]
    const findLater = (entry: Entry): Entry[] => {
      const place = entry.arrivals[0] ?? entry.begunAt
      return entries.filter((other) => other !== entry && (other.arrivals.at(-1) ?? 0) > place)
    }

    /**
     * A bulk action passes over what the same person was deleting as it began; a restore brings that back.
     * Who deletes a highlight while an undo goes on there deletes what that brings back.
     */
    const wasPassedOver = (claim: Claim, entry: Entry): boolean =>
      entries.some(
        (it) =>
          it.device === entry.device &&
          it.startedAt < entry.endedAt &&
          entry.startedAt < it.endedAt &&
          (writesNoteOver(it, entry, claim) ||
            (isByHand(it)
              ? !it.extends && it.removes.includes(entry.extends ?? '')
              : getOwners(claim).some((owner) => it.removes.includes(owner)))),
      )

    /** A change of a whole list and an undo leave alone what another device has changed before they came. */
    const gaveWay = (entry: Entry, isOpposite: (it: Entry) => boolean): boolean =>
      Boolean(entry.givesWay) &&
      entries.some(
        (it) =>
          it.device !== entry.device &&
          it.arrivals[0]! < (entry.arrivals[0] ?? Number.POSITIVE_INFINITY) &&
          isOpposite(it),
      )

    /**
     * What somebody has moved or deleted without a connection stays where another device has moved it since. A
     * deletion also gives way to what its device had not heard of.
     */
    const wasOvertaken = (id: string, entry: Entry): boolean =>
      entries.some(({ device, adds, removes, extends: extended = '', arrivals }) => {
        const place = entry.arrivals[0] ?? Number.POSITIVE_INFINITY
        const wasMoved = adds.some((it) => matches(it, `location ${id}`))
        const isUnknown =
          adds.some(
            (it) =>
              (WRITTEN_KINDS.some((kind) => matches(it, `${kind} ${id}`)) &&
                !entry.removes.includes(it)) ||
              // Who merges highlights writes the notes of one anew on the other.
              (matches(it, 'word') && entry.removes.includes(extended)),
          ) ||
          // And its text, where there are no notes.
          (removes.length > 0 && entry.removes.includes(extended))
        return (
          device !== entry.device &&
          ((wasMoved && arrivals.some((it) => it > entry.begunAt && it < place)) ||
            (!isByHand(entry) && isUnknown && arrivals[0]! < place))
        )
      })

    /**
     * A place that comes late gives way to where another device has read on after it. Where the clock was set
     * meanwhile, nobody can tell which was the later one.
     */
    const wasReadOnSince = (id: string, entry: Entry): boolean => {
      const [arrival = Number.POSITIVE_INFINITY] = entry.arrivals
      const wasClockSet = this.clockChanges.some(
        ({ device, place }) =>
          device === entry.device && place >= entry.begunAt && place <= arrival,
      )
      return entries.some(
        ({ device, at, adds, arrivals }) =>
          device !== entry.device &&
          adds.some((it) => matches(it, `scrolled ${id}`)) &&
          arrivals.some(
            (it) =>
              it < arrival &&
              (at >= entry.at || (wasClockSet && it > entry.begunAt - MOST_EVENTS_IN_LAG)),
          ),
      )
    }

    /** A document that went with others comes back to who has moved it or written on it without having heard of that. */
    const wasChosenUnheard = (id: string, { device, arrivals: [place = 0] }: Entry): boolean =>
      entries.some(
        (it) =>
          it.device !== device &&
          it.arrivals.some((arrival) => arrival > place) &&
          it.adds.some((added) =>
            ['location', 'tag', ...WRITTEN_KINDS].some((kind) => matches(added, `${kind} ${id}`)),
          ),
      )

    const isMissing = (claim: Claim, entry: Entry, askers: Entry[] = []): boolean => {
      // What hangs on a document goes with it; whether that may be gone is a claim of its own.
      if (held.has(claim) || getOwners(claim).some((owner) => !held.has(owner))) {
        return false
      }
      const [kind, id = '', word = ''] = claim.split(' ')
      const documentId = library.documents[id]?.parent ?? ''
      // A note may have moved to the longer highlight that took up the text it was written on. That one may
      // wait in the Trash with the document, while this one came back.
      const isInSight = held.has(documentClaim(documentId))
      if (kind === 'word' && (!isInSight || held.has(commentClaim(documentId, word)))) {
        return false
      }
      if (entry.hangsOn && entries.some((it) => isByHand(it) && takesAway(it, entry.hangsOn!))) {
        return false
      }
      // An undo finds nothing to change of what another device had deleted by then.
      if (
        entry.name === 'undo' &&
        gaveWay(entry, (it) => getOwners(claim).some((owner) => it.removes.includes(owner)))
      ) {
        return false
      }
      if ((kind === 'location' || kind === 'saved') && wasOvertaken(id, entry)) {
        return false
      }
      if ((kind === 'scrolled' || kind === 'heard') && wasReadOnSince(id, entry)) {
        return false
      }
      // Who deletes a post by hand may not have heard that it was saved. Where they had left the feed and taken that
      // back, the deletion holds also before the saving.
      if (
        kind === 'saved' &&
        entries.some(
          (it) =>
            it.name === 'delete' &&
            it.removes.includes(documentClaim(id)) &&
            (findLater(entry).includes(it) ||
              entries.some(
                ({ device, name, mayRemove }) =>
                  device === it.device &&
                  name === 'remove feed' &&
                  mayRemove.includes(documentClaim(id)),
              )),
        )
      ) {
        return false
      }
      // What somebody has saved from a feed is no post of that any more.
      if (kind === 'post' && held.has(savedClaim(id))) {
        return false
      }
      if (
        gaveWay(entry, (it) =>
          [
            ...getOwners(claim),
            // Saving a post from the feed is a move, and of none that is gone.
            ...(kind === 'saved' ? [`location ${id}`, documentClaim(id), postClaim(id)] : [claim]),
          ].some((opposed) => takesAway(it, opposed)),
        )
      ) {
        return false
      }
      // A note that another device has replaced or deleted stays away from a restore, and from an undo.
      const isNote = kind === 'word' || kind === 'comment'
      if (
        (entry.restores || entry.mayAdd) &&
        entries.some(
          (it) =>
            it.device !== entry.device &&
            (isNote
              ? isByHand(it) && it.removes.includes(claim)
              : it.extends && takesAway(it, claim)),
        )
      ) {
        return false
      }
      return !findLater(entry).some(
        (other) =>
          takesAway(other, claim) &&
          // Killed while it put something in the place of the old, it must not end with neither.
          (other.isDone ||
            askers.includes(other) ||
            // Killed before it could put it back.
            other.mayAdd?.includes(claim) ||
            !other.adds.some((added) => isMissing(added, other, [...askers, other]))),
      )
    }
    const isBack = (claim: Claim, entry: Entry): boolean => {
      const [kind = '', id = '', childId = ''] = claim.split(' ')
      // A child that is back is listed again; whether it may be back is a claim of its own.
      const highlight = library.documents[library.documents[id]?.parent ?? '']
      const isHarmless =
        COPIED_KINDS.includes(kind) ||
        (kind === 'child' && held.has(documentClaim(childId))) ||
        // The library no longer has the place that the document was moved to.
        (kind === 'location' && entry.adds.flatMap(getOwners).some((it) => !held.has(it))) ||
        (kind === 'location' && wasOvertaken(id, entry)) ||
        (!isByHand(entry) &&
          [wasOvertaken, wasChosenUnheard].some((it) =>
            it(entry.removes[0]!.split(' ')[1]!, entry),
          )) ||
        // So does a post whose feed was only added by mistake.
        (kind === 'document' && wasChosenUnheard(id, entry)) ||
        // With a highlight, an undo elsewhere brings back all notes that it ever had.
        (library.documents[id]?.category === 'note' &&
          findLater(entry).some(
            ({ device, mayAdd = [] }) =>
              device !== entry.device && mayAdd.some((it) => it.startsWith('document ')),
          )) ||
        // A note that has moved to another highlight waits there, unseen, for the document's restore.
        (kind === 'document' && highlight?.parent && !held.has(documentClaim(highlight.parent)))
      return (
        held.has(claim) &&
        !isHarmless &&
        !gaveWay(
          entry,
          ({ adds, mayAdd = [], removes }) =>
            [...adds, ...mayAdd].some((it) => matches(claim, it)) ||
            // Restored since, it is as it was.
            [...getOwners(claim), postClaim(id)].some((owner) => removes.includes(owner)),
        ) &&
        !(isByHand(entry) && entry.removes.some((it) => this.heirs.has(it))) &&
        !findLater(entry).some(({ adds, mayAdd = [] }) =>
          [...adds, ...mayAdd].some(
            // A document brings back all that hung on it, whoever restores it.
            (it) =>
              matches(claim, it) ||
              isAsFar(it, claim) ||
              isLeftFor(it, claim) ||
              // A post comes back with its feed.
              (kind === 'document' && it === postClaim(id)) ||
              // A note comes back with its highlight.
              (kind === 'document' && it === documentClaim(library.documents[id]?.parent ?? '')) ||
              (!isByHand(entry) && it === entry.removes[0]),
          ),
        ) &&
        !entries.some(
          (it) => it.cameAgainAt > (entry.arrivals[0] ?? 0) && it.adds.includes(claim),
        ) &&
        !wasSavedElsewhere(isByHand(entry) ? claim : entry.removes[0]!, entry) &&
        !(isByHand(entry) && wasExtendedElsewhere(entry))
      )
    }
    /** A post comes back to who saves it, or has annotated it and then left its feed, with all that hung on it. */
    const wasSavedElsewhere = (claim: Claim, { device }: Entry): boolean =>
      claim.startsWith(documentClaim('')) &&
      entries.some(
        ({ device: other, adds, mayAdd = [] }) =>
          other !== device && [...adds, ...mayAdd].includes(savedClaim(claim.split(' ')[1]!)),
      )
    /** Also where its own device extended it, and another one deleted it too without knowing that. */
    const wasExtendedElsewhere = ({ removes }: Entry): boolean =>
      entries.some(
        ({ device, extends: extended }) =>
          extended &&
          removes.includes(extended) &&
          entries.some((it) => it.device !== device && it.removes.includes(extended)),
      )

    /** A restore brings back all that went with the last deletion, also where its device never heard of it. */
    const listRestored = ({ restores, arrivals: [place = 0] }: Entry): Claim[] => {
      const [deletion] = entries
        .filter((it) => restores && it.removes.includes(restores) && it.arrivals[0]! < place)
        .sort((a, b) => b.arrivals[0]! - a.arrivals[0]!)
      return deletion?.isDone
        ? deletion.removes.filter(
            (claim) =>
              // Texts and tags stand for the highlights and notes that hold them.
              getOwners(claim).length > 0 &&
              !entries.some((it) => it !== deletion && takesAway(it, claim)),
          )
        : []
    }

    const made = new Set(entries.flatMap(({ adds, mayAdd = [] }) => [...adds, ...mayAdd]))
    return [
      ...[...held]
        .filter((claim) => WHOLE_KINDS.includes(claim.split(' ')[0]!))
        .filter((claim) => !claim.endsWith(' -') && !made.has(claim))
        .map((claim) => `Nobody has made "${claim}"${this.tellCourse(claim)}`),
      ...[...this.queuedEventIds]
        .filter((id) => !this.acceptedEventIds.has(id))
        .map((id) => `The server never accepted the event ${id}`),
      ...entries
        .filter(({ isDone }) => isDone)
        .flatMap((entry) =>
          [
            ...[...entry.adds, ...(entry.restores ? listRestored(entry) : [])]
              .filter((it) => isMissing(it, entry) && !wasPassedOver(it, entry))
              .map((it) => `${it} is missing`),
            ...entry.removes
              .filter((it) => isBack(it, entry) && !wasPassedOver(it, entry))
              .map((it) => `${it} is still there`),
          ].map((loss) => {
            const courses = [loss, entry.extends ?? []].flat().map((it) => this.tellCourse(it))
            return `${entry.name} ${entry.id}: ${loss}${courses.join('\n      and')}`
          }),
        ),
    ]
  }
}

/** What goes with a whole document comes back with it. */
const isByHand = ({ name }: Attempt): boolean => name !== 'delete'

/** Two notes on one highlight that a device writes in the same moment: the second takes the place of the first. */
const writesNoteOver = (attempt: Attempt, other: Attempt, claim: Claim): boolean =>
  attempt !== other &&
  attempt.extends !== undefined &&
  attempt.extends === other.extends &&
  /^(word|comment) /.test(claim) &&
  attempt.adds.some((it) => matches(it, 'word'))

function takesAway({ removes, mayRemove }: Attempt, claim: Claim): boolean {
  return removes.includes(claim) || mayRemove.some((start) => matches(claim, start))
}

const matches = (claim: Claim, start: Claim): boolean => {
  const words = claim.split(' ')
  return start.split(' ').every((word, index) => word === '*' || word === words[index])
}

/** Where the library no longer has a place, its documents go to Later, those of the Shortlist with a tag. */
function isLeftFor(place: Claim, claim: Claim): boolean {
  const [, id = ''] = claim.split(' ')
  const [inbox, shortlist] = [locationClaim(id, 'new'), locationClaim(id, 'shortlist')]
  return claim === tagClaim(id, 'shortlist')
    ? place === shortlist
    : claim === locationClaim(id, 'later') && [inbox, shortlist].includes(place)
}

/** Who has read further, from wherever, has taken back that somebody reads anew. */
function isAsFar(claim: Claim, depth: Claim): boolean {
  const [[kind, id, step], [otherKind, otherId, otherStep]] = [claim.split(' '), depth.split(' ')]
  return (
    kind === 'depth' && kind === otherKind && id === otherId && Number(step) > Number(otherStep)
  )
}
