import { setTimeout } from 'node:timers/promises'
import { type BrowserContextOptions, type CDPSession, devices, type Page } from 'playwright-core'

export type Point = { x: number; y: number }

export const PHONE: BrowserContextOptions = {
  viewport: { width: 412, height: 860 },
  userAgent: devices['Pixel 7'].userAgent,
  hasTouch: true,
  isMobile: true,
}

/** Half the height of a finger tip on the glass. */
export const FINGER_RADIUS = 8

const between = (from: Point, to: Point, share: number): Point => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
})

/** Touches as the screen reports them: the browser makes its own gestures of them. */
export class Finger {
  private at: Point = { x: 0, y: 0 }

  private constructor(
    private readonly session: CDPSession,
    private readonly radius: number,
  ) {}

  /** A stylus has no radius. */
  static async on(page: Page, radius = FINGER_RADIUS): Promise<Finger> {
    return new Finger(await page.context().newCDPSession(page), radius)
  }

  private async send(
    type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
    ...points: Point[]
  ): Promise<void> {
    this.at = points[0] ?? this.at
    await this.session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: points.map(({ x, y }, id) => ({
        ...{ id, x, y },
        ...{ radiusX: this.radius, radiusY: this.radius },
      })),
    })
  }

  down = (point: Point) => this.send('touchStart', point)
  up = () => this.send('touchEnd')
  /** The system takes the touch away. */
  cancel = () => this.send('touchCancel')
  addSecond = (point: Point) => this.send('touchStart', this.at, point)

  async moveTo(to: Point, steps = 5): Promise<void> {
    const from = this.at
    for (let step = 1; step <= steps; step++) {
      await this.send('touchMove', between(from, to, step / steps))
    }
  }

  /** Sent without waiting in between: on a busy machine it would become a long press. */
  async tap(point: Point, times = 1): Promise<void> {
    await Promise.all(Array.from({ length: times }, () => [this.down(point), this.up()]).flat())
  }

  /**
   * Holds until `whileDown` is done. The browser sees a long press only in the touches that it makes
   * of a mouse, and never answers the calls for those.
   */
  async longPress(point: Point, whileDown: () => Promise<unknown>): Promise<void> {
    const { session } = this
    const sendMouse = (type: 'mousePressed' | 'mouseReleased') =>
      void session
        .send('Input.dispatchMouseEvent', { type, ...point, button: 'left', clickCount: 1 })
        .catch(() => {
          // It still waits for its answer when the browser is closed.
        })
    await session.send('Emulation.setEmitTouchEventsForMouse', { enabled: true })
    sendMouse('mousePressed')
    await whileDown()
    sendMouse('mouseReleased')
    // Switched off any earlier, the touch would be cancelled instead of lifted.
    await setTimeout(300)
    await session.send('Emulation.setEmitTouchEventsForMouse', { enabled: false })
  }

  /** So quickly that the page glides on. A busy page hears of it later than at its `end`. */
  async flick(from: Point, to: Point, end?: number): Promise<void> {
    const way = [0, 0.25, 0.5, 0.75, 1].map((share) => between(from, to, share))
    await this.hurry([...way, null], 0.016, end)
  }

  /** What the first touch brings must not take the second. */
  async tapTwice(point: Point): Promise<void> {
    const first = this.hurry([point, null], 0.05)
    await setTimeout(200)
    await Promise.all([first, this.hurry([point, null], 0.05)])
  }

  /** Waits for no answer in between, which a busy page gives late. Null lifts the finger. */
  private async hurry(
    way: (Point | null)[],
    intervalSeconds: number,
    end = Date.now(),
  ): Promise<void> {
    await Promise.all(
      way.map((point, step) =>
        this.session.send('Input.dispatchTouchEvent', {
          type: !point ? 'touchEnd' : way[step - 1] ? 'touchMove' : 'touchStart',
          timestamp: end / 1000 - (way.length - 1 - step) * intervalSeconds,
          touchPoints: point ? [point] : [],
        }),
      ),
    )
  }

  /** Rests before it lifts, so that nothing glides on. */
  async scroll(from: Point, to: Point): Promise<void> {
    await this.down(from)
    await this.moveTo(to, 8)
    await setTimeout(150)
    await this.moveTo({ x: to.x, y: to.y + 1 }, 1)
    await this.up()
  }

  /** The browser's own: after two fingers sent one by one, it gives all later touches to the same frame. */
  async pinch(point: Point, scaleFactor: number): Promise<void> {
    await this.session.send('Input.synthesizePinchGesture', {
      ...point,
      scaleFactor,
      relativeSpeed: 400,
      gestureSourceType: 'touch',
    })
  }

  async drag(from: Point, ...way: Point[]): Promise<void> {
    await this.down(from)
    for (const point of way) {
      await this.moveTo(point)
    }
    await this.up()
  }
}
