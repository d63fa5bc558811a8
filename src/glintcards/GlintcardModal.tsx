import { useEffect, useState } from 'react'
import { createError } from '#/foundations/errors'
import { setGlintcardModalOpen } from '#/glintcards/setGlintcardModalOpen'
import { captureException } from '#/platform/crashReporter'
import { isBuildGone, restartApp } from '#/platform/reload'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'

type SheetModule = typeof import('#/glintcards/modal/GlintcardSheet')

/** Where a highlight becomes a picture. Themes, pictures and canvas are loaded at the first opening. */
export function GlintcardModal() {
  const highlightId = globalState((state) =>
    state.glintcardModalOpen ? state.glintcardHighlightId : null,
  )
  const [loaded, setLoaded] = useState<SheetModule>()
  useEffect(() => {
    if (highlightId && !loaded) {
      import('#/glintcards/modal/GlintcardSheet').then(setLoaded, async (error) => {
        captureException(createError(error))
        void setGlintcardModalOpen(false)
        createToast(
          (await isBuildGone())
            ? {
                content: 'Ombrel has been updated',
                buttonText: 'Restart',
                onButtonClick: restartApp,
                duration: 10_000,
              }
            : { content: 'The picture could not be drawn', category: 'error' },
        )
      })
    }
  }, [highlightId, loaded])
  return highlightId && loaded ? (
    <loaded.GlintcardSheet key={highlightId} highlightId={highlightId} />
  ) : null
}
