import type { Run } from './engine'
import type { WebViews } from './webView'

export interface View {
  tag: number
  name: string
  props: Record<string, unknown>
  children: View[]
  /** By this the app knows the view again when something happens to it. */
  handle: unknown
}

/** A view and all that hold it, outermost first. */
export type Path = View[]

type SendEvent = (handle: unknown, type: string, event: object) => void
type Measured = (...measures: number[]) => void

export const frame = { x: 0, y: 0, width: 360, height: 640 }
export const safeArea = { insets: { top: 24, left: 0, right: 0, bottom: 16 }, frame }

/** The animation library hands an object with this key to the UI thread as it is. */
const NATIVE_OBJECT = { REANIMATED_MAGIC_KEY: true }

/**
 * The views that the app puts up, kept as a plain tree. Nothing is laid out: each view is told that it
 * fills the screen, and none covers another.
 */
export class Screen {
  private views: View[] = []
  private sendToApp: SendEvent = () => {}
  private readonly animatedProps = new Map<number, object>()

  constructor(
    private readonly run: Run,
    private readonly webViews: WebViews,
  ) {}

  /** All that isn't hidden or pushed off the screen, the uppermost last. */
  inSight(): Path[] {
    const walk = (views: View[], above: Path): Path[] =>
      views.flatMap((view) => {
        const path = [...above, view]
        const children = view.name === 'RNSScreenStack' ? topOfStack(view) : view.children
        return this.isHidden(path) ? [] : [path, ...walk(children, path)]
      })
    return walk(this.views, [])
  }

  /** How far animations and styles have moved the view from its place. */
  getOffset(path: Path): { x: number; y: number } {
    const steps = path.flatMap((view) => {
      const { transform } = this.getProps(view)
      return Array.isArray(transform) ? transform : []
    })
    const sum = (name: string) =>
      steps.reduce((total, step) => total + (Number(step[name]) || 0), 0)
    return { x: sum('translateX'), y: sum('translateY') }
  }

  getProps = (view: View): View['props'] => ({ ...view.props, ...this.animatedProps.get(view.tag) })

  animate({ tag }: View, props: object): void {
    this.animatedProps.set(tag, { ...this.animatedProps.get(tag), ...props })
  }

  send({ handle, tag }: View, type: string, event: object = {}): void {
    this.run.call(() => this.sendToApp(handle, type, { target: tag, ...event }))
  }

  /** What React Native draws with. Views are never changed, only replaced by changed copies. */
  readonly uiManager = {
    createNode: (tag: number, name: string, _root: number, props: object, handle: unknown) => {
      const view: View = { tag, name, props: { ...props }, children: [], handle, ...NATIVE_OBJECT }
      if (name === 'RNCSafeAreaProvider') this.sendSoon(view, 'topInsetsChange', safeArea)
      if ('onLayout' in view.props) this.sendSoon(view, 'topLayout', { layout: frame })
      return view
    },
    cloneNodeWithNewChildren: (view: View) => copy(view, []),
    cloneNodeWithNewProps: (view: View, props: object) => copy(view, view.children, props),
    cloneNodeWithNewChildrenAndProps: (view: View, props: object) => copy(view, [], props),
    appendChild: (parent: View, child: View) => {
      if (child.name === 'RCTRawText' && !/^RCT(Virtual)?Text$|TextInput/.test(parent.name)) {
        this.run.onError(`"${child.props['text']}" stands outside a <Text>`)
      }
      parent.children.push(child)
      return parent
    },
    createChildSet: (): View[] => [],
    appendChildToSet: (views: View[], child: View) => void views.push(child),
    completeRoot: (_root: number, views: View[]) => {
      this.views = views
      this.webViews.show(views.flatMap(flatten).filter(isWebView), this)
    },
    registerEventHandler: (sendEvent: SendEvent) => {
      this.sendToApp = sendEvent
    },
    dispatchCommand: (view: View, command: string, [script]: string[]) => {
      if (command === 'injectJavaScript') this.webViews.get(view)?.run(script!)
    },
    measure: (_view: View, answer: Measured) => answer(0, 0, frame.width, frame.height, 0, 0),
    measureInWindow: (_view: View, answer: Measured) => answer(0, 0, frame.width, frame.height),
    setNativeProps: (view: View, props: object) => this.animate(view, props),
    setIsJSResponder() {},
    sendAccessibilityEvent() {},
    configureNextLayoutAnimation() {},
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  }

  private isHidden(path: Path): boolean {
    const { display, activityState, transform, width } = this.getProps(path.at(-1)!)
    if (display === 'none' || activityState === 0) return true
    // Sideways only: how far down a view may go depends on a layout.
    const isDrawer = typeof width === 'number' && width > frame.width / 2
    const way = isDrawer ? Math.min(width, frame.width) : frame.width
    return Boolean(transform) && Math.abs(this.getOffset(path).x) >= way
  }

  private sendSoon(view: View, type: string, event: object) {
    this.run.later(() => this.send(view, type, event), 20)
  }
}

export const isWebView = ({ name }: View): boolean => name === 'RNCWebView'

/** The words of a text, with those of the texts inside it. */
export const getText = (view: View): string =>
  flatten(view)
    .filter(({ name }) => name === 'RCTRawText')
    .map(({ props }) => props['text'])
    .join('')

/** The last screen of a stack, and those that shine through it. */
function topOfStack({ children }: View): View[] {
  const isSolid = ({ props }: View) => props['stackPresentation'] !== 'transparentModal'
  return children.slice(Math.max(children.findLastIndex(isSolid), 0))
}

const copy = (view: View, children: View[], props?: object): View => ({
  ...view,
  props: { ...view.props, ...props },
  children: [...children],
})

const flatten = (view: View): View[] => [view, ...view.children.flatMap(flatten)]
