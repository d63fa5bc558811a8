import { updateChunkedContent } from '#/content-frame/chunks/chunkedContent'
import {
  findInDocumentGoToOccurrence,
  findInDocumentInit,
  findInDocumentReset,
} from '#/content-frame/findInDocument'
import { destroy, init } from '#/content-frame/highlights/manager'
import {
  hideWordBoundaryIndicator,
  setTtsWordBoundariesForVoice,
  updateWordBoundaryIndicator,
} from '#/content-frame/listening/readAlong'
import type { PageMethods, Served } from '#/content-frame/messages'
import { mobileMethods } from '#/content-frame/mobileMethods'

/** All that the app may call in the page. */
export const pageMethods: Partial<Served<PageMethods>> = {
  ...mobileMethods,
  init,
  destroy,
  updateChunkedContent,
  findInDocumentInit,
  findInDocumentGoToOccurrence,
  findInDocumentReset,
  setTtsWordBoundariesForVoice,
  updateWordBoundaryIndicator,
  hideWordBoundaryIndicator,
}
