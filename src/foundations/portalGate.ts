import { EventEmitter2, type ListenerFn, type OnOptions, type WaitForOptions } from 'eventemitter2'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { isExtension, isMobile } from '#/foundations/build/environmentFlags'
import { createError, DeferredPromise } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'

/**
 * The halves of the app call each other only through named portals, with a gate at each end. A
 * gate knows nothing about the transport, which may carry JSON texts only: arguments and results
 * are plain data.
 */

export interface PortalCallData {
  args: unknown[]
  correlationId: string
  /** Carried for diagnostics only. */
  initiatorGateName: string
  isEvent: false
  isResponse: false
  propertyName: string
  source: string
}

export interface PortalResponseData {
  correlationId: string
  error?: PortalErrorRecord
  initiatorGateName: string
  isEvent: false
  isResponse: true
  result?: unknown
  source: string
}

export interface PortalEventData {
  argument?: unknown
  eventName: string
  isEvent: true
  source: string
}

export interface PortalMessage {
  message: string
  data: PortalCallData | PortalResponseData | PortalEventData
}

export type PortalMessageKind = 'call' | 'callResponse' | 'event'

export type PortalErrorRecord = { message: string } & Partial<
  Record<(typeof ERROR_FIELDS)[number], unknown>
>

// biome-ignore lint/suspicious/noExplicitAny: a table holds methods of any shape
export type PortalMethods = Record<string, (...args: any[]) => unknown>

export interface PortalGateOptions {
  getGateName: () => string | Promise<string>
  /** What the other side may call. A gate that only calls has none. */
  localMethods?: PortalMethods
  loggingColor?: string
  loggingPrefix?: string
  portalName: string
  /** A result that is not empty is taken as the answer of a call. */
  sendMessage?: (message: PortalMessage, kind: PortalMessageKind) => unknown
  shouldLog?: Partial<Record<LogKind, boolean>>
}

type LogKind = 'errors' | 'events' | 'methods'

/** All that is left of an error on the other side. */
const ERROR_FIELDS = [
  'cause',
  'columnNumber',
  'fileName',
  'lineNumber',
  'message',
  'name',
  'response',
  'stack',
] as const

/** `RemoteMethods` is the type of the other side's table, for who knows it. */
// biome-ignore lint/suspicious/noExplicitAny: rooms below the one that serves the table can't name its type
export class PortalGate<RemoteMethods = any> {
  /**
   * Every name read from it gives a function that calls the other side's method of that name, the
   * name "then" included: never await the object itself.
   */
  readonly methods: RemoteMethods

  private readonly getGateName: PortalGateOptions['getGateName']
  private readonly sendMessage: PortalGateOptions['sendMessage']
  private readonly portalName: string
  private readonly messagePrefix: string
  private readonly loggingColor: string
  private readonly loggingPrefix: string
  private readonly shouldLog: Partial<Record<LogKind, boolean>>
  private readonly ongoingCalls = new Map<string, DeferredPromise<unknown>>()
  private readonly events = new EventEmitter2({ maxListeners: 999, ignoreErrors: true })
  private localMethods: PortalMethods | undefined

  constructor(options: PortalGateOptions) {
    this.getGateName = options.getGateName
    this.localMethods = options.localMethods
    this.loggingColor = options.loggingColor ?? ''
    this.loggingPrefix = options.loggingPrefix ?? ''
    this.portalName = options.portalName
    this.messagePrefix = `portal-${options.portalName}__`
    this.sendMessage = options.sendMessage
    this.shouldLog = options.shouldLog ?? {}
    this.methods = this._createMethodProxy()
  }

  /** Adds to what the other side may call. */
  serve(methods: PortalMethods): void {
    this.localMethods = { ...this.localMethods, ...methods }
  }

  /** Sends an event to the other side; there is no answer. */
  async emit(eventName: string, argument?: unknown): Promise<void> {
    const source = await this.getGateName()
    this._log('events', source, `☎ Emitting event "${eventName}"`, argument)
    const data: PortalEventData = { argument, eventName, isEvent: true, source }
    await this.send({ message: `${this.messagePrefix}event__${eventName}`, data }, 'event')
  }

  /** The transport hands in everything that it receives; false means that it was not for this gate. */
  async handleIncomingMessage({ message, data }: Partial<PortalMessage>): Promise<boolean> {
    if (!message?.startsWith(this.messagePrefix) || !data) {
      return false
    }
    const gateName = await this.getGateName()
    if (data.source === gateName) {
      return false
    }
    if (data.isEvent) {
      await this._handleIncomingEvent(data, gateName)
    } else if (data.isResponse) {
      this._handleIncomingResponse(data, message, gateName)
    } else {
      await this._handleIncomingCall(data, message, gateName)
    }
    return true
  }

  off(eventName: string, listener: ListenerFn): void {
    this.events.off(eventName, listener)
  }

  on(eventName: string, listener: ListenerFn, options?: boolean | OnOptions): void {
    this.events.on(eventName, listener, options)
  }

  once(eventName: string, listener: ListenerFn, options?: true | OnOptions): void {
    this.events.once(eventName, listener, options)
  }

  /** Settles with the arguments of the event when it next arrives. */
  waitFor(eventName: string, options: Partial<WaitForOptions> = {}): Promise<unknown[]> {
    return this.events.waitFor(eventName, options as WaitForOptions)
  }

  private _createMethodProxy(): RemoteMethods {
    return new Proxy({} as Record<string, unknown> & RemoteMethods, {
      get: (_target, name) =>
        typeof name === 'string'
          ? (...args: unknown[]) => this.callRemoteMethod(name, args)
          : undefined,
    })
  }

