import type { ComponentType } from 'react'
import { ConfigureHomeSheet } from '#/lists/home/ConfigureHomeSheet'
import { SaveUrlFromClipboard } from '#/lists/SaveUrlFromClipboard'
import { OmbrelContainer } from '#/reading/OmbrelContainer'
import { DocumentNotesOrTagsSheet } from '#/reading/panels/notes/DocumentNotesOrTagsSheet'

/**
 * What is there on every screen of a signed-in person, mounted once: the reading screen, and sheets
 * that stay closed until the sheet state opens them.
 */
export const MOUNTED_COMPONENTS: Record<string, ComponentType> = {
  OmbrelContainer,
  SaveUrlFromClipboard,
  ConfigureHomeSheet,
  DocumentNotesOrTagsSheet,
}
