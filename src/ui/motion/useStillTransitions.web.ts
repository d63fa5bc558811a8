import { useEffect } from 'react'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'

/** The drawer, switches and pressed buttons move by their libraries' style sheets. */
export function useStillTransitions(): void {
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  useEffect(() => {
    if (!areAnimationsDisabled) {
      return
    }
    const style = document.createElement('style')
    style.textContent = '* { transition: none !important }'
    document.head.append(style)
    return () => style.remove()
  }, [areAnimationsDisabled])
}