  private async callRemoteMethod(propertyName: string, args: unknown[]): Promise<unknown> {
    const correlationId = String(Math.random())
    const source = await this.getGateName()
    const data: PortalCallData = {
      args,
      correlationId,
      initiatorGateName: source,
      isEvent: false,
      isResponse: false,
      propertyName,
      source,
    }
    this._log('methods', source, `☎ Calling "${propertyName}"`, data)

    // Registered before the message leaves, so that no answer can come too early.
    const answer = new DeferredPromise<unknown>()
    // It may fail while the message is still being sent; whoever waits for it below hears of it.
    answer.catch(() => {})
    this.ongoingCalls.set(correlationId, answer)
    try {
      const sent = await this.send({ message: this.messagePrefix + propertyName, data }, 'call')
      const result = sent || (await answer)
      this._log('methods', source, `☑ Received result from "${propertyName}"`, { result })
      return result
    } catch (error) {
      this._log('methods', source, `☑ Received result from "${propertyName}"`, { error })
      throw error
    } finally {
      this.ongoingCalls.delete(correlationId)
    }
  }

  private async send(message: PortalMessage, kind: PortalMessageKind): Promise<unknown> {
    if (!this.sendMessage) {
      throw new Error("sendMessage wasn't given when creating gate")
    }
    return this.sendMessage(message, kind)
  }

  private async _handleIncomingEvent(data: PortalEventData, gateName: string): Promise<void> {
    this._log('events', gateName, `📞 Received event "${data.eventName}"`, data.argument)
    // A listener that fails must not keep the event from the others. The list changes while they run.
    const listeners = [...this.events.listeners(data.eventName)]
    const results = await Promise.allSettled(
      listeners.map(async (listener) => listener(data.argument)),
    )
    const failure = results.find((result) => result.status === 'rejected')
    if (failure) {
      throw failure.reason
    }
  }

  private async _handleIncomingCall(
    data: PortalCallData,
    message: string,
    gateName: string,
  ): Promise<void> {
    const { args, correlationId, propertyName, source } = data
    this._log('methods', gateName, `📞 Received call to "${propertyName}"`, data)

    const response: PortalResponseData = {
      correlationId,
      initiatorGateName: source,
      isEvent: false,
      isResponse: true,
      source: gateName,
    }
    try {
      response.result = await this.runLocalMethod(propertyName, args)
    } catch (error) {
      if (this.shouldLog.errors) {
        console.error(error)
      }
      response.error = toErrorRecord(error)
    }
    this._log('methods', gateName, `⬅ Returning result from "${propertyName}"`, response)
    await this.send({ message: `${message}__RESPONSE`, data: response }, 'callResponse')
  }

  private runLocalMethod(name: string, args: unknown[]): unknown {
    if (!this.localMethods) {
      throw new Error('No localMethods given when creating gate')
    }
    if (args.some((argument) => typeof argument === 'function')) {
      throw new Error(
        'Function arguments are not allowed. More info: docs/architecture.md#message-channels',
      )
    }
    // Own methods only: what every object inherits was never meant to be called from outside.
    const method = Object.hasOwn(this.localMethods, name) ? this.localMethods[name] : undefined
    if (!method) {
      throw new Error(`The "${this.portalName}" portal has no method "${name}"`)
    }
    return method(...args)
  }

  private _handleIncomingResponse(
    data: PortalResponseData,
    message: string,
    gateName: string,
  ): void {
    const call = this.ongoingCalls.get(data.correlationId)
    if (call) {
      if (data.error) {
        call.reject(createError(data.error))
      } else {
        call.resolve(data.result)
      }
      return
    }
    const problem = 'Cannot find ongoing call by the correlation ID given'
    this._log('methods', gateName, `‼ ${problem}`, {
      ongoingCalls: this.ongoingCalls,
      portalName: this.portalName,
      data,
      message,
    })
    if (!isExtension) {
      throw new Error(problem)
    }
  }

  private _log(kind: LogKind, gateName: string, ...values: unknown[]): void {
    if (!this.shouldLog[kind]) {
      return
    }
    if (isMobile) {
      console.log(`${this.loggingPrefix}[${gateName}]`, ...values)
    } else {
      console.log(`%c${this.loggingPrefix}[${gateName}]`, `color: ${this.loggingColor}`, ...values)
    }
  }
}

function toErrorRecord(failure: unknown): PortalErrorRecord {
  return pickErrorFields(createError(failure instanceof Error ? pickErrorFields(failure) : failure))
}

function pickErrorFields(error: Error): PortalErrorRecord {
  const fields = ERROR_FIELDS.filter((field) => field in error)
  return Object.fromEntries(
    fields.map((field) => [field, error[field as keyof Error]]),
  ) as PortalErrorRecord
}

const logger = makeLogger('portalGate')

/** Both gates of the portal hear every message of the emitter and pick their own. */
function createInProcessGate(
  options: Pick<PortalGateOptions, 'loggingColor' | 'loggingPrefix'> & { name: string },
): PortalGate {
  const gate = new PortalGate({
    ...options,
    getGateName: () => options.name,
    portalName: 'background-foreground',
    sendMessage: ({ message, data }) => {
      appEventEmitter.emit(message, data)
    },
  })
  appEventEmitter.onAny((message, data) => {
    gate.handleIncomingMessage({ message: String(message), data }).catch((error) => {
      logger.error('A message could not be handled', { message, error: String(error) })
    })
  })
  return gate
}

/** Serves the foreground's methods to the background; its `methods` are the background's. */
export const foregroundGate = createInProcessGate({
  name: 'Foreground',
  loggingColor: 'darkgreen',
  loggingPrefix: '🖼',
})

/** Serves the background's methods to the foreground; its `methods` are the foreground's. */
export const backgroundGate = createInProcessGate({
  name: 'Background',
  loggingColor: 'gray',
  loggingPrefix: '🛠',
})
