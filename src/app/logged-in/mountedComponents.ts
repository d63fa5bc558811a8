import type { ComponentType } from 'react'
import { GlintcardModal } from '#/glintcards/GlintcardModal'
import { DocumentInboxActionsSheet } from '#/library/document-actions/DocumentInboxActionsSheet'
import { LibrarySheets } from '#/library/LibrarySheets'
import { TrashDocumentActionsSheet } from '#/library/trash/TrashDocumentActionsSheet'
import { SaveUrlFromClipboard } from '#/lists/clipboard/SaveUrlFromClipboard'
import { ConfigureHomeSheet } from '#/lists/home/ConfigureHomeSheet'
import { OmbrelContainer } from '#/reading/OmbrelContainer'
import { DocumentNotesOrTagsSheet } from '#/reading/panels/notes/DocumentNotesOrTagsSheet'
import { ShareDocumentSheet } from '#/reading/panels/sharing/ShareDocumentSheet'
import { SettingsSheets } from '#/settings/SettingsSheets'
import { WhisperkindDocumentSheet } from '#/whisperkind/sheets/WhisperkindDocumentSheet'
import { WhisperkindHighlightSheet } from '#/whisperkind/sheets/WhisperkindHighlightSheet'
import { WhisperkindInputSheet } from '#/whisperkind/sheets/WhisperkindInputSheet'

/**
 * What is there on every screen of a signed-in person, mounted once: the reading screen, and sheets
 * that stay closed until the sheet state opens them.
 */
export const MOUNTED_COMPONENTS: Record<string, ComponentType> = {
  OmbrelContainer,
  SaveUrlFromClipboard,
  ConfigureHomeSheet,
  LibrarySheets,
  DocumentNotesOrTagsSheet,
  DocumentInboxActionsSheet,
  TrashDocumentActionsSheet,
  ShareDocumentSheet,
  SettingsSheets,
  WhisperkindHighlightSheet,
  WhisperkindDocumentSheet,
  WhisperkindInputSheet,
  GlintcardModal,
}
