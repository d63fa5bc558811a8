import * as crashReports from '#/content-frame/diagnostics/crashReports'
import { provideDeveloperHandles } from '#/content-frame/diagnostics/developerHandles'
import { openGate, portalGate } from '#/content-frame/gate'
import { findSkeleton } from '#/content-frame/opening/skeleton'
import { pageMethods } from '#/content-frame/pageMethods'
import { pageWindow } from '#/content-frame/pageWindow'
import { isPageTurnTap } from '#/content-frame/scrolling/scrollingManagers'
import { getLastPress } from '#/content-frame/selection/lastPress'
import { reloadFailedFonts } from '#/foundations/layout/reloadFailedFonts'

/** The program of the reading page. The page starts it and then waits for the app. */

pageWindow.initContentFrame = ({ os, instanceToken }) => {
  crashReports.init()
  reloadFailedFonts()
  openGate(instanceToken, pageMethods)
  pageWindow.portalGateToForeground = portalGate
  pageWindow.osType = os
  pageWindow.tts = { ttsAbleElements: [] }

  const announce = () => {
    findSkeleton()
    provideDeveloperHandles()
    portalGate.emit('init-content-frame-called', instanceToken ?? '')
  }
  // The script runs before the elements that it needs are there.
  if (document.readyState === 'loading') {
    document.addEventListener('DOMContentLoaded', announce, { once: true })
  } else {
    announce()
  }
}

pageWindow.titleClicked = () => {
  const press = getLastPress()
  if (!press.hasTouches || !isPageTurnTap(press)) {
    portalGate.emit('title_clicked')
  }
}
