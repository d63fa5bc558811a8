/*
 * Remembers the gesture handlers that the app registers through `module` and plays drags on them.
 * A caller first lets findPan choose the handler that would take a drag, then gives it to drag,
 * which sends the events of a whole gesture to worklets or to the app, depending on how the
 * handler was attached. Both work in the same coordinates: a starting point and the way from
 * there.
 */
import { setTimeout } from 'node:timers/promises'
import type { Point } from '../finger'
import { frame, type View } from './screen'

type Offset = `${'active' | 'fail'}Offset${'X' | 'Y'}${'Start' | 'End'}`

interface Config extends Partial<Record<Offset, number>> {
  enabled?: boolean
  hitSlop?: { left?: number; right?: number; width?: number }
}

/**
 * viewTag and runsAsWorklet are unset until the handler is attached, and until then findPan can't
 * match it to a view.
 */
interface Handler {
  tag: number
  kind: string
  config: Config
  viewTag?: number
  runsAsWorklet?: boolean
}

interface Listeners {
  toWorklets(viewTag: number, eventName: string, event: object): void
  toApp(eventName: string, event: object): void
}

const State = { Undetermined: 0, Began: 2, Active: 4, End: 5 }
const WORKLET_ACTION = 1
const STEPS = 6

/** The native side of the gesture library. Of its gestures it knows the drag. */
export class Gestures {
  private readonly handlers = new Map<number, Handler>()

  constructor(private readonly listeners: Listeners) {}

  readonly module = {
    install: () => true,
    createGestureHandler: (kind: string, tag: number, config: Config) =>
      void this.handlers.set(tag, { tag, kind, config }),
    // The new config replaces the old one as a whole: an option that it leaves out is gone, not
    // kept.
    updateGestureHandler: (tag: number, config: Config) => this.change(tag, { config }),
    attachGestureHandler: (tag: number, viewTag: number, action: number) =>
      this.change(tag, { viewTag, runsAsWorklet: action === WORKLET_ACTION }),
    dropGestureHandler: (tag: number) => void this.handlers.delete(tag),
    flushOperations() {},
    handleSetJSResponder() {},
    handleClearJSResponder() {},
  }

  /** Of the views under the finger, outermost first, the innermost that takes such a drag. */
  findPan(views: View[], from: Point, by: Point): Handler | undefined {
    const pans = [...this.handlers.values()].filter(
      ({ kind, config }) => kind === 'PanGestureHandler' && takesDrag(config, from, by),
    )
    // The order of the views carries over to the handlers, so the last one belongs to the
    // innermost view. If that view has several, the one that stands last in the map wins.
    return views.flatMap(({ tag }) => pans.filter(({ viewTag }) => viewTag === tag)).at(-1)
  }

  /** The finger comes to rest before it is lifted. */
  async drag(
    { tag, viewTag, runsAsWorklet }: Handler,
    from: Point,
    by: Point,
    whileDown?: () => Promise<unknown>,
  ): Promise<void> {
    // `share` is the part of the way covered: with by.x = 120 and a share of 0.5, translationX is
    // 60 and x is from.x + 60. Giving an oldState is what turns a move into a change of state.
    const send = async (share: number, state: number, oldState?: number) => {
      const [translationX, translationY] = [by.x * share, by.y * share]
      const [x, y] = [from.x + translationX, from.y + translationY]
      const place = { x, y, absoluteX: x, absoluteY: y, translationX, translationY }
      const event = { handlerTag: tag, state, oldState, numberOfPointers: 1, ...place, ...AT_REST }
      const name = oldState === undefined ? 'onGestureHandlerEvent' : 'onGestureHandlerStateChange'
      if (runsAsWorklet) this.listeners.toWorklets(viewTag!, name, event)
      else this.listeners.toApp(name, event)
      await setTimeout(16)
    }
    await send(0, State.Began, State.Undetermined)
    await send(0, State.Active, State.Began)
    // Six equal steps, so a way of 120 is reported as 20, 40 and so on up to 120. The last share
    // is exactly 1, the same place where the gesture then ends.
    for (let step = 1; step <= STEPS; step++) await send(step / STEPS, State.Active)
    // Runs while the gesture is still active at its full distance, so a caller can look at what
    // shows only before the finger lifts.
    await whileDown?.()
    await send(1, State.End, State.Active)
  }

  private change(tag: number, changes: Partial<Handler>) {
    const handler = this.handlers.get(tag)
    if (handler) Object.assign(handler, changes)
  }
}

const AT_REST = { velocityX: 0, velocityY: 0 }

function takesDrag(config: Config, from: Point, by: Point): boolean {
  // One axis in one direction is enough. An offset that isn't set becomes infinite and can't be
  // passed: with only activeOffsetXEnd = 10, a way of x = 20 passes, x = -20 doesn't.
  const passes = (limit: 'active' | 'fail') =>
    (['X', 'Y'] as const).some((axis) => {
      const way = axis === 'X' ? by.x : by.y
      return (
        way < (config[`${limit}Offset${axis}Start`] ?? -Infinity) ||
        way > (config[`${limit}Offset${axis}End`] ?? Infinity)
      )
    })
  // A handler without any active offset takes a drag of any length, as long as no fail offset is
  // passed.
  const hasThreshold = Object.keys(config).some((name) => name.startsWith('activeOffset'))
  const { left, right, width } = config.hitSlop ?? {}
  // Without `left`, the distance counts from the right edge: in a frame 360 wide, a start at x =
  // 350 is 10 away, which a width of 20 lets through. With left = 0 the same start is 350 away and
  // is refused. Without a width the distance doesn't matter.
  const fromEdge = left === undefined ? frame.width - from.x + (right ?? 0) : from.x + left
  return (
    config.enabled !== false &&
    (width === undefined || fromEdge <= width) &&
    !passes('fail') &&
    (!hasThreshold || passes('active'))
  )
}
