import {
  updateDocumentTTSPosition,
  updateReadingPosition,
  updateScrollPosition,
} from '#/documents/reading/readingProgress'
import type { Document, ReadingPosition, TtsPosition } from '#/foundations/documents/documentTypes'
import {
  HEARD_ON_EVENT_NAME,
  HEARD_OUT_EVENT_NAME,
  READ_ON_EVENT_NAME,
} from '#/syncing/steeringEvents'
import { choiceClaim, depthClaim } from '../claims'
import { getPlaceHeard, listDepths } from '../listClaims'
import type { Random } from '../random'
import { describeChoice } from './choice'
import type { Operation, Prepare } from './operation'
import { pickDocument } from './pickDocument'

/** Most people read few documents at a time, on whatever device is near. */
const FEW = 8

/** Few values, so that two places are often alike in a part. */
const makePosition = (random: Random): ReadingPosition => ({
  scrollDepth: random.fraction(),
  serializedPosition: `paragraph-${random.below(4)}`,
  mobileSerializedPositionElementVerticalOffset: random.below(3) * 450,
})

/** Somebody has read as far as there, unless they or another device have read further. */
const describeReading = (id: string, position: ReadingPosition) => {
  const depth = depthClaim(id, position.scrollDepth ?? 0)
  return {
    adds: [depth],
    // A step that this device has reached before is no addition, and still takes back that another one resets.
    mayAdd: [choiceClaim('reached', id, position), depth],
    mayRemove: [`reached ${id}`],
  }
}

/** How far people have read, where they are, and what they have heard last. */
export const onPositions: Record<string, Prepare> = {
  read: async (random) => {
    const document = await pickDocument(random, FEW)
    const position = makePosition(random)
    return (
      document && {
        ...describeReading(document.id, position),
        act: (options) =>
          updateReadingPosition(document.id, position, {
            ...options,
            isUndoable: false,
            eventName: READ_ON_EVENT_NAME,
          }),
      }
    )
  },

  scroll: async (random) => {
    const document = await pickDocument(random, FEW)
    const position = makePosition(random)
    if (!document) {
      return undefined
    }
    const choice = describeChoice('scrolled', document.id, document.currentScrollPosition, position)
    return {
      ...choice,
      // Who scrolls on leaves the place that was heard last.
      mayRemove: [...choice.mayRemove, `heard ${document.id}`],
      act: (options) =>
        updateScrollPosition(document.id, position, {
          ...options,
          eventName: 'document-scroll-position-updated',
        }),
    }
  },

  /** Counts as far as this device knows, but not against who has read further elsewhere. */
  'go back': async (random) => {
    const document = await pickDocument(random, FEW)
    const depth = document?.readingPosition?.scrollDepth ?? 0
    const position = { ...makePosition(random), scrollDepth: depth * random.fraction() }
    return (
      document && {
        mayAdd: [
          choiceClaim('reached', document.id, position),
          depthClaim(document.id, position.scrollDepth),
        ],
        mayRemove: [
          `reached ${document.id}`,
          ...listDepths(depth).map((step) => depthClaim(document.id, step)),
        ],
        act: (options) =>
          updateReadingPosition(document.id, position, {
            ...options,
            eventName: READ_ON_EVENT_NAME,
            force: true,
            isUndoable: false,
          }),
      }
    )
  },

  'read anew': async (random) => {
    const document = await pickDocument(random, FEW)
    const depth = document?.readingPosition?.scrollDepth ?? 0
    const position = { scrollDepth: 0, serializedPosition: null }
    return (
      document && {
        mayAdd: [choiceClaim('reached', document.id, position)],
        removes: listDepths(depth)
          .slice(1)
          .map((step) => depthClaim(document.id, step)),
        mayRemove: [`depth ${document.id}`, `reached ${document.id}`],
        act: (options) =>
          updateReadingPosition(document.id, position, {
            ...options,
            eventName: 'document-progress-position-reset',
            force: true,
          }),
      }
    )
  },

  listen: async (random) => {
    const document = await pickDocument(random, FEW)
    const part = `chapter-${random.below(3)}`
    const place = {
      paraIndex: random.below(4),
      trackPos: random.below(4),
      word: `w${random.below(4)}`,
    }
    return document && describeListening(document, random, part, place)
  },

  /** Opened where it was heard last: from there on people read. */
  'read what was heard': async (random) => {
    const document = await pickDocument(random, FEW)
    return document?.ttsPosition && describeListening(document, random, null, null)
  },
}

function describeListening(
  document: Document,
  random: Random,
  part: string | null,
  place: TtsPosition | null,
): Operation {
  const { id } = document
  const position = { scrollDepth: random.fraction(), serializedPosition: null }
  const choice = describeChoice('heard', id, getPlaceHeard(document), place && { part, ...place })
  const reading = describeReading(id, position)
  return {
    ...choice,
    adds: [...choice.adds, ...reading.adds],
    mayAdd: reading.mayAdd,
    mayRemove: [...choice.mayRemove, ...reading.mayRemove],
    act: (options) =>
      updateDocumentTTSPosition(id, part, place, position, {
        ...options,
        eventName: part ? HEARD_ON_EVENT_NAME : HEARD_OUT_EVENT_NAME,
        isUndoable: false,
      }),
  }
}
