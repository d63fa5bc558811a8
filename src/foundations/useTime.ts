import { useSyncExternalStore } from 'react'
import { Observable, share } from 'rxjs'
import { onAppStateChange } from '#/platform/appState'

const MINUTE_MS = 60_000

/** One clock for everybody on the screen. It stands still while the app is away. */
const ticks$ = new Observable<void>((subscriber) => {
  const tick = () => subscriber.next()
  const timer = setInterval(tick, MINUTE_MS)
  const stopListening = onAppStateChange(tick)
  return () => {
    clearInterval(timer)
    stopListening()
  }
}).pipe(share())

function subscribe(listener: () => void): () => void {
  const subscription = ticks$.subscribe(listener)
  return () => subscription.unsubscribe()
}

/** Draws anew when `read` makes something else of the time that it is by now. */
export const useTime = <T extends string | number>(read: () => T): T =>
  useSyncExternalStore(subscribe, read)

/** Changes whenever a query that names times, such as "today", may select something else. */
export const useTimeForQuery = (query: string | undefined): string | number =>
  useTime(() =>
    countsHours(query) ? Math.floor(Date.now() / MINUTE_MS) : new Date().toDateString(),
  )

export const countsHours = (query = ''): boolean => /\bhours?\b/i.test(query)
