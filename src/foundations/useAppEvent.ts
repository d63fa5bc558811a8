import { useEffect } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { useLiveValueRef } from '#/foundations/hooks'

/** What components ask of each other across the screen. */
export function useAppEvent<Argument>(
  name: string,
  handler: (argument: Argument) => unknown,
): void {
  const latest = useLiveValueRef(handler)
  useEffect(() => {
    const listener = (argument: Argument) => latest.current(argument)
    appEventEmitter.on(name, listener)
    return () => void appEventEmitter.off(name, listener)
  }, [name])
}
