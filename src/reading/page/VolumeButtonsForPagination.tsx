/*
 * Turns presses of the volume keys into page turns while a document that is no video is open, the
 * setting is on and the player is off. The component draws nothing; it works out what kind of
 * document it has, and the hook below holds the one key listener and sends each press to the PDF
 * view or the reading page.
 */
import { useEffect } from 'react'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Category } from '#/foundations/documents/documentEnums'
import { isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { addVolumeKeyListener, removeAllVolumeKeyListeners } from '#/platform/volumeKeys'
import { VolumeButton } from '#/platform/volumeKeys/types'
import { useMobileShouldUseVolumeButtonsToScrollPage } from '#/store/settings/displayModes'

interface VolumeButtonsProps {
  doc: Document | null
  /** The PDF view shows it, not the reading page. */
  isPdf: boolean
}

/** The volume keys turn pages where the person wants that, and nothing is there to be heard. */
export function VolumeButtonsForPagination({ doc, isPdf }: VolumeButtonsProps): null {
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  // The address counts as well as the category: an article at a `youtu.be` address is a video
  // here.
  const isVideo = doc?.category === Category.Video || isYouTubeUrl(doc?.url ?? '')
  // The reading screen stands ready behind the lists, without a document.
  const isEnabled = Boolean(doc) && !isVideo
  useVolumeButtonsToAdvancePage({ isPaginatedMode, isEnabled, isPdf })
  return null
}

function useVolumeButtonsToAdvancePage({
  isPaginatedMode = false,
  isEnabled,
  isPdf,
}: {
  isPaginatedMode?: boolean
  isEnabled: boolean
  isPdf: boolean
}): void {
  const isWanted = useMobileShouldUseVolumeButtonsToScrollPage()
  const isPlayerOff = useTrackPlayerState() === TrackPlayerState.Off
  const isActive = isEnabled && isWanted && isPlayerOff

  useEffect(() => {
    if (!isActive) {
      return
    }
    // The listener keeps the mode it was made with, so a change of `isPaginatedMode` or `isPdf`
    // has to replace it.
    addVolumeKeyListener((button) => {
      const isBack = button === VolumeButton.Up
      if (isPdf) {
        const { GoToPrevPdfPage, GoToNextPdfPage } = ForegroundEventName
        appEventEmitter.emit(isBack ? GoToPrevPdfPage : GoToNextPdfPage)
        return
      }
      const turnPage = isBack
        ? contentFrame.mobileScrollToPreviousPage
        : contentFrame.mobileScrollToNextPage
      const moving = isPaginatedMode
        ? turnPage()
        : contentFrame.mobileScrollApproxOnePage(isBack ? 'up' : 'down')
      moving.catch(() => {
        // The text is still loading.
      })
    })
    // React runs this before the effect runs again and on unmounting, so listeners don't pile up.
    // It removes all listeners, not just this one.
    return removeAllVolumeKeyListeners
  }, [isActive, isPaginatedMode, isPdf])
}
