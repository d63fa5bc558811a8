import { EventEmitter2 } from 'eventemitter2'
import { makeLogger } from '#/foundations/logger'
import { networkMonitor } from '#/foundations/network/networkMonitor'
import type { NetworkMonitor, NetworkState } from '#/platform/networkMonitor/types'

export const NetworkStatus = {
  Offline: 'offline',
  Online: 'online',
} as const
export type NetworkStatus = (typeof NetworkStatus)[keyof typeof NetworkStatus]

type WriteCopy = (status: NetworkStatus, isOnline: boolean) => unknown

const logger = makeLogger('networkDetector')

/** Not yet knowing whether the internet is reachable counts as offline. */
const toStatus = ({ isConnected, isInternetReachable }: NetworkState): NetworkStatus =>
  isConnected && isInternetReachable ? NetworkStatus.Online : NetworkStatus.Offline

/** Emits "changed" with {isOnline, status}, then "online" or "offline". */
export class NetworkDetector extends EventEmitter2 {
  status: NetworkStatus = NetworkStatus.Offline

  private isKnown = false
  private writeCopy: WriteCopy | undefined

  constructor(monitor: NetworkMonitor) {
    super({ ignoreErrors: true })
    monitor.getNetworkState().then(
      (state) => {
        // A report that came meanwhile is the newer one.
        if (!this.isKnown) {
          this.setStatus(toStatus(state))
          this.writeCopy?.(this.status, this.isOnline)
        }
      },
      (error) => logger.warn('The network state could not be read', { error: String(error) }),
    )
    monitor.onNetworkStateChange((state) => this.handleReport(toStatus(state)))
  }

  get isOnline(): boolean {
    return this.status !== NetworkStatus.Offline
  }

  /** The store, which shows the status to the screens, hands in how its copy is written. */
  keepCopy(writeCopy: WriteCopy): void {
    this.writeCopy = writeCopy
    if (this.isKnown) {
      writeCopy(this.status, this.isOnline)
    }
  }

  private handleReport(status: NetworkStatus): void {
    const hasChanged = status !== this.status
    if (!hasChanged && this.isKnown) {
      return
    }
    this.setStatus(status)
    if (hasChanged) {
      this.emit('changed', { isOnline: this.isOnline, status })
      this.emit(status)
    }
    this.writeCopy?.(status, this.isOnline)
  }

  private setStatus(status: NetworkStatus): void {
    this.status = status
    this.isKnown = true
  }
}

export const networkDetector = new NetworkDetector(networkMonitor)
