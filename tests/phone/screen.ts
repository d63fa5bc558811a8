import type { Page } from 'playwright-core'
import { WebView } from './webView'

interface View {
  name: string
  props: Record<string, unknown>
  children: View[]
  /** By this the app knows the view again when something happens to it. */
  handle: unknown
}

type SendEvent = (handle: unknown, type: string, event: object) => void

const frame = { x: 0, y: 0, width: 360, height: 640 }
export const safeArea = { insets: { top: 24, left: 0, right: 0, bottom: 16 }, frame }

/** The views that the app puts up, kept as a plain tree. */
export class Screen {
  private views: View[] = []
  private sendEvent: SendEvent = () => {}
  private readonly webViews = new Map<unknown, WebView>()

  constructor(private readonly onError: (error: unknown) => void) {}

  texts(): string[] {
    return this.views.flatMap(getTexts)
  }

  /** The page in the web view that was put up last. */
  async webPage(): Promise<Page> {
    const webView = [...this.webViews.values()].at(-1)
    if (!webView) throw new Error('There is no web view on the screen')
    return webView.page
  }

  /** As a screen reader taps: the innermost thing that can be pressed and holds the text. */
  tap(text: string): void {
    const target = this.views
      .flatMap(flatten)
      .findLast((view) => view.props['accessible'] && getTexts(view).includes(text))
    if (!target) throw new Error(`Nothing to tap on says "${text}"`)
    this.sendEvent(target.handle, 'topClick', {})
  }

  /** What React Native draws with. Views are never changed, only replaced by changed copies. */
  readonly uiManager = {
    createNode: (_tag: number, name: string, _root: number, props: object, handle: unknown) => {
      if (name === 'RNCSafeAreaProvider') this.sendSoon(handle, 'topInsetsChange', safeArea)
      if (props && 'onLayout' in props) this.sendSoon(handle, 'topLayout', { layout: frame })
      if (name === 'RNCWebView') this.openWebView(handle, props)
      return { name, props: { ...props }, children: [], handle }
    },
    cloneNodeWithNewChildren: (view: View) => copy(view, []),
    cloneNodeWithNewProps: (view: View, props: object) => copy(view, view.children, props),
    cloneNodeWithNewChildrenAndProps: (view: View, props: object) => copy(view, [], props),
    appendChild: (parent: View, child: View) => {
      parent.children.push(child)
      return parent
    },
    createChildSet: (): View[] => [],
    appendChildToSet: (views: View[], child: View) => void views.push(child),
    completeRoot: (_root: number, views: View[]) => {
      this.views = views
    },
    registerEventHandler: (sendEvent: SendEvent) => {
      this.sendEvent = sendEvent
    },
    dispatchCommand: (view: View, command: string, [script]: string[]) => {
      if (command === 'injectJavaScript') this.webViews.get(view.handle)?.run(script!)
    },
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  }

  private openWebView(handle: unknown, { newSource }: { newSource?: { html: string } }) {
    const webView = new WebView({
      html: newSource!.html,
      onMessage: (data) => this.sendEvent(handle, 'topMessage', { data }),
      onError: this.onError,
    })
    this.webViews.set(handle, webView)
  }

  private sendSoon(handle: unknown, type: string, event: object) {
    setTimeout(() => this.sendEvent(handle, type, event), 20)
  }
}

const copy = (view: View, children: View[], props?: object): View => ({
  ...view,
  props: { ...view.props, ...props },
  children: [...children],
})

const flatten = (view: View): View[] => [view, ...view.children.flatMap(flatten)]

const getTexts = (view: View): string[] =>
  flatten(view)
    .filter(({ name }) => name === 'RCTRawText')
    .map(({ props }) => String(props['text']))
