import { startTransition, useCallback, useState } from 'react'
import { whenQueriesRest } from '#/database/live/liveQuery'
import { DRAW_DISTANCE } from '#/ui/list/drawDistance'

/** A new list first draws what the screen has room for, and the rows beyond it once it is usable. */
export function useRowsBeyondScreen() {
  const [drawDistance, setDrawDistance] = useState(0)
  const onLoad = useCallback(
    () => void whenQueriesRest().then(() => startTransition(() => setDrawDistance(DRAW_DISTANCE))),
    [],
  )
  return { drawDistance, onLoad }
}
