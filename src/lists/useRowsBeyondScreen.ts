import { startTransition, useCallback, useState } from 'react'
import { whenQueriesRest } from '#/database/live/liveQuery'
import { DRAW_DISTANCE } from '#/ui/list/drawDistance'

/** A new list first draws what the screen has room for, and the rows beyond it once it is usable. */
export function useRowsBeyondScreen(distance = DRAW_DISTANCE) {
  const [isUsable, setIsUsable] = useState(false)
  const onLoad = useCallback(
    () => void whenQueriesRest().then(() => startTransition(() => setIsUsable(true))),
    [],
  )
  return { drawDistance: isUsable ? distance : 0, onLoad }
}
