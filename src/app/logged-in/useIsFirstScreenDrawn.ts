import { startTransition, useEffect, useState } from 'react'
import { whenQueriesRest } from '#/database/live/liveQuery'
import { globalState } from '#/store/state/globalState'

/** Its lists ask the database as soon as the library's state is there. */
export function useIsFirstScreenDrawn(): boolean {
  const isLoaded = globalState((state) => state.persistentStateLoaded)
  const [isDrawn, setIsDrawn] = useState(false)
  useEffect(() => {
    if (isLoaded) {
      void whenQueriesRest().then(() => startTransition(() => setIsDrawn(true)))
    }
  }, [isLoaded])
  return isDrawn
}
