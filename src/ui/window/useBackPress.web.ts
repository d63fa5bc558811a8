import { useEffect } from 'react'
import { useLiveValueRef } from '#/foundations/hooks'

/** The Escape key stands in for the back button; as there, the newest handler gets the press. */
const handlers: (() => void)[] = []

function onKeyDown(event: KeyboardEvent) {
  // An alert lies over all that listens here.
  const handler = document.querySelector('dialog[open]') ? undefined : handlers.at(-1)
  // While composing a word, Escape belongs to the input method.
  if (event.key === 'Escape' && handler && !event.isComposing && !event.defaultPrevented) {
    event.preventDefault()
    handler()
  }
}

export function useBackPress(isActive: boolean, onBack: () => void): void {
  const onBackRef = useLiveValueRef(onBack)
  useEffect(() => {
    if (!isActive) {
      return
    }
    const handler = () => onBackRef.current()
    handlers.push(handler)
    if (handlers.length === 1) {
      // On the way down: text fields let no key rise to the document.
      document.addEventListener('keydown', onKeyDown, true)
    }
    return () => {
      handlers.splice(handlers.indexOf(handler), 1)
      if (handlers.length === 0) {
        document.removeEventListener('keydown', onKeyDown, true)
      }
    }
  }, [isActive])
}
