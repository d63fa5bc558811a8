/*
 * Puts the functions of the page's modules behind one gate for the app to call, then announces
 * that they are served. `open` has to run to its end before the reports of place, selection and
 * taps begin.
 */
import { getAnnotationsAppendix } from '#/pdf-frame/annotatedCopy'
import { givePassword, loadPdf } from '#/pdf-frame/engine'
import { endFinding, find, findAgain } from '#/pdf-frame/finding'
import { gate, openGate } from '#/pdf-frame/gate'
import { setHighlights } from '#/pdf-frame/highlights'
import { getOutline } from '#/pdf-frame/outline'
import {
  follow,
  goToPage,
  readOn,
  reportPlace,
  setRotation,
  showFirstPage,
  showPlace,
  takeKeys,
  turnPage,
} from '#/pdf-frame/place'
import { reportSelection, takeSelection } from '#/pdf-frame/selection'
import { reportTaps } from '#/pdf-frame/taps'
import { getThumbnail } from '#/pdf-frame/thumbnails'
import { setColors, viewer } from '#/pdf-frame/viewer'
import { allowZooming } from '#/pdf-frame/zoom'

/** The program of the PDF view. A page shows one file, once. */

openGate({
  async open({ fileSize, look, start }) {
    setColors(look)
    await showFirstPage(await loadPdf(fileSize), start, look.rotation)
    takeKeys()
    // Takes the current page as the one the app knows, so it follows `showFirstPage`; earlier, the
    // opening itself could emit `page-changed`.
    reportPlace()
    reportSelection()
    reportTaps()
    allowZooming()
    return { pageCount: viewer.pagesCount }
  },
  setLook(look) {
    setColors(look)
    // Does nothing when the rotation is the same, so new colors alone don't scroll.
    setRotation(look.rotation)
  },
  givePassword,
  getOutline,
  getThumbnail,
  getPage: () => viewer.currentPageNumber,
  goToPage,
  follow,
  turnPage,
  readOn,
  showPlace,
  setHighlights,
  takeSelection,
  find,
  findAgain,
  endFinding,
  getAnnotationsAppendix,
})
void gate.emit('started')
